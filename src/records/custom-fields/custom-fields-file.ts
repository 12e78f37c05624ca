import type { ConfiguredField, ConfiguredRecord } from '@/api/configuration/configured-records';

const FORMAT = 'CORVANE_CRM_CUSTOM_FIELDS_V1';
export const CUSTOM_FIELDS_FILENAME = 'crm-custom-fields.json';
export const CUSTOM_FIELDS_MAX_BYTES = 5_242_880;
const LONGEST_VALUE = 10_000;

/** What a file must share with the record that it is loaded into. */
const IDENTITY = ['entity', 'recordId', 'configurationVersion', 'revision', 'baseVersion'] as const;

/** The values of a record that its user may maintain, as last read. */
export function exportCustomFields(tenantId: string, record: ConfiguredRecord): string {
  const fields = record.fields
    .filter(isMaintainable)
    .filter((field) => field.type !== 'DICT' || isOption(field, field.value));
  const file = {
    format: FORMAT,
    tenantId,
    ...Object.fromEntries(IDENTITY.map((name) => [name, record[name]])),
    values: Object.fromEntries(fields.map((field) => [field.key, storedText(field)])),
  };
  return JSON.stringify(file, null, 2);
}

/** The values to load; throws with the text that says why there are none. */
export function parseCustomFieldsFile(
  text: string,
  tenantId: string,
  record: ConfiguredRecord,
): ReadonlyMap<string, string> {
  if (new Blob([text]).size > CUSTOM_FIELDS_MAX_BYTES) {
    throw new Error('文件超过 5 MiB，未载入任何字段。');
  }
  const file: unknown = JSON.parse(text);
  const belongs =
    isRecord(file) &&
    file.format === FORMAT &&
    file.tenantId === tenantId &&
    IDENTITY.every((name) => file[name] === record[name]);
  if (!belongs) throw new Error('文件的租户、对象或版本与当前资料不同，请重新导出。');
  if (!isRecord(file.values)) throw new Error('文件缺少合法字段集合。');

  const fields = new Map(record.fields.map((field) => [field.key, field]));
  const values = new Map<string, string>();
  for (const [key, value] of Object.entries(file.values)) {
    const field = fields.get(key);
    if (!field || !isMaintainable(field) || !fits(field, value)) {
      throw new Error('文件包含未知、不可维护字段或失效字典值，未载入任何字段。');
    }
    values.set(key, value);
  }
  return values;
}

/** The stored value, which may be blank on purpose, else the one that a record takes while it has none. */
export function storedText({ defaultValue, value }: ConfiguredField): string {
  return value ?? defaultValue ?? '';
}

function isMaintainable({ active, readMode, writable }: ConfiguredField): boolean {
  return active && writable && readMode === 'PLAIN';
}

function isOption({ options }: ConfiguredField, value: unknown): boolean {
  return options?.some((option) => option.value === value) ?? false;
}

function fits(field: ConfiguredField, value: unknown): value is string {
  if (typeof value !== 'string' || value.length > LONGEST_VALUE) return false;
  return field.type !== 'DICT' || value === '' || isOption(field, value);
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value);
}
