/*
 * Keeps the authorisations for automatic work and counts the runs of each day, both in memory and
 * keyed by kind and id. A caller asks obstacleOf first, does its work only when there is no
 * obstacle, and records it with take; neither step enforces the other. Saving replaces the whole
 * authorisation and raises its revision, which the next save has to name.
 */
import type {
  AiAuthorization,
  AiAuthorizationWrite,
  AutomationResourceKind,
} from '../../../src/api/agent/managed-ai-automation';
import { shanghaiToday } from '../../../src/shared/date-range';
import { checkedReason } from '../../core/checked-reason';
import { CLOCK_SLACK } from '../../core/clock';
import { expectVersion, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';

interface StoredAuthorization extends AiAuthorization {
  expiresAt: null | string;
  /** Who allowed it; what it sends goes out in their name. */
  grantedBy?: GatewayUser;
}

const day = 24 * 60 * 60 * 1000;
/**
 * Stands in for whatever was never authorised. Its revision 0 is what a first save must expect.
 */
const none: StoredAuthorization = {
  dailyLimit: 0,
  enabled: false,
  expiresAt: null,
  revision: 0,
  sendingEnabled: false,
};

/** What may run by itself, for how long and how often a day; by source or channel account. */
export function automationBook(gateway: Gateway) {
  const authorizations = new Map<string, StoredAuthorization>();
  const runs = new Map<string, number>();
  const of = (kind: AutomationResourceKind, id: string) =>
    authorizations.get(`${kind} ${id}`) ?? none;

  return { answerOf, obstacleOf, save, seed, senderOf, take };

  function answerOf(kind: AutomationResourceKind, id: string): AiAuthorization {
    const { dailyLimit, enabled, expiresAt, revision, sendingEnabled } = of(kind, id);
    // Shown as off once the time is over, though the stored flag stays; the revision is unchanged,
    // so that a renewal can be saved against it.
    return { dailyLimit, enabled: enabled && !isOver(expiresAt), revision, sendingEnabled };
  }

  /** In whose name replies go out by themselves, if they may */
  function senderOf(kind: AutomationResourceKind, id: string): GatewayUser | undefined {
    // Looks at neither enabled nor the expiry, so obstacleOf has to be asked before anything is
    // sent.
    const { grantedBy, sendingEnabled } = of(kind, id);
    return sendingEnabled ? grantedBy : undefined;
  }

  function save(
    kind: AutomationResourceKind,
    id: string,
    write: AiAuthorizationWrite,
    grantedBy: GatewayUser,
  ): void {
    const { revision } = of(kind, id);
    expectVersion(revision, write.expectedRevision);
    checkedReason(write.reason);
    const { dailyLimit, enabled, expiresAt, sendingEnabled } = write;
    const validity = Date.parse(expiresAt ?? '') - gateway.clock.now();
    // Negated as a whole so that an unreadable date, whose validity is NaN, is refused too.
    // Switching off needs no valid date, but the daily limit below is checked either way.
    if (enabled && !(validity > 0 && validity <= 30 * day + CLOCK_SLACK)) {
      throw invalid({ expiresAt: '有效期最长30天。' });
    }
    if (!(Number.isInteger(dailyLimit) && dailyLimit >= 1 && dailyLimit <= 1000)) {
      throw invalid({ dailyLimit: '每日上限为1至1000。' });
    }
    // Whoever saves last becomes the one in whose name replies go out.
    const next = { dailyLimit, enabled, expiresAt, grantedBy, sendingEnabled };
    authorizations.set(`${kind} ${id}`, { ...next, revision: revision + 1 });
  }

  function seed(kind: AutomationResourceKind, id: string): void {
    const expiresAt = new Date(gateway.clock.now() + 20 * day).toISOString();
    // Has no grantedBy and leaves sending off, so senderOf finds nobody and only drafts come of
    // it.
    authorizations.set(`${kind} ${id}`, {
      ...none,
      dailyLimit: 50,
      enabled: true,
      expiresAt,
      revision: 1,
    });
  }

  /** Why nothing runs now, in words; empty when it does */
  function obstacleOf(kind: AutomationResourceKind, id: string): string {
    const { dailyLimit, enabled, expiresAt } = of(kind, id);
    if (!enabled) return '未开启自动处理。';
    if (isOver(expiresAt)) return '自动处理的授权已到期。';
    // With a limit of 50, the 50th run still passes at 49 counted, and the next one is held back.
    return (runs.get(runKey(kind, id)) ?? 0) < dailyLimit ? '' : '今日自动处理已达上限。';
  }

  function isOver(expiresAt: null | string): boolean {
    return Date.parse(expiresAt ?? '') <= gateway.clock.now();
  }

  /** Counts one run, by the day in Beijing. */
  function take(kind: AutomationResourceKind, id: string): void {
    const key = runKey(kind, id);
    runs.set(key, (runs.get(key) ?? 0) + 1);
  }

  function runKey(kind: AutomationResourceKind, id: string): string {
    // The day is part of the key, so counting starts from zero at midnight in Beijing without any
    // reset.
    return `${kind} ${id} ${shanghaiToday(gateway.clock.now())}`;
  }
}
