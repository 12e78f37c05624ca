/*
 * Reads a session together with its log, by a poll that asks for what follows the last known
 * entry. If the poll's answer is incomplete, session and log are fetched whole instead.
 */
import {
  getCommanderSessionApi,
  listCommanderEventsApi,
  pollCommanderSessionApi,
} from '@/api/agent/commander';
import type { CommanderSession } from '@/api/agent/commander';

import { lastSequence, mergeCommanderEvents } from './event-log';
import type { EventLog } from './event-log';

interface SessionWithLog {
  events: EventLog;
  session: CommanderSession;
}

export function readSession(sessionId: string): Promise<SessionWithLog> {
  // An empty log has 0 as its last sequence, so the poll asks from the beginning.
  return readSessionDelta(sessionId, []);
}

/** The session as it is now, with the log that is known and what has been added to it. */
export async function readSessionDelta(
  sessionId: string,
  known: EventLog,
): Promise<SessionWithLog> {
  const { events, session } = await pollCommanderSessionApi(sessionId, lastSequence(known));
  // Both parts are needed. An answer without a session or a list of events leads to the full read
  // below.
  if (session && Array.isArray(events)) {
    return { events: mergeCommanderEvents(known, events), session };
  }
  const [whole, log] = await Promise.all([
    getCommanderSessionApi(sessionId),
    listCommanderEventsApi(sessionId),
  ]);
  // Starts from an empty log, not the known one, as the whole log was just fetched. Merging still
  // sorts it and drops repeated sequences.
  return { events: mergeCommanderEvents([], log), session: whole };
}
