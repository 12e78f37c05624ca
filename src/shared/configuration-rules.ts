/*
 * Holds the labels, the draft-wide rules and the publish states of a tenant's configuration.
 * Validation walks the fields first and the dictionaries after them, and stops at the first broken
 * rule. The publish state finds the published counterpart of a draft entry, compares the two
 * property by property and words the result. Fields and numbering rules share that last step and
 * differ only in how they are matched and which flag says that they are on.
 */
import type {
  BusinessConfiguration,
  ConfigDictionary,
  ConfigFieldSpec,
  ConfigFieldType,
  ConfiguredEntity,
  FieldReadMode,
  NumberingRule,
} from './business-configuration';

/** Option lists keep the order of these tables. */
export const CONFIG_ENTITY_LABELS: Readonly<Record<ConfiguredEntity, string>> = {
  LEAD: '线索',
  CAMPAIGN: '市场活动',
  CUSTOMER: '客户',
  CONTACT: '联系人',
  OPPORTUNITY: '商机',
  PRODUCT: '产品',
  CONTRACT: '合同',
  PAYMENT: '回款',
  INVOICE: '发票',
  VISIT: '客户回访',
};

export const FIELD_TYPE_LABELS: Readonly<Record<ConfigFieldType, string>> = {
  TEXT: '文本',
  INTEGER: '整数',
  DECIMAL: '小数',
  BOOLEAN: '是/否',
  DATE: '日期',
  DICT: '字典选项',
};

export const READ_MODE_LABELS: Readonly<Record<FieldReadMode, string>> = {
  PLAIN: '完整显示',
  MASKED: '掩码显示',
  HIDDEN: '不显示',
};

/**
 * The short forms stand for an entry that equals the published one or has none; the long form also
 * tells the current state.
 */
export type ConfigPublishState =
  | '已停用'
  | '已启用'
  | '待发布停用'
  | '待发布启用'
  | `待发布${'修改' | '停用' | '启用'}（当前已${'停用' | '启用'}）`;

/** The published side of a tenant's configuration. */
interface PublishedConfiguration {
  effective: BusinessConfiguration;
  publishedVersion?: null | number;
}

/**
 * One letter and 1 to 39 more characters make 2 to 40 in all.
 */
export const isConfigurationKey = (key: string) => /^[a-z][a-z0-9_]{1,39}$/.test(key);

/**
 * A function and not a constant, so each caller gets arrays of its own to change.
 */
export const emptyConfiguration = (): BusinessConfiguration => ({
  dictionaries: [],
  fields: [],
  numbering: [],
  teams: [],
});

/**
 * Options and department ids are copied as well, so editing the copy leaves the source alone. A
 * new nested list or object needs its own copy here.
 */
export function cloneConfiguration(configuration: BusinessConfiguration): BusinessConfiguration {
  return {
    dictionaries: configuration.dictionaries.map((dictionary) => ({
      ...dictionary,
      options: dictionary.options.map((option) => ({ ...option })),
    })),
    fields: configuration.fields.map((field) => ({ ...field })),
    numbering: configuration.numbering.map((rule) => ({ ...rule })),
    teams: configuration.teams.map((team) => ({
      ...team,
      departmentIds: [...team.departmentIds],
    })),
  };
}

/** The text of the first rule that a draft breaks, or an empty one. */
export function validateConfiguration(configuration: BusinessConfiguration): string {
  const seen = new Set<string>();
  for (const field of configuration.fields) {
    const fault = faultOfField(field, configuration, seen);
    if (fault) return fault;
    // Added only after the field has passed, or it would be taken for its own duplicate.
    seen.add(`${field.entity} ${field.key}`);
  }
  return configuration.dictionaries.map(faultOfDictionary).find(Boolean) ?? '';
}

function faultOfField(
  field: ConfigFieldSpec,
  { dictionaries }: BusinessConfiguration,
  seen: ReadonlySet<string>,
): string {
  if (!isConfigurationKey(field.key) || !field.label.trim()) {
    return '字段键须为小写字母开头的字母、数字或下划线，名称必填。';
  }
  if (seen.has(`${field.entity} ${field.key}`)) return '同一业务域的字段键不能重复。';
  // Stands before the rule on hidden fields, so a required hidden field gets this text.
  if (field.required && !(field.active && field.writable && field.readMode === 'PLAIN')) {
    return '必填字段须启用、可录入并完整显示。';
  }
  if (field.readMode === 'HIDDEN' && field.writable) return '不显示的字段不能开放录入。';
  if (field.type === 'DICT' && !dictionaries.some(({ key }) => key === field.dictionaryKey)) {
    return '请先配置字段引用的字典。';
  }
  return '';
}

function faultOfDictionary({ key, label, options }: ConfigDictionary): string {
  if (!isConfigurationKey(key) || !label.trim()) return '字典键与名称必填。';
  // A set drops repeats: two options with the value "east" leave a size of 1, less than 2.
  if (new Set(options.map(({ value }) => value)).size < options.length) {
    return '字典选项值不能重复。';
  }
  const blank = options.some((option) => !option.value.trim() || !option.label.trim());
  return blank ? '字典选项值与名称必填。' : '';
}

export function fieldPublishState(
  configuration: PublishedConfiguration | undefined,
  field: ConfigFieldSpec,
): ConfigPublishState {
  // Entity and key are the identity, so a field whose key was changed counts as new.
  const published = configuration?.effective.fields.find(
    ({ entity, key }) => entity === field.entity && key === field.key,
  );
  return publishState(configuration, field, published, ({ active }) => active);
}

export function numberingPublishState(
  configuration: PublishedConfiguration | undefined,
  rule: NumberingRule,
): ConfigPublishState {
  // Matched by entity alone, as an entity has at most one numbering rule.
  const published = configuration?.effective.numbering.find(({ entity }) => entity === rule.entity);
  return publishState(configuration, rule, published, ({ enabled }) => enabled);
}

function publishState<Entry extends object>(
  configuration: PublishedConfiguration | undefined,
  draft: Entry,
  published: Entry | undefined,
  isOn: (entry: Entry) => boolean,
): ConfigPublishState {
  const wanted = isOn(draft) ? '启用' : '停用';
  // A version of null, undefined or 0 means that nothing has been published yet.
  if (!configuration?.publishedVersion || !published) return `待发布${wanted}`;
  const current = isOn(published) ? '启用' : '停用';
  if (isSameEntry(draft, published)) return `已${current}`;
  // Reached only when something differs. If the on/off state is the same on both sides, the
  // difference lies elsewhere and reads 修改; a new label on an active field gives 待发布修改（当前已启用）.
  return `待发布${wanted === current ? '修改' : wanted}（当前已${current}）`;
}

function isSameEntry<Entry extends object>(one: Entry, other: Entry): boolean {
  // Names from both sides, so a property that only one entry has is compared too. Values are
  // compared with ===, which suits these flat entries; a list or object inside one would differ
  // unless it were the same instance.
  const names = new Set([...Object.keys(one), ...Object.keys(other)]);
  return [...names].every(
    (name) => (Reflect.get(one, name) ?? null) === (Reflect.get(other, name) ?? null),
  );
}

/** The key under which the draft holds its copy of a dictionary of the user centre. */
export function sharedDictionaryKey(type: string): string {
  // Lowered and stripped to the characters that a configuration key allows; the prefix supplies
  // the leading letter.
  const key = type.toLowerCase().replace(/[^a-z0-9_]/g, '_');
  return `shared_${key.slice(0, 32)}`;
}
