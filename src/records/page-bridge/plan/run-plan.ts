import { canAccessPath } from '@/framework/access/crm-visibility';

import { currentUiEpoch } from '../ui-epoch';
import { carryOut } from './carry-out';
import type { PlanOrder, StoppedPlan, UiActionResult } from './carry-out';
import { findKeptRun, keepRun } from './kept-runs';

export interface PlanRunOptions extends Omit<PlanOrder, 'canOpenRoute'> {
  /** By default the user's navigation grant. */
  canOpenRoute?: PlanOrder['canOpenRoute'];
}

interface PlanRun {
  answer: Promise<UiActionResult>;
  confirmedByUser: boolean;
  running: boolean;
  /** A save has begun, in this run or before it stopped for the user. */
  saves: boolean;
}

/** By plan: those that run here, and for good those that began to save, which never start over. */
const runs = new Map<string, PlanRun>();

/** The one plan that waits for the user. */
let pendingConfirm: (StoppedPlan & { key: string }) | undefined;

/**
 * Carries out a plan of the agent on the open page. Called again with the user's confirmation, it
 * goes on at the step that waited.
 */
export async function runUiActionPlan(options: PlanRunOptions): Promise<UiActionResult> {
  const { confirmedByUser, plan } = options;
  const key = JSON.stringify([plan.gateId, plan.actionToken]);
  const last = runs.get(key);
  if (last?.running) {
    const result = await last.answer;
    const confirms = confirmedByUser && !last.confirmedByUser;
    return confirms && isWaiting(result) ? runUiActionPlan(options) : result;
  }
  const stopped = confirmedByUser && pendingConfirm?.key === key ? pendingConfirm : undefined;
  if (last && !stopped) {
    const result = await last.answer;
    // Another plan has had the page since.
    return confirmedByUser && isWaiting(result) ? changedWhileWaiting(options) : result;
  }
  // Another tab began to save, or this one before it was loaded anew.
  const kept = last ? undefined : findKeptRun(plan);
  if (kept) return kept.result ?? changedWhileWaiting(options);

  const run: PlanRun = {
    answer: Promise.resolve().then(work),
    confirmedByUser,
    running: true,
    saves: last !== undefined,
  };
  runs.set(key, run);
  return run.answer;

  async function work(): Promise<UiActionResult> {
    try {
      if (stopped && (stopped.epoch !== currentUiEpoch() || stopped.form.ended())) {
        pendingConfirm = undefined;
        return changedWhileWaiting(options);
      }
      const order = { ...options, canOpenRoute: options.canOpenRoute ?? canAccessPath };
      const beginSave = () => {
        run.saves = true;
        keepRun(plan);
      };
      const ended = await carryOut(order, stopped, beginSave);
      if (run.saves && !ended.stopped) keepRun(plan, ended.result);
      pendingConfirm?.form.forget();
      pendingConfirm = ended.stopped && { ...ended.stopped, key };
      return ended.result;
    } catch (error) {
      // Whether a record was saved is not known, so the user cannot have it saved again.
      if (run.saves && pendingConfirm?.key === key) pendingConfirm = undefined;
      throw error;
    } finally {
      run.running = false;
      if (!run.saves) runs.delete(key);
    }
  }
}

function isWaiting({ state }: UiActionResult): boolean {
  return state === 'AWAITING_USER_CONFIRM';
}

function changedWhileWaiting({ currentRoutePath }: PlanRunOptions): UiActionResult {
  return {
    createdDraftReceipt: null,
    overallStatus: 'CANCELLED_EPOCH_CHANGED',
    state: 'READY_FOR_RECEIPT',
    stepOutcomes: [
      {
        actionType: 'REQUEST_SUBMIT_CONFIRM',
        message: '等待确认期间页面或抽屉状态已手工变更，已取消旧轮次动作。',
        routePath: currentRoutePath(),
        status: 'CANCELLED_EPOCH_CHANGED',
        stepId: 'epoch-guard',
      },
    ],
    summary: '页面上下文已手工变更，已自动停止旧操控序列。',
  };
}
