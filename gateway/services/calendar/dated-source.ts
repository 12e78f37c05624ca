import { isOverdueSource } from '../../../src/api/office/overdue-sources';
import type { BusinessNode, BusinessNodeType } from '../../../src/api/sales/calendar-nodes';
import { CLOCK_SLACK } from '../../core/clock';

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

/** What should have been done already can be done at any time from now on. */
export function catchesUp(source: DatedSource, startAt: string, now: number): boolean {
  return isOverdueSource(source, now) && Date.parse(startAt) > now - CLOCK_SLACK;
}
