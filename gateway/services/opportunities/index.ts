/*
 * Registers the three groups of opportunity routes through one gateway that `forPages` ties to the
 * opportunities page, with further pages for three addresses. A new group has to be given `own` as
 * well, or it misses that tie.
 */
import { forPages } from '../../core/page-rights';
import type { Gateway } from '../../core/types';
import { registerFollowUpConversions } from './follow-up-conversions';
import { registerOpportunityRecords } from './opportunity-records';
import { registerStageChanges } from './stage-changes';

const api = '/crm-api/v1';

/** Where opportunities are shown beside their own page */
const further = {
  [`${api}/opportunities`]: ['/overview'],
  [`${api}/opportunity-records/page`]: ['/sales/customers'],
  [`${api}/opportunity-records/summary`]: ['/overview'],
};

export function registerOpportunities(gateway: Gateway): void {
  const own = forPages(gateway, ['/sales/opportunities'], further);
  // `/opportunities/from-follow-up/…` before `/opportunities/:id/…`
  registerFollowUpConversions(own);
  registerOpportunityRecords(own);
  registerStageChanges(own);
}
