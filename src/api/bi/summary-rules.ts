/*
 * Checks a summary request without its request id and gives a message for each faulty field, so an
 * empty object means that no fault was found.
 */
import { isValidBiQuery } from './bi-query';
import type { BiSummaryRequest } from './summary-documents';

const MOST_LINES = 20;

/** What keeps a summary from being written, by its field. */
export function summaryFaults(
  request: Omit<BiSummaryRequest, 'requestId'>,
): Partial<Record<keyof BiSummaryRequest, string>> {
  // Missing dates become empty strings for isValidBiQuery. Whichever part of that check fails, its
  // message stands under endDateExclusive.
  const { currency, endDateExclusive: end = '', scope, startDate: start = '' } = request;
  const { executiveHighlights = [], riskAndActions = [] } = request;
  return {
    ...(!isValidBiQuery({ currency, dimension: 'NONE', end, scope, start }) && {
      endDateExclusive: '请选择有效的统计起止日（截止日不含、最多366日）和三位币种。',
    }),
    ...(executiveHighlights.length > MOST_LINES && {
      executiveHighlights: `经营亮点最多${MOST_LINES}条。`,
    }),
    ...(riskAndActions.length > MOST_LINES && {
      riskAndActions: `风险与行动计划最多${MOST_LINES}条。`,
    }),
  };
}
