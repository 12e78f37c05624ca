import { ACTIVITY_TYPE_OPTIONS } from '../../../src/records/sales/follow-up-labels';
import { OPPORTUNITY_STAGE_LABELS } from '../../../src/records/sales/opportunity-stages';
import { crmEnumLabels } from '../../../src/shared/crm-enum';
import type { MetricCode } from '../metrics/metric-definitions';
import { groupingNamed } from './groupings';
import type { Grouping } from './groupings';
import type { Wording } from './wording';

/** What can be asked about: its short name, which is understood again, and all words for it. */
export interface Subject {
  codes: readonly MetricCode[];
  /** How it is grouped unless the question says so */
  grouping?: Grouping;
  name: string;
  words: RegExp;
}

const subject = (name: string, words: RegExp, ...codes: MetricCode[]): Subject => ({
  codes,
  name,
  words,
});

/** In the order in which they are looked for: "跟进客户" before "客户" */
const subjects: readonly Subject[] = [
  subject(
    '业绩概览',
    /业绩(概览|情况)?|(经营)?概览/,
    ...(['CONTRACT_AMOUNT', 'PAYMENT_AMOUNT', 'CUSTOMER_NEW', 'OPPORTUNITY_COUNT'] as const),
    ...(['LEAD_NEW', 'FOLLOW_UP_COUNT'] as const),
  ),
  subject(
    '已转客户线索',
    /(已?转(为|成|化为)?客户|已?转化)的?线索|线索(已?转(为|成|化为)?客户|转化)(?!率)/,
    'LEAD_CONVERTED',
  ),
  subject('新增线索', /(新增|新建|新)?的?线索/, 'LEAD_NEW'),
  subject('进入公海客户', /(进入|掉入|掉进|退回|新入)了?公海的?(客户)?/, 'POOL_ENTERED'),
  subject('公海客户', /公海(存量|里|中)?的?(客户)?/, 'POOL_STOCK'),
  subject(
    '遗忘客户',
    /(遗忘|((很久|长期|超过)\s*)?(没有?|未)(人|被)?(跟进|联系)过?)的?客户|客户\s*((很久|长期|超过)\s*)?(没有?|未)(人|被)?(跟进|联系)过?/,
    'CUSTOMER_FORGOTTEN',
  ),
  subject('跟进客户', /(跟进|联系|拜访)过?的?客户/, 'FOLLOWED_CUSTOMER_COUNT'),
  subject('满意回访', /满意的?(客户)?回访|回访满意/, 'VISIT_SATISFIED'),
  subject('已评价回访', /已?评价的?(客户)?回访/, 'VISIT_RATED'),
  subject('完成回访', /(已?完成的?)?(客户)?回访/, 'VISIT_COMPLETED'),
  subject('跟进记录', /跟进(记录|次数)?|联系(?!人)(次数)?/, 'FOLLOW_UP_COUNT'),
  subject('客户存量', /客户(存量|总数|总量)|(现有|全部|所有|累计)的?客户/, 'CUSTOMER_STOCK'),
  subject('新增客户', /(新增|新建|新)的?客户/, 'CUSTOMER_NEW'),
  subject('客户', /客户/, 'CUSTOMER_NEW'),
  subject('新增联系人', /(新增|新建|新)?的?联系人/, 'CONTACT_NEW'),
  {
    ...subject('商机漏斗', /(新增)?(商机)?漏斗/, 'OPPORTUNITY_COUNT'),
    grouping: groupingNamed('状态'),
  },
  subject('新增商机', /(新增|新建|新)?的?商机/, 'OPPORTUNITY_COUNT'),
  subject('开票申请', /(批准)?(开票|开?发票)(申请)?/, 'INVOICE_COUNT'),
  subject('回款', /(批准)?(回款|实收|收款|到账)(总?金?额|钱)?/, 'PAYMENT_AMOUNT'),
  subject('成交周期', /(平均)?成交周期/, 'DEAL_CYCLE'),
  {
    ...subject('产品签约数量', /产品(签约)?(数量|销量)?|销量/, 'PRODUCT_QUANTITY'),
    grouping: groupingNamed('产品'),
  },
  subject('合同金额', /(批准|新签|签约)?合同总?金?额|签约总?金?额/, 'CONTRACT_AMOUNT'),
  subject('合同数量', /(批准|签约)?合同(数量|份数|数)/, 'CONTRACT_COUNT'),
  subject(
    '签约合同',
    /(批准|新签|签约|签订|签)?的?合同|签约|成交/,
    'CONTRACT_COUNT',
    'CONTRACT_AMOUNT',
  ),
];

/** Leaves only those records of a figure that say so, such as "待跟进" of the leads. */
export interface Filter {
  /** What the codes of its figures begin with */
  family: string;
  field: 'source' | 'status';
  key: string;
  label: string;
}

interface FilterWords extends Filter {
  words: RegExp;
}

function filters(
  family: string,
  field: Filter['field'],
  labels: Readonly<Record<string, string>>,
  spoken: Readonly<Record<string, string>> = {},
): FilterWords[] {
  return Object.entries(labels).map(([key, label]) => ({
    family,
    field,
    key,
    label,
    words: new RegExp([label, spoken[key]].filter(Boolean).join('|')),
  }));
}

const activityTypes = Object.fromEntries(
  ACTIVITY_TYPE_OPTIONS.map(({ label, value }) => [value, label]),
);
/** Converted leads are a figure of their own. */
const { CONVERTED, ...leadStatuses } = crmEnumLabels('leadStatus');
const followedUp = '(?=\\s*(?:跟进|联系(?!人)))';

/** Each is looked for only in a question about its own subject. */
const filterWords: readonly [about: RegExp, filters: readonly FilterWords[]][] = [
  [
    /线索/,
    [
      ...filters('LEAD', 'status', leadStatuses),
      ...filters('LEAD', 'source', crmEnumLabels('leadSource')),
    ],
  ],
  [
    /商机/,
    filters('OPPORTUNITY', 'status', OPPORTUNITY_STAGE_LABELS, { LOST: '失单|丢单', WON: '赢单' }),
  ],
  [
    /跟进|联系(?!人)|电话|拨号|外呼/,
    [
      ...filters('FOLLOW', 'source', activityTypes, { CALL: '打?电话|拨号|外呼', MEETING: '面谈' }),
      ...Object.entries({ CUSTOMER: '客户', LEAD: '线索', OPPORTUNITY: '商机' }).map(
        ([key, label]): FilterWords => ({
          family: 'FOLLOW',
          field: 'status',
          key,
          label,
          words: new RegExp(`${label}的?${followedUp}`),
        }),
      ),
    ],
  ],
  [/客户/, filters('CUSTOMER', 'status', crmEnumLabels('customerStatus'), { INACTIVE: '停用' })],
];

/** One of each kind; a second one stays in the question. */
export function takeFilters(wording: Wording, question: string): Filter[] {
  const taken: Filter[] = [];
  const fitting = filterWords.flatMap(([about, words]) => (about.test(question) ? words : []));
  for (const { words, ...filter } of fitting) {
    const free = taken.every(({ field }) => field !== filter.field);
    if (free && wording.takes(words)) taken.push(filter);
  }
  return taken;
}

export function takeSubjects(wording: Wording): Subject[] {
  return subjects.filter(({ words }) => wording.takes(words));
}

export const subjectsNamed = (...names: string[]): Subject[] =>
  subjects.filter(({ name }) => names.includes(name));

const forTargets: Readonly<Record<string, string[]>> = {
  业绩概览: ['合同金额', '回款'],
  签约合同: ['合同金额'],
};

/** The same subject means something else for a target, and customers without a period are all. */
export function settledSubjects(
  asked: readonly Subject[],
  { dated, goal }: { dated: boolean; goal: boolean },
): Subject[] {
  if (goal && asked.length === 0) return subjectsNamed('合同金额', '回款');
  return asked.flatMap((one) => {
    if (goal && forTargets[one.name]) return subjectsNamed(...(forTargets[one.name] ?? []));
    return one.name === '客户' ? subjectsNamed(dated ? '新增客户' : '客户存量') : one;
  });
}
