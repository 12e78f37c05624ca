import { wholeDaysFault } from './whole-days';

/** How many whole days a tenant keeps what was deleted or written down. */
export interface RetentionPolicy {
  attachmentRetentionDays: number;
  /** Audit entries older than this may be copied out; none is ever destroyed. */
  auditRetentionDays: number;
  channelMessageRetentionDays: number;
  /** How long the text of a deleted message can be brought back. */
  channelRecoveryDays: number;
}

const RANGES: Readonly<Record<keyof RetentionPolicy, readonly [number, number]>> = {
  attachmentRetentionDays: [30, 3650],
  auditRetentionDays: [365, 3650],
  channelMessageRetentionDays: [30, 3650],
  channelRecoveryDays: [1, 365],
};

export const INITIAL_RETENTION: Readonly<RetentionPolicy> = {
  attachmentRetentionDays: 365,
  auditRetentionDays: 730,
  channelMessageRetentionDays: 365,
  channelRecoveryDays: 30,
};

/** What is wrong with a period, or an empty text. */
export const retentionFault = (policy: RetentionPolicy, period: keyof RetentionPolicy): string =>
  wholeDaysFault(policy[period], ...RANGES[period]);

export const isValidRetention = (policy: RetentionPolicy): boolean =>
  (Object.keys(RANGES) as (keyof RetentionPolicy)[]).every(
    (period) => !retentionFault(policy, period),
  );
