import { panelRequestClient } from './request';

/** Names of the people behind records by user id: their owners and, if asked for, others. */
export function fetchRecordPeopleApi(
  subjectType: string,
  recordIds: readonly string[],
  followUpAuthors = false,
  ownerHistory = false,
): Promise<Record<string, string>> {
  const wanted = { followUpAuthors, ownerHistory, recordIds, subjectType };
  return panelRequestClient.post('/v1/record-people', wanted);
}
