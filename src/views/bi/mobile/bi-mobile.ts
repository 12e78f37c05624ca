/*
 * Shapes reports and records into the cards and table rows of the phone screens, without reading
 * from the service or keeping state. biMetricCard describes a figure, biDetailDimension picks what
 * to group it by, and biGroupRows and biRecordCard lay out its groups and records. Codes are
 * worded by the shared label functions; where biGroupLabel gives undefined, the wording is
 * supplied here.
 */
import type {
  BiDetailItem,
  BiDimension,
  BiMetricDefinition,
  BiMetricReport,
  BiQuery,
} from '@/api/bi/bi-analytics';
import { formatBiNumber, formatBiValue, formatBiValueWithUnit } from '@/api/bi/bi-format';
import { biMonthQuery } from '@/api/bi/bi-query';
import type { BiScope } from '@/api/bi/bi-analytics';
import type { MobileTableRow } from '@/components/mobile/pickers';
import { biEntityTypeLabel, biSourceLabel, biStatusLabel } from '@/records/bi-record-labels';
import type { RecordCard } from '@/records/mobile/list/record-card';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { shanghaiToday } from '@/shared/date-range';

import { BI_DIMENSION_LABELS, BI_SCOPE_LABELS, biDateBasisLabel, biGroupLabel } from '../bi-labels';

export const BI_MOBILE_TEXT = Object.freeze({
  backToBoard: '返回驾驶舱调整条件',
  detailKicker: '经营驾驶舱',
  detailSubject: '明细',
  metricSubject: '经营指标',
  viewDetail: '查看明细',
  viewRecord: '查看记录',
});

/** The month that it is in Shanghai */
export const biMobileMonthQuery = (scope: BiScope): BiQuery =>
  biMonthQuery(shanghaiToday().slice(0, 7), scope, 'CNY');

/**
 * Names the month of the start day only, `2026-12-01` giving `2026-12`, so it suits a query about
 * one whole month.
 */
export const biMonthCaption = ({ currency, scope, start }: BiQuery): string =>
  `本月（${start.slice(0, 7)}） · ${BI_SCOPE_LABELS[scope] ?? '—'} · 金额币种 ${currency}`;

/**
 * A name made of spaces also falls back, which `??` would let through as an empty title.
 */
export const metricName = ({ name }: BiMetricDefinition): string => name.trim() || '指标名称待核实';

export function biMetricCard({ definition, records, value }: BiMetricReport): RecordCard {
  // Empty for a definition without a basis; the field is then left out instead of standing blank.
  const basis = biDateBasisLabel(definition.dateBasis);
  return {
    fields: [
      { label: '指标值', numeric: true, value: formatBiValueWithUnit(value, definition) },
      { label: '明细数', numeric: true, value: formatBiNumber(records) },
      ...(basis ? [{ label: '口径', value: basis }] : []),
    ],
    tags: [],
    title: metricName(definition),
  };
}

/** In the order of the catalogue; what it lacks comes last. */
export function inCatalogueOrder(
  reports: readonly BiMetricReport[],
  catalogue: readonly BiMetricDefinition[],
): BiMetricReport[] {
  // With three codes the places run from 0 to 2, and a report that the catalogue lacks gets 3,
  // behind them all.
  const places = new Map(catalogue.map(({ code }, place) => [code, place]));
  const placeOf = ({ definition }: BiMetricReport) => places.get(definition.code) ?? places.size;
  // Sorts a copy, since sort works in place and the reports belong to the caller. The sort is
  // stable, so reports missing from the catalogue keep their order among themselves.
  return [...reports].sort((one, other) => placeOf(one) - placeOf(other));
}

const isLeadMetric = (code: string) => code === 'LEAD_CONVERTED' || code === 'LEAD_NEW';

/** By what the records of a metric are grouped: the first that it offers */
export function biDetailDimension({
  code,
  dimensions,
}: BiMetricDefinition): BiDimension | undefined {
  // The order of this list is the preference; the order in which the metric names its dimensions
  // does not matter.
  const wanted: BiDimension[] = ['OWNER', 'MONTH', 'DAY', 'PRODUCT'];
  // Both go in front of the owner: a lead metric that offers OWNER and STATUS is grouped by
  // STATUS.
  if (isLeadMetric(code)) wanted.unshift('SOURCE', 'STATUS');
  return wanted.find((dimension) => dimensions.includes(dimension));
}

export const biGroupHeading = (dimension: BiDimension): string =>
  `按${BI_DIMENSION_LABELS[dimension] ?? '分组'}分组`;

export function biGroupRows(
  { definition: { code: metric }, groups = [], query: { dimension } }: BiMetricReport,
  nameOf: (userId: string) => string,
): MobileTableRow[] {
  // Stands in for a code that biGroupLabel does not know, so that the row still shows its numbers.
  const unknown = dimension === 'STATUS' ? '状态待核实' : '分类待核实';
  // The place is part of the row key, which keeps rows apart even if two groups share a code: `0
  // NEW` and `1 NEW`. A report without groups gives no rows.
  return groups.map(({ key, records, value }, place) => ({
    cells: {
      group: biGroupLabel({ dimension, metric }, key, nameOf) ?? unknown,
      records: formatBiNumber(records),
      value: formatBiValue(value, metric),
    },
    key: `${place} ${key}`,
  }));
}

/** What the source of a record is, where it does not tell where the record came from */
const SOURCE_NAMES: Readonly<Record<string, string>> = {
  CONTRACT: '币种',
  INVOICE: '币种',
  OPPORTUNITY: '币种',
  PAYMENT: '币种',
  VISIT: '满意度',
};

/** An amount always shows, a number only where it is more than the record itself. */
export function biRecordCard(
  record: BiDetailItem,
  definition: BiMetricDefinition,
  nameOf: (userId: string) => string,
): RecordCard {
  const { day, entityType, label, owner, source, value } = record;
  // A plain count of 1 says no more than that the record exists, so the kind of record takes its
  // place; a count of 3 is shown, and so is an amount of 1.
  const first =
    definition.monetary || formatBiNumber(value) !== '1'
      ? {
          label: definition.monetary ? '金额' : '指标值',
          numeric: true,
          value: formatBiValueWithUnit(value, definition),
        }
      : { label: '业务类型', value: biEntityTypeLabel(entityType) };
  // The heading of the source follows the entity type: `CNY` on a payment stands under 币种, while a
  // lead keeps 来源.
  return {
    fields: [
      first,
      { label: '负责人', value: nameOf(owner) },
      { label: SOURCE_NAMES[entityType] ?? '来源', value: biSourceLabel(entityType, source) },
      { label: '业务日', numeric: true, value: day || '—' },
    ],
    status: biRecordStatus(record),
    tags: [],
    title: label.trim() || '业务记录',
  };
}

function biRecordStatus({ entityType, status }: BiDetailItem): CrmEnumEntry {
  const label = biStatusLabel(entityType, status);
  // Compares with the very words that biStatusLabel gives for an unknown and an empty status. If
  // those change there, they have to change here too, or such records would count as known.
  const known = label !== '状态待核实' && label !== '未提供';
  return {
    description: known ? `状态为“${label}”。` : '状态需要刷新后核对。',
    known,
    label,
    semantic: 'neutral',
  };
}
