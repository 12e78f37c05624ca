/**
 * Turns status codes into labels, tones and descriptions for display. The built-in dictionaries
 * are expanded once, at load, into frozen entries, and a lookup hands out those same objects.
 * Missing and unrecognised values end in one of two fixed entries, so callers need no null check.
 * Pages with their own words build entries of the same shape from their own label and tone tables.
 */
export type SemanticTone = 'danger' | 'info' | 'neutral' | 'success' | 'warning';

/** A status code in the user's words. Other dictionaries are built of the same entries. */
export interface CrmEnumEntry {
  readonly description: string;
  /**
   * Used in option lists that ask for filter labels; the plain label serves where it is absent.
   */
  readonly filterLabel?: string;
  /** False for the two entries that stand in for a missing or an unrecognised value. */
  readonly known: boolean;
  readonly label: string;
  readonly semantic: SemanticTone;
}

interface CrmEnumOption {
  label: string;
  value: string;
}

type Definition = Omit<CrmEnumEntry, 'known'>;

/**
 * The order of the codes is the order of the options shown. "as const satisfies" checks the shape
 * of each definition yet keeps the exact names, from which CrmEnumName is derived.
 */
const dictionaries = {
  customerStatus: {
    ACTIVE: { label: '合作中', semantic: 'success', description: '客户处于合作中状态。' },
    INACTIVE: { label: '已停用', semantic: 'neutral', description: '客户处于停用状态。' },
  },
  leadStatus: {
    CONVERTED: { label: '已转客户', semantic: 'success', description: '已经转为客户的线索。' },
    DISQUALIFIED: { label: '已淘汰', semantic: 'neutral', description: '已经淘汰的线索。' },
    NEW: { label: '待跟进', semantic: 'info', description: '尚待跟进确认的线索。' },
    QUALIFIED: { label: '已确认', semantic: 'success', description: '已经确认有效的线索。' },
  },
  leadSource: {
    MANUAL: { label: '人工录入', semantic: 'neutral', description: '通过人工录入建立的线索。' },
    CHANNEL_EVENT: { label: '渠道事件', semantic: 'neutral', description: '来自渠道事件的线索。' },
    MARKETING_CAMPAIGN: {
      label: '市场活动',
      semantic: 'neutral',
      description: '来自市场活动的线索。',
    },
    IMPORT: { label: '导入', semantic: 'neutral', description: '通过导入建立的线索。' },
    INBOUND_SUBMISSION: {
      label: '主动留资',
      semantic: 'neutral',
      description: '来自主动提交资料的线索。',
    },
  },
  recordLifecycle: {
    ACTIVE: { label: '未删除', semantic: 'neutral', description: '尚未删除的记录。' },
    ENABLED: { label: '已启用', semantic: 'success', description: '记录处于启用状态。' },
    DISABLED: { label: '已停用', semantic: 'neutral', description: '记录处于停用状态。' },
    DELETED: {
      label: '已删除',
      filterLabel: '已删除',
      semantic: 'neutral',
      description: '已经删除的记录。',
    },
  },
} as const satisfies Record<string, Record<string, Definition>>;

type CrmEnumName = keyof typeof dictionaries;

/**
 * Widens the literal type so that a dictionary can be indexed with any string.
 */
const dictionaryOf = (name: CrmEnumName): Readonly<Record<string, Definition>> =>
  dictionaries[name];

/** Always the same one for a code, so that what shows it need not be drawn again. */
const entries = new Map(
  Object.values(dictionaries)
    .flatMap((dictionary): Definition[] => Object.values(dictionary))
    .map((definition) => [definition, Object.freeze({ ...definition, known: true })]),
);

export const EMPTY_ENUM_ENTRY: CrmEnumEntry = Object.freeze({
  label: '—',
  semantic: 'neutral',
  description: '尚未提供该项信息。',
  known: false,
});

export const UNAVAILABLE_ENUM_ENTRY: CrmEnumEntry = Object.freeze({
  label: '暂不可用',
  semantic: 'neutral',
  description: '该项信息暂不可用，请刷新后核对。',
  known: false,
});

/** Never absent: a missing value gives the dash, anything unrecognised "暂不可用", never the raw code. */
export function lookupCrmEnum(name: unknown, value: unknown): CrmEnumEntry {
  if (value === null || value === undefined) return EMPTY_ENUM_ENTRY;
  if (typeof value === 'string' && value.trim() === '') return EMPTY_ENUM_ENTRY;
  // A number is not converted: 1 is unrecognised even if a code "1" existed.
  if (typeof value !== 'string' || !isDictionaryName(name)) return UNAVAILABLE_ENUM_ENTRY;
  const dictionary = dictionaryOf(name);
  // Own properties only, or a value such as "toString" would find an inherited function.
  const definition = Object.hasOwn(dictionary, value) ? dictionary[value] : undefined;
  // The map is keyed by the definition object and not by the code, because codes repeat: ACTIVE is
  // 合作中 for a customer and 未删除 for a record.
  return (definition && entries.get(definition)) ?? UNAVAILABLE_ENUM_ENTRY;
}

export function crmEnumLabels(name: CrmEnumName): Record<string, string> {
  return Object.fromEntries(
    Object.entries(dictionaryOf(name)).map(([code, definition]) => [code, definition.label]),
  );
}

export function crmEnumOptions(name: CrmEnumName, useFilterLabels = false): CrmEnumOption[] {
  // Object.entries follows the order of writing for such non-numeric codes, so moving a code in
  // the dictionary moves its option.
  return Object.entries(dictionaryOf(name)).map(([value, { filterLabel, label }]) => ({
    label: (useFilterLabels && filterLabel) || label,
    value,
  }));
}

export function recordLifecycleEntry(
  record?: { deleted?: boolean | null; enabled?: boolean | null } | null,
): CrmEnumEntry {
  // Tested first, so a record that is both deleted and enabled shows as deleted.
  if (record?.deleted === true) return lookupCrmEnum('recordLifecycle', 'DELETED');
  if (record?.enabled === true) return lookupCrmEnum('recordLifecycle', 'ENABLED');
  if (record?.enabled === false) return lookupCrmEnum('recordLifecycle', 'DISABLED');
  // Without a true deletion or a definite enabled flag there is nothing to tell, so { deleted:
  // false } gives the dash.
  return EMPTY_ENUM_ENTRY;
}

/**
 * Own names only, which keeps "constructor" from passing as a dictionary.
 */
function isDictionaryName(name: unknown): name is CrmEnumName {
  return typeof name === 'string' && Object.hasOwn(dictionaries, name);
}

/** For a status of a page's own words that is not among them */
export const UNKNOWN_STATUS_ENTRY: CrmEnumEntry = Object.freeze({
  description: '状态需要刷新后核对。',
  known: false,
  label: '状态待核实',
  semantic: 'neutral',
});

/** An entry in a page's own words */
export const toneEntry = (
  semantic: SemanticTone,
  label: string,
  description = label,
): CrmEnumEntry => ({ description, known: true, label, semantic });

/** A status of a page that has its own words and tones for it */
export function codeEntry(
  value: unknown,
  labels: Readonly<Record<string, string>>,
  tones: Readonly<Record<string, SemanticTone>>,
): CrmEnumEntry {
  const code = typeof value === 'string' ? value : '';
  const label = Object.hasOwn(labels, code) ? labels[code] : undefined;
  const semantic = Object.hasOwn(tones, code) ? tones[code] : undefined;
  // Both tables must know the code; a label without a tone is treated as unknown, so a new status
  // has to be added to the two together.
  if (!label || !semantic) return UNKNOWN_STATUS_ENTRY;
  // Built anew on each call, unlike the entries of lookupCrmEnum, so do not compare these by
  // identity.
  return Object.freeze({ description: `状态为“${label}”。`, known: true, label, semantic });
}
