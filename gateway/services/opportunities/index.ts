import type { Gateway } from '../../core/types';
import { registerFollowUpConversions } from './follow-up-conversions';
import { registerOpportunityRecords } from './opportunity-records';
import { registerStageChanges } from './stage-changes';

export function registerOpportunities(gateway: Gateway): void {
  // `/opportunities/from-follow-up/…` before `/opportunities/:id/…`
  registerFollowUpConversions(gateway);
  registerOpportunityRecords(gateway);
  registerStageChanges(gateway);
}
