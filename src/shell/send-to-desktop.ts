/*
 * Sends the path and title of a page through a sender registered at run time, and tracks the
 * outcome as a phase with an optional alert. A send goes from any phase but sending to sending,
 * then to sent, failed or unknown, or back to idle when the session has expired. The request id
 * outlives failed attempts until a success or a reset drops it. Two checks for the system's share
 * sheet stand beside it.
 */
import { readonly, ref, shallowRef } from 'vue';

import {
  describeMobileSubmitFailure,
  type MobileSubmitFailure,
} from '@/api/failures/mobile-failure';
import { MOBILE_COPY } from '@/shared/mobile-copy';
import { createUuid } from '@/shared/random';

export const SEND_TO_DESKTOP_TEXT = Object.freeze({
  copyLink: '复制链接',
  failedTitle: '没有发送成功',
  reminder: '发到我的电脑端提醒',
  reminderBusy: '正在发到我的电脑端提醒……',
  reminderHint: '电脑上登录后在“我的提醒”中打开',
  reminderRetry: '重新发送到我的电脑端提醒',
  sent: '已发到你的电脑端提醒，在电脑上登录CorvaneCRM 后，从“我的提醒”打开',
  share: '系统分享',
  shareFailed: '未能打开系统分享，请改用复制链接',
  shareHint: '如发给自己的聊天或邮箱',
  title: '发送到电脑',
  unknown: '结果未知，请先在电脑上登录后到“我的提醒”核对，不要重复发送。',
});

/**
 * Unknown is kept apart from failed because the reminder may have arrived: its text asks the user
 * to check first instead of sending again.
 */
export type SendToDesktopPhase = 'failed' | 'idle' | 'sending' | 'sent' | 'unknown';

export interface SendToDesktopAlert {
  detail?: string;
  message: string;
  title: string;
  traceId?: string;
}

interface DesktopReminder {
  path: string;
  requestId: string;
  title: string;
}

/** Resolves once the server took the reminder. */
export type DesktopReminderSender = (reminder: DesktopReminder) => Promise<unknown>;

const reminderSender = shallowRef<DesktopReminderSender>();

/** Start-up registers the sender here, as this floor cannot reach it. */
export function setDesktopReminderSender(sender: DesktopReminderSender): void {
  reminderSender.value = sender;
}

export function getDesktopReminderSender(): DesktopReminderSender | undefined {
  return reminderSender.value;
}

interface SendToDesktopOptions {
  describeFailure?: (error: unknown) => MobileSubmitFailure;
  path: () => string;
  /**
   * Asked at every send, so a sender registered after the set-up is still found.
   */
  sender: () => DesktopReminderSender | undefined;
  title: () => string;
}

/** Sends one page to the user's own desktop reminders. */
export function useSendToDesktop(options: SendToDesktopOptions) {
  const { describeFailure = describeMobileSubmitFailure, path, sender, title } = options;
  const phase = ref<SendToDesktopPhase>('idle');
  const alert = shallowRef<SendToDesktopAlert>();
  let pendingId = '';

  async function send(): Promise<boolean> {
    const deliver = sender();
    // Without a sender, or during a running send, the answer is false and neither phase nor alert
    // changes.
    if (!deliver || phase.value === 'sending') return false;
    phase.value = 'sending';
    alert.value = undefined;
    try {
      // A retry repeats the same request, so that one that did arrive makes no second reminder.
      pendingId ||= createUuid();
      // The path and title getters run inside the try as well, so an error from them ends the
      // phase like a failed delivery and does not leave it at sending.
      await deliver({ path: path(), requestId: pendingId, title: title() });
    } catch (error) {
      const failure = describeFailure(error);
      alert.value = alertOf(failure);
      phase.value = phaseAfter(failure);
      return false;
    }
    // The request is done, so the next send gets a new id and counts as a new reminder.
    pendingId = '';
    phase.value = 'sent';
    return true;
  }

  function reset() {
    // A reset during a send would drop the id that a retry needs and let a second send start
    // beside the first.
    if (phase.value === 'sending') return;
    pendingId = '';
    phase.value = 'idle';
    alert.value = undefined;
  }

  return { alert, currentRequestId: () => pendingId, phase: readonly(phase), reset, send };
}

function phaseAfter({ kind }: MobileSubmitFailure): SendToDesktopPhase {
  if (kind === 'session-expired') return 'idle';
  return kind === 'unknown' ? 'unknown' : 'failed';
}

function alertOf(failure: MobileSubmitFailure): SendToDesktopAlert | undefined {
  const title = SEND_TO_DESKTOP_TEXT.failedTitle;
  switch (failure.kind) {
    case 'conflict': {
      return { message: MOBILE_COPY.conflict, title };
    }
    // The first field error wins, then the first unmatched text, then the general copy: no errors
    // and an unmatched list of A and B show A.
    case 'fields': {
      const message =
        failure.errors[0]?.message ?? failure.unmatched?.[0] ?? MOBILE_COPY.serviceUnavailable;
      return { message, title, traceId: failure.traceId };
    }
    case 'rejected': {
      const { detail, message, traceId } = failure;
      // A detail of blanks alone trims to nothing and is left out.
      return { detail: detail?.trim() || undefined, message, title, traceId };
    }
    // No alert here, matching the idle phase that phaseAfter gives for the same kind.
    case 'session-expired': {
      return undefined;
    }
    case 'unknown': {
      return { message: SEND_TO_DESKTOP_TEXT.unknown, title, traceId: failure.traceId };
    }
  }
}

/** The browser offers the system's share sheet. */
export function canUseSystemShare(): boolean {
  return typeof navigator !== 'undefined' && typeof navigator.share === 'function';
}

/** The user dismissed the share sheet. */
export function isAbortError(value: unknown): boolean {
  return (
    typeof value === 'object' && value !== null && 'name' in value && value.name === 'AbortError'
  );
}
