import type {
  BusinessConfiguration,
  ConfigFieldSpec,
  ConfigFieldType,
  ConfiguredEntity,
  DictionaryOption,
  FieldReadMode,
  NumberingRule,
} from '@/shared/business-configuration';
import { cloneConfiguration, CONFIG_ENTITY_LABELS } from '@/shared/configuration-rules';

import type { EntryKind } from './entry-rows';

/** The inputs of all kinds of entries: numbers as typed, an empty text for none. */
export interface EntryForm {
  active: boolean;
  defaultValue: string;
  departmentIds: string[];
  descendants: boolean;
  dictionaryKey: string;
  enabled: boolean;
  entity: ConfiguredEntity;
  key: string;
  label: string;
  maxLength: string;
  maximum: string;
  minimum: string;
  options: DictionaryOption[];
  period: NumberingRule['period'];
  prefix: string;
  readMode: FieldReadMode;
  reason: string;
  required: boolean;
  teamKey: string;
  timeZone: string;
  type: ConfigFieldType;
  width: string;
  writable: boolean;
}

export const emptyEntryForm = (): EntryForm => ({
  active: true,
  defaultValue: '',
  departmentIds: [],
  descendants: false,
  dictionaryKey: '',
  enabled: true,
  entity: 'CUSTOMER',
  key: '',
  label: '',
  maxLength: '1000',
  maximum: '',
  minimum: '',
  options: [],
  period: 'MONTH',
  prefix: 'C',
  readMode: 'PLAIN',
  reason: '',
  required: false,
  teamKey: '',
  timeZone: 'Asia/Shanghai',
  type: 'TEXT',
  width: '6',
  writable: true,
});

const entities = Object.keys(CONFIG_ENTITY_LABELS) as ConfiguredEntity[];

/**
 * The form filled from the entry at this place of the draft; with its defaults for a new one. A new
 * numbering rule is for records that have none yet.
 */
export function entryFormOf(
  draft: BusinessConfiguration,
  kind: EntryKind,
  index: number,
): EntryForm {
  // A copy, so that nothing typed reaches the draft.
  const entry = cloneConfiguration(draft)[kind][index] ?? {};
  const filled = Object.fromEntries(
    Object.entries(entry).map(([name, value]: [string, unknown]) => [
      name,
      typeof value === 'number' ? String(value) : (value ?? ''),
    ]),
  );
  const form = { ...emptyEntryForm(), ...filled };
  if (kind !== 'numbering' || index >= 0) return form;
  const numbered = new Set(draft.numbering.map(({ entity }) => entity));
  return { ...form, entity: entities.find((entity) => !numbered.has(entity)) ?? form.entity };
}

/** Where the draft has the entry of the same key and kind of records, or -1. */
export function placeOf(
  draft: BusinessConfiguration,
  kind: EntryKind,
  { entity, key }: EntryForm,
): number {
  return draft[kind].findIndex((_, index) => {
    const entry = entryFormOf(draft, kind, index);
    return entry.key === key && entry.entity === entity;
  });
}

/** The draft with the form's entry at this place, or at the end for a new one. */
export function draftWithEntry(
  draft: BusinessConfiguration,
  kind: EntryKind,
  index: number,
  form: EntryForm,
): BusinessConfiguration {
  const next = cloneConfiguration(draft);
  const key = form.key.trim();
  const label = form.label.trim();
  switch (kind) {
    case 'dictionaries':
      put(next.dictionaries, index, {
        key,
        label,
        options: form.options.map((option) => ({ ...option })),
      });
      break;
    case 'fields':
      put(next.fields, index, fieldOf(form, key, label));
      break;
    case 'numbering': {
      const { enabled, entity, period, timeZone, width } = form;
      const prefix = form.prefix.trim();
      put(next.numbering, index, {
        enabled,
        entity,
        period,
        prefix,
        timeZone,
        width: Number(width),
      });
      break;
    }
    case 'teams': {
      const { descendants } = form;
      put(next.teams, index, { departmentIds: [...form.departmentIds], descendants, key, label });
    }
  }
  return next;
}

/** Values entered under an earlier type go along. */
function fieldOf(form: EntryForm, key: string, label: string): ConfigFieldSpec {
  const { active, entity, readMode, required, type, writable } = form;
  return {
    active,
    defaultValue: form.defaultValue || null,
    dictionaryKey: form.dictionaryKey || null,
    entity,
    key,
    label,
    maxLength: Number(form.maxLength) || null,
    maximum: form.maximum || null,
    minimum: form.minimum || null,
    readMode,
    required,
    teamKey: form.teamKey || null,
    type,
    writable,
  };
}

function put<T>(list: T[], index: number, entry: T): void {
  if (index < 0) list.push(entry);
  else list[index] = entry;
}

/** Records already hold values of a published field: it keeps its kind, key and type. */
export function isPublishedField(
  effective: BusinessConfiguration,
  field: ConfigFieldSpec | undefined,
): boolean {
  return effective.fields.some(({ entity, key }) => entity === field?.entity && key === field.key);
}
