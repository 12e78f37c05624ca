import type { BusinessNode, BusinessNodeType } from '../../../src/api/sales/calendar-nodes';

/** A record of somebody's that falls due and can have a place in the calendar. */
export interface DatedSource extends Pick<
  BusinessNode,
  'dueAt' | 'dueDate' | 'ownerUserId' | 'reference' | 'timeBasis'
> {
  entityId: string;
  entityType: BusinessNode['source']['entityType'];
  /** For a follow-up its own, not that of its subject. */
  id: string;
  type: BusinessNodeType;
  /** Another one as soon as owner or time change. */
  version: string;
}
