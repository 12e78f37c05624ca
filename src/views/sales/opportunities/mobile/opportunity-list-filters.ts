import type { OpportunityRecordQuery, OpportunityStage } from '@/api/sales/opportunity-records';
import type { ListChip } from '@/components/mobile/list/query';
import {
  dataScopeChips,
  dataScopeFromListEntry,
  dataScopeQuery,
  narrowedDataScope,
  type DataScope,
} from '@/records/data-scope';
import {
  OPPORTUNITY_STAGES,
  opportunityStageLabel,
  PIPELINE_STATUS,
  type SalesListEntry,
} from '@/records/sales';

type StageFilter = OpportunityStage | typeof PIPELINE_STATUS;

export interface OpportunityFilters {
  customerId: string;
  /** Only for the chip */
  customerName: string;
  dataScope?: DataScope;
  owner: '' | 'SELF';
  stage: '' | StageFilter;
}

const LONGEST_TEXT = 160;

export const OPPORTUNITY_STAGE_FILTER_VALUES: readonly StageFilter[] = Object.freeze([
  PIPELINE_STATUS,
  ...OPPORTUNITY_STAGES,
]);

const stageLabel = (stage: StageFilter) =>
  stage === PIPELINE_STATUS ? '进行中' : opportunityStageLabel(stage);

export const OPPORTUNITY_STAGE_FILTER_OPTIONS = OPPORTUNITY_STAGE_FILTER_VALUES.map((value) => ({
  label: stageLabel(value),
  value,
}));

export const emptyOpportunityFilters = (): OpportunityFilters => ({
  customerId: '',
  customerName: '',
  owner: '',
  stage: '',
});

/** The conditions that a link asks for, or nothing when it asks for none. */
export function opportunityFiltersFromEntry(
  entry: SalesListEntry,
  customer: { id: string; name: string },
  tiers: readonly DataScope[],
): OpportunityFilters | undefined {
  const scope = dataScopeFromListEntry(entry);
  if (!entry.status && !entry.ownerSelf && !customer.id && !scope) return undefined;
  const dataScope = narrowedDataScope(scope, tiers);
  return {
    customerId: customer.id,
    customerName: customer.name.slice(0, LONGEST_TEXT),
    ...(dataScope && { dataScope }),
    owner: entry.ownerSelf ? 'SELF' : '',
    stage: OPPORTUNITY_STAGE_FILTER_VALUES.find((value) => value === entry.status) ?? '',
  };
}

export function opportunityListQuery(
  { customerId, dataScope, owner, stage }: OpportunityFilters,
  keyword: string,
  { selfId, tiers }: { selfId: string; tiers: readonly DataScope[] },
): OpportunityRecordQuery {
  const text = keyword.trim().slice(0, LONGEST_TEXT);
  return {
    ...(text && { keyword: text }),
    ...(stage === PIPELINE_STATUS ? { pipeline: true } : stage && { status: stage }),
    ...(customerId && { customerId }),
    ...(owner === 'SELF' && selfId && { ownerUserId: selfId }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

export function opportunityFilterChips(
  filters: OpportunityFilters,
  tiers: readonly DataScope[],
): ListChip<OpportunityFilters>[] {
  const { customerId, customerName, owner, stage } = filters;
  const customer = customerName.trim() || '指定客户';
  const chips: (false | ListChip<OpportunityFilters>)[] = [
    stage !== '' && {
      fullLabel: `阶段 ${stageLabel(stage)}`,
      key: 'stage',
      label: `阶段：${stageLabel(stage)}`,
      remove: (rest) => ({ ...rest, stage: '' }),
    },
    customerId !== '' && {
      fullLabel: `所属客户 ${customer}`,
      key: 'customer',
      label: `客户：${customer}`,
      remove: (rest) => ({ ...rest, customerId: '', customerName: '' }),
    },
    owner === 'SELF' && {
      fullLabel: '负责人 本人',
      key: 'owner',
      label: '负责人：本人',
      remove: (rest) => ({ ...rest, owner: '' }),
    },
    ...dataScopeChips(filters, tiers),
  ];
  return chips.filter((chip) => chip !== false);
}
