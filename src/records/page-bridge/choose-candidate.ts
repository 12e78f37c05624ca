/*
 * Narrows a page's candidates by id when a target id is given, else by keyword in the label, and
 * turns the number of matches into a status.
 */
import { matchesKeyword } from '@/shared/search-text';

import type { EntityCandidate, EntityRefSelection } from './agent-surface';

/** The one candidate that is meant, or those between which to choose. */
export function chooseCandidate(
  candidates: readonly EntityCandidate[],
  keyword: string,
  { missingText, targetId }: { missingText: string; targetId?: string },
): EntityRefSelection {
  const found = candidates.filter(({ id, label }) =>
    targetId ? id === targetId : matchesKeyword([label], keyword),
  );
  const [selected] = found;
  if (!selected) return { message: `${missingText}${keyword}`, status: 'NOT_FOUND' };
  // Two matches are already ambiguous, even with equal labels; at most eight are handed on.
  if (found.length > 1) return { candidates: found.slice(0, 8), status: 'AMBIGUOUS' };
  return { selected, status: 'SELECTED' };
}
