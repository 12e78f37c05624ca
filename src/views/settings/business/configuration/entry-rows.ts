/*
 * Turns the draft's entries of one kind into uniform list rows and tests such rows against a
 * filter. Each kind has its own way to put its settings into the `rule` text, and that text is
 * searched together with key and label. Words shown in the list, such as a publish state, can
 * therefore be searched for as well.
 */
import type {
  ConfigurationDepartment,
  TenantConfiguration,
} from '@/api/configuration/tenant-configuration';
import type {
  BusinessConfiguration,
  ConfigFieldSpec,
  ConfiguredEntity,
  NumberingRule,
  TeamScope,
} from '@/shared/business-configuration';
import {
  CONFIG_ENTITY_LABELS,
  emptyConfiguration,
  FIELD_TYPE_LABELS,
  fieldPublishState,
  numberingPublishState,
  READ_MODE_LABELS,
} from '@/shared/configuration-rules';
import { matchesKeyword } from '@/shared/search-text';

export type EntryKind = keyof BusinessConfiguration;

/** An entry of the draft as its list shows it. */
interface EntryRow {
  /**
   * Set for fields and numbering rules; dictionaries and teams belong to no kind of record.
   */
  entity?: ConfiguredEntity;
  /** Place in the draft. */
  index: number;
  /**
   * For a numbering rule this is its prefix, which need not be unique, so `index` is what
   * identifies a row.
   */
  key: string;
  label: string;
  rule: string;
}

export interface EntryQuery {
  /** Empty for all. */
  entity: '' | ConfiguredEntity;
  text: string;
}

export function entryRows(
  kind: EntryKind,
  configuration: TenantConfiguration | undefined,
  departments: readonly ConfigurationDepartment[],
): EntryRow[] {
  // Before the configuration is loaded the rows come from an empty one, so callers need no case of
  // their own.
  const { dictionaries, fields, numbering, teams } = configuration?.draft ?? emptyConfiguration();
  switch (kind) {
    case 'dictionaries':
      // `index` is taken before any filtering, so a row that is found still points to its right
      // place in the draft.
      return dictionaries.map(({ key, label, options }, index) => ({
        index,
        key,
        label,
        rule: `${options.length} 个选项`,
      }));
    case 'fields':
      return fields.map((field, index) => {
        const { entity, key, label } = field;
        return { entity, index, key, label, rule: fieldRule(field, configuration) };
      });
    case 'numbering':
      return numbering.map((rule, index) => ({
        entity: rule.entity,
        index,
        key: rule.prefix,
        label: CONFIG_ENTITY_LABELS[rule.entity],
        rule: numberingRule(rule, configuration),
      }));
    case 'teams':
      return teams.map((team, index) => {
        const { key, label } = team;
        return { index, key, label, rule: teamRule(team, departments) };
      });
  }
}

/**
 * The publish state needs the whole configuration, not just the draft that the field comes from.
 */
const fieldRule = (field: ConfigFieldSpec, configuration: TenantConfiguration | undefined) =>
  [
    FIELD_TYPE_LABELS[field.type],
    READ_MODE_LABELS[field.readMode],
    field.writable ? '可录入' : '只读',
    fieldPublishState(configuration, field),
  ].join(' · ');

const numberingRule = (rule: NumberingRule, configuration: TenantConfiguration | undefined) =>
  [rule.period, `${rule.width} 位`, numberingPublishState(configuration, rule)].join(' · ');

/**
 * A team without departments gives an empty text, which the filter drops, so that the rule does
 * not begin with a separator.
 */
const teamRule = (team: TeamScope, departments: readonly ConfigurationDepartment[]) =>
  [departmentNames(team.departmentIds, departments), team.descendants ? '含子部门' : '仅指定部门']
    .filter(Boolean)
    .join(' · ');

export function departmentNames(
  ids: readonly string[],
  departments: readonly ConfigurationDepartment[],
): string {
  const names = new Map(departments.map(({ id, name }) => [id, name]));
  // Ids without a known department keep their place in the text, so the number of names equals the
  // number of ids.
  return ids.map((id) => names.get(id) ?? '未知部门').join('、');
}

export function matchesEntry(row: EntryRow, { entity, text }: EntryQuery): boolean {
  const searched = [row.key, row.label, row.rule].join(' ');
  // With an entity chosen, rows that have none do not match: a dictionary or team is found only
  // while the entity is empty.
  return (!entity || row.entity === entity) && matchesKeyword([searched], text);
}
