/*
 * Turns one part of a published configuration into columns and rows of plain text for a read-only
 * table. The entry kind picks both: `COLUMNS` holds the headings, and `rowsOf` builds rows whose
 * property names match them. Without a configuration the empty one is used.
 */
import type { ConfigurationDepartment } from '@/api/configuration/tenant-configuration';
import type { RecordColumn } from '@/components/desktop/table/record-column';
import type { BusinessConfiguration } from '@/shared/business-configuration';
import { CONFIG_ENTITY_LABELS, emptyConfiguration } from '@/shared/configuration-rules';

import { departmentNames, type EntryKind } from './entry-rows';

export const versionTabs: readonly { key: EntryKind; title: string }[] = [
  { key: 'fields', title: '字段' },
  { key: 'dictionaries', title: '字典' },
  { key: 'numbering', title: '编号' },
  { key: 'teams', title: '部门范围' },
];

/**
 * `id` tells the rows of one table apart and has no column of its own.
 */
type VersionRow = Record<string, string> & { id: string };

/**
 * Built once when the module loads; `columns` can be called above its definition because function
 * declarations are hoisted.
 */
const COLUMNS: Readonly<Record<EntryKind, readonly RecordColumn[]>> = {
  dictionaries: columns({ key: '键', label: '名称', options: '选项' }),
  fields: columns({
    entity: '业务域',
    key: '字段键',
    label: '名称',
    type: '类型',
    readMode: '读取方式',
  }),
  numbering: columns({
    entity: '业务域',
    prefix: '前缀',
    period: '周期',
    width: '序列位数',
    enabled: '启用',
  }),
  teams: columns({ key: '键', label: '名称', departments: '部门' }),
};

/** One list of a published configuration, as plain texts. */
export function versionTable(
  kind: EntryKind,
  configuration: BusinessConfiguration = emptyConfiguration(),
  departments: readonly ConfigurationDepartment[] = [],
): { columns: readonly RecordColumn[]; rows: VersionRow[] } {
  return { columns: COLUMNS[kind], rows: rowsOf(kind, configuration, departments) };
}

function rowsOf(
  kind: EntryKind,
  { dictionaries, fields, numbering, teams }: BusinessConfiguration,
  known: readonly ConfigurationDepartment[],
): VersionRow[] {
  switch (kind) {
    case 'dictionaries':
      return dictionaries.map(({ key, label, options }) => {
        // An option with label A and value 1 reads A（1）. Several are joined by 、, and an empty
        // list gives 无 instead of a blank cell.
        const texts = options.map((option) => `${option.label}（${option.value}）`);
        return { id: key, key, label, options: texts.join('、') || '无' };
      });
    case 'fields':
      // The id joins entity and key, so the same key under two entities still gives two different
      // rows.
      return fields.map(({ entity, key, label, readMode, type }) => ({
        entity: CONFIG_ENTITY_LABELS[entity],
        id: `${entity} ${key}`,
        key,
        label,
        readMode,
        type,
      }));
    case 'numbering':
      // The entity alone is the id here, which relies on one numbering rule for each entity.
      return numbering.map(({ enabled, entity, period, prefix, width }) => ({
        enabled: enabled ? '启用' : '停用',
        entity: CONFIG_ENTITY_LABELS[entity],
        id: entity,
        period,
        prefix,
        width: String(width),
      }));
    case 'teams':
      return teams.map(({ departmentIds, key, label }) => ({
        departments: departmentNames(departmentIds, known),
        id: key,
        key,
        label,
      }));
  }
}

function columns(titles: Record<string, string>): RecordColumn[] {
  // Each property name becomes the `dataIndex`, so it must be spelled as in the rows. Only the two
  // columns that hold joined lists wrap.
  return Object.entries(titles).map(([dataIndex, title]) => ({
    dataIndex,
    title,
    wrap: dataIndex === 'options' || dataIndex === 'departments',
  }));
}
