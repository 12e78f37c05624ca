/*
 * Holds the filters of the mobile opportunity list and carries them from a link to the request. A
 * link entry becomes filters, the filters and the keyword become a query, and the conditions
 * describe the same filters as labelled choices. An empty string means unset in the filters, while
 * the query leaves such a key out.
 */
import type { OpportunityRecordQuery, OpportunityStage } from '@/api/sales/opportunity-records';
import {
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
import {
  customerCondition,
  ownerCondition,
  type ListCondition,
} from '@/records/mobile/list/list-conditions';

type StageFilter = OpportunityStage | typeof PIPELINE_STATUS;

export interface OpportunityFilters {
  customerId: string;
  /** Only for the chip */
  customerName: string;
  dataScope?: DataScope;
  owner: '' | 'SELF';
  stage: '' | StageFilter;
}

/**
 * Limits both the customer name that a link brings and the typed keyword, counted in string units.
 */
const LONGEST_TEXT = 160;

/**
 * Serves as the order of the stage choices and as the list of values that a link may set.
 */
export const OPPORTUNITY_STAGE_FILTER_VALUES: readonly StageFilter[] = Object.freeze([
  PIPELINE_STATUS,
  ...OPPORTUNITY_STAGES,
]);

/**
 * Makes a new object on each call, so one list cannot change the empty filters of another.
 */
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
  // Tests the scope before it is narrowed, and the status before it is looked up. A link with an
  // unknown status therefore still yields filters, with the stage left empty.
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
  // Trimmed before it is cut, so leading spaces use up none of the length; a keyword of spaces
  // alone becomes empty and is left out.
  const text = keyword.trim().slice(0, LONGEST_TEXT);
  // Spreading an empty string or undefined adds no key, which is how unset filters drop out. The
  // pipeline choice sends pipeline: true and no status; another chosen stage sends itself as
  // status.
  return {
    ...(text && { keyword: text }),
    ...(stage === PIPELINE_STATUS ? { pipeline: true } : stage && { status: stage }),
    ...(customerId && { customerId }),
    ...(owner === 'SELF' && selfId && { ownerUserId: selfId }),
    ...dataScopeQuery(dataScope, tiers),
  };
}

export const OPPORTUNITY_CONDITIONS: readonly ListCondition<OpportunityFilters>[] = [
  {
    key: 'stage',
    label: '阶段',
    options: OPPORTUNITY_STAGE_FILTER_VALUES.map((value) => ({
      label: value === PIPELINE_STATUS ? '进行中' : opportunityStageLabel(value),
      value,
    })),
    prefix: '阶段',
  },
  customerCondition(),
  { key: 'dataScope' },
  ownerCondition,
];
