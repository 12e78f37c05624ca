/*
 * Turns the type of a field and the method of its record into the description of an editable
 * table: columns, hint, row limit, and the functions that make and store rows. The mode is settled
 * once in itemTable, and all that it returns follows from that mode. itemTexts takes such a
 * description together with the items and gives plain heads and rows to read. Some column objects
 * are shared by several modes, so a change to one of them shows in more than one table.
 */
import type { HrMetric, SocialPolicyItem } from '@/api/hr/record-fields';
import { newHrMetric, newSocialPolicyItem, normalizeHrMetrics } from '@/api/hr/record-form';

/** What a table of items holds: insurances, or metrics by the method of their record. */
export type ItemMode = 'KPI' | 'LEGACY_MANUAL' | 'OKR' | 'SOCIAL';

/**
 * Both kinds of row in one type, with nothing required, so that a single column description can
 * read its key from either.
 */
export type Item = Partial<HrMetric> & Partial<SocialPolicyItem>;

export interface ItemColumn {
  key: keyof HrMetric | keyof SocialPolicyItem;
  /** Amounts and rates stand at the right. */
  number?: boolean;
  options?: readonly { label: string; value: string }[];
  /** Its choices are the members of the kind. */
  people?: boolean;
  placeholder?: string;
  /** Stays in view while the others scroll. */
  stays?: boolean;
  title: string;
  width: number;
}

/**
 * The default width serves the four amounts of the policy table; columns that pass their own width
 * leave it unused.
 */
const number = (key: ItemColumn['key'], title: string, width = 110): ItemColumn => ({
  key,
  number: true,
  title,
  width,
});

const directions = [
  { label: '越高越好', value: 'UP' },
  { label: '越低越好', value: 'DOWN' },
];
const direction = (options: ItemColumn['options']): ItemColumn => ({
  key: 'direction',
  options,
  title: '方向',
  width: 108,
});
const unit: ItemColumn = { key: 'unit', title: '单位', width: 70 };
/**
 * Used as it is for KPI and OKR. LEGACY_MANUAL spreads it into a new object, so its width of 180
 * and its placeholder leave the 96 of the others untouched.
 */
const weight = number('weight', '权重（%）', 96);
const owner: ItemColumn = {
  key: 'ownerUserId',
  people: true,
  placeholder: '员工本人',
  title: '指标负责人（留空为员工本人）',
  width: 194,
};

/**
 * The order here is the order on screen, and itemTexts keeps it for reading. Each mode needs an
 * entry, since itemTable looks its columns up without a fallback.
 */
const columns: Readonly<Record<ItemMode, readonly ItemColumn[]>> = {
  KPI: [
    { key: 'name', stays: true, title: '指标名称', width: 150 },
    unit,
    weight,
    direction([...directions, { label: '区间达标', value: 'RANGE' }]),
    number('target', '目标值', 90),
    number('minimum', '区间下限', 90),
    number('maximum', '区间上限', 90),
    number('maxScore', '评分上限', 72),
    owner,
  ],
  LEGACY_MANUAL: [
    { key: 'name', stays: true, title: '指标名称', width: 320 },
    { ...weight, placeholder: '百分比，例如40.00', width: 180 },
  ],
  OKR: [
    { key: 'objective', stays: true, title: '目标 O', width: 140 },
    { key: 'name', stays: true, title: '关键结果 KR', width: 150 },
    unit,
    weight,
    direction(directions),
    number('baseline', '基线', 90),
    number('target', '目标值', 90),
    owner,
  ],
  SOCIAL: [
    { key: 'code', stays: true, title: '项目编码', width: 100 },
    { key: 'name', stays: true, title: '项目名称', width: 130 },
    {
      key: 'category',
      options: [
        { label: '社会保险', value: 'SOCIAL' },
        { label: '公积金', value: 'HOUSING' },
      ],
      title: '类别',
      width: 110,
    },
    {
      key: 'calculation',
      options: [
        { label: '基数 × 比例', value: 'RATE' },
        { label: '固定费用', value: 'FIXED' },
      ],
      title: '算法',
      width: 130,
    },
    number('employeeRate', '个人比例（0–1）', 124),
    number('employerRate', '单位比例（0–1）', 124),
    number('lowerBase', '基数下限'),
    number('upperBase', '基数上限'),
    number('employeeFixed', '个人固定费'),
    number('employerFixed', '单位固定费'),
  ],
};

/**
 * LEGACY_MANUAL has no entry, so the hint of its table is undefined.
 */
const hints: Partial<Record<ItemMode, string>> = {
  KPI: '目标、单位、实际值与证据分别记录；正向/反向评分按目标与实际值，区间达标为100、区间外为0，上限可配置。权重合计100。',
  OKR: '每个O包含可衡量KR；基线与目标方向一致，权重合计100用于展示总体进展，OKR进展不直接作为工资系数。',
  SOCIAL:
    '比例填小数，例如8%填0.08；基数上下限按每项目配置。固定项目不使用比例，未核定政策不要直接采用示例值。',
};

/** How the items of a field are shown and changed. */
export function itemTable(type: 'metrics' | 'policy-items', method: unknown) {
  // For policy items the method is not looked at.
  const mode: ItemMode = type === 'policy-items' ? 'SOCIAL' : methodOf(method);
  const byHand = mode === 'LEGACY_MANUAL';
  const ofPolicy = mode === 'SOCIAL';
  return {
    addText: ofPolicy ? '新增险种 / 公积金项目' : byHand ? '新增指标' : '新增指标 / 关键结果',
    columns: columns[mode],
    hint: hints[mode],
    most: ofPolicy ? 20 : 30,
    /** Scored by hand, a metric that was changed keeps its name and weight alone. */
    stored: (items: readonly Item[]): Item[] => (byHand ? normalizeHrMetrics(items) : [...items]),
    // The new row is only returned; adding it to the list and keeping to the limit in `most` are
    // left to the caller.
    newItem: (): Item => (ofPolicy ? newSocialPolicyItem() : newHrMetric()),
  };
}

/** The same to read, without the people, whom only the form knows. */
export function itemTexts(
  { columns: all }: ReturnType<typeof itemTable>,
  items: readonly Item[],
): { head: string[]; rows: string[][] } {
  // Heads and rows are both built from this one list, so leaving out a column cannot shift the
  // cells against their titles.
  const shown = all.filter(({ people }) => !people);
  // A value with a matching option reads as its label, 'UP' as 越高越好. One without a match is shown
  // raw: 'RANGE' in an OKR table stays 'RANGE', as only KPI offers that option. A missing value
  // gives the empty text.
  const textOf = ({ key, options }: ItemColumn, item: Item) =>
    options?.find(({ value }) => value === item[key])?.label ?? item[key] ?? '';
  return {
    head: shown.map(({ title }) => title),
    rows: items.map((item) => shown.map((column) => textOf(column, item))),
  };
}

/**
 * KPI also stands for an undefined or unknown method, so the lookup by mode finds its columns
 * whatever the record holds.
 */
function methodOf(method: unknown): ItemMode {
  return method === 'OKR' || method === 'LEGACY_MANUAL' ? method : 'KPI';
}
