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

export function isValidRetention(policy: RetentionPolicy): boolean {
  return (Object.keys(RANGES) as (keyof RetentionPolicy)[]).every((name) => {
    const [least, most] = RANGES[name];
    return Number.isInteger(policy[name]) && policy[name] >= least && policy[name] <= most;
  });
}
