import type { CommanderEvent } from '@/api/agent/commander';

/** In the order in which things happened. */
export type EventLog = readonly CommanderEvent[];

/** A later copy of an entry takes the place of the earlier one. */
export function mergeCommanderEvents(log: EventLog, incoming: EventLog): EventLog {
  if (incoming.length === 0) return log;
  const entries = new Map([...log, ...incoming].map((event) => [event.sequence, event]));
  return [...entries.values()].sort((a, b) => a.sequence - b.sequence);
}

export const lastSequence = (log: EventLog): number => log.at(-1)?.sequence ?? 0;

export function newestOf(
  log: EventLog,
  counts: (event: CommanderEvent) => boolean,
): CommanderEvent | undefined {
  for (let index = log.length - 1; index >= 0; index -= 1) {
    const event = log[index];
    if (event && counts(event)) return event;
  }
  return undefined;
}

export function lastUserTurn(log: EventLog): number {
  return newestOf(log, ({ eventType }) => eventType === 'USER_TURN')?.sequence ?? 0;
}

/** Whether the log holds this entry of the user, made after the given one. */
export function hasMessage(
  log: EventLog,
  eventType: 'STEER_INJECTED' | 'USER_TURN',
  message: string,
  after: number,
): boolean {
  return log.some(
    (event) =>
      event.sequence > after &&
      event.eventType === eventType &&
      String(event.payload?.message ?? '').trim() === message,
  );
}
