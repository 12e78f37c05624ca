/*
 * Takes the pending page plan of the session on show, runs it on the open page and sends a receipt
 * of how it went. A watcher starts the run once the plan, pause, visit or ownership changes, while
 * focus and network events give it another chance. The plan must be claimed first, so that two
 * tabs do not carry it out together. A run may stop to wait for the user, whose answer either
 * resumes it or sends a cancellation. The receipt is kept until it is delivered or refused, and
 * nothing new starts while a run or an answer is in progress.
 */
import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';
import { useRouter } from 'vue-router';

import { getCommanderSessionApi, sendUiActionReceiptApi } from '@/api/agent/commander';
import type { CommanderSession, UiActionReceipt } from '@/api/agent/commander';
import type { UiActionPlan } from '@/api/agent/ui-actions';
import { isReplayRejected } from '@/api/failures/write-outcome';
import {
  claimPlan,
  findKeptRun,
  forgetKeptResult,
  isClaimedElsewhere,
  runUiActionPlan,
} from '@/records/page-bridge/plan';
import type { UiActionResult } from '@/records/page-bridge/plan';
import { createUuid } from '@/shared/random';

import { lastSequence } from './event-log';
import type { CommanderWork } from './use-commander-session';
import { useGateDialog } from './use-gate-dialog';

/**
 * Four sends with three pauses of 2200 ms between them make 6.6 seconds of waiting before delivery
 * gives up for now.
 */
const MOST_TRIES = 4;
const PAUSE_MS = 2200;
const ELSEWHERE_NOTICE = '页面操控正在另一个浏览器标签页中进行。';
const SETTLED_NOTICE = '这一步已在别处处理，本页没有重复保存。';

/** One plan of one session, wherever the user has gone since. */
interface Order {
  key: string;
  plan: UiActionPlan;
  sessionId: string;
}

/**
 * The key tells plans apart across sessions: session s1, gate g7 and token t3 give "s1:g7:t3". A
 * new token at the same gate therefore counts as a new order.
 */
function orderOf(session: CommanderSession | undefined): Order | undefined {
  const { pendingUiAction: plan, sessionId = '' } = session ?? {};
  if (!plan) return undefined;
  return { key: [sessionId, plan.gateId, plan.actionToken].join(':'), plan, sessionId };
}

/**
 * Carries out on the open page what the agent wants done there, and reports how it went. Only what
 * the user has ordered since the page was loaded starts by itself.
 */
export function usePageActions(work: CommanderWork) {
  const { answering, failure, notice, paused, session } = work;
  const router = useRouter();
  const currentRoutePath = () => router.currentRoute.value.path;

  const order = computed(() => orderOf(session.value));
  const key = () => order.value?.key ?? '';
  const running = ref(false);
  /** A plan runs once; another tab may have it. */
  let started = '';
  const elsewhere = ref(false);
  const undelivered = shallowRef<{ key: string; receipt: UiActionReceipt }>();

  /** The step at which a plan waits for the user */
  const held = shallowRef<{ key: string; summary: string }>();
  // What is held counts only while its own plan is still the pending one, so a leftover from an
  // earlier plan needs no clearing.
  const waiting = computed(() => (held.value?.key === key() ? held.value : undefined));
  const dialog = useGateDialog({
    gateId: () => (waiting.value ? (order.value?.plan.gateId ?? '') : ''),
    paused,
    visit: () => work.visit.value,
  });
  // A run and an answer have separate flags, but either one keeps the other from starting.
  const busy = computed(() => running.value || answering.value);

  /** A plan that waits for the user to start it; nothing of it is done. */
  const offered = computed(() => {
    // A plan already under way is not offered, because its effects may exist and only the report
    // is left to send.
    const rests = !busy.value && !work.running.value && !waiting.value && !elsewhere.value;
    return rests && order.value !== undefined && !isUnderWay(order.value);
  });

  // Immediate, because a plan may already be pending at setup and no change would then announce
  // it.
  watch([key, paused, work.visit, work.isOwn], () => void runPendingUiAction(), {
    immediate: true,
  });
  for (const moment of ['focus', 'online']) {
    window.addEventListener(moment, lookAgain);
    onScopeDispose(() => window.removeEventListener(moment, lookAgain));
  }

  return {
    answerPageConfirm,
    busy,
    confirmable: computed(
      () => !busy.value && !!waiting.value && session.value?.status === 'WAITING_UI_ACTION',
    ),
    currentRoutePath,
    dialog,
    offered,
    startOffered,
    summary: computed(() => waiting.value?.summary || order.value?.plan.summary || ''),
    waiting,
  };

  async function runPendingUiAction(): Promise<void> {
    const current = order.value;
    // A change that comes during a run is dropped here; the call at the end of the run makes up
    // for it.
    if (!current || paused() || busy.value) return;
    const unsent = unsentFor(current);
    // An unsent receipt passes although its plan has started, since sending it again does not
    // repeat the plan.
    if (!unsent && started === current.key) return;
    if (!work.isOwn() && !isUnderWay(current)) {
      // The order may change during the question to the other tab, so the key is compared again
      // before the notice appears.
      if ((await isClaimedElsewhere(current.plan)) && key() === current.key) leaveToOther();
      return;
    }
    // Set before the first await, so that later triggers for the same plan stop at the check
    // above.
    started = current.key;
    running.value = true;
    failure.value = '';
    try {
      if (unsent) await deliver(current, unsent);
      else if (await claimPlan(current.plan)) await carryOut(current, false);
      else leaveToOther();
    } catch (error) {
      // An error of a session the user has left is not shown on the one now open.
      if (isOnShow(current)) {
        work.fail(error, '当前页面操控执行未完成，请核对页面状态后重试。');
        // Another browser may have carried it out meanwhile.
        await work.catchUp();
      }
    } finally {
      running.value = false;
    }
    // The service may have had the next one ready.
    if (key() !== current.key) void runPendingUiAction();
  }

  function unsentFor({ key: wanted }: Order): UiActionReceipt | undefined {
    return undelivered.value?.key === wanted ? undelivered.value.receipt : undefined;
  }

  /** It has saved something, or tried to: only its report is left. */
  function isUnderWay(current: Order): boolean {
    return unsentFor(current) !== undefined || findKeptRun(current.plan) !== undefined;
  }

  async function startOffered(): Promise<void> {
    const current = order.value;
    if (!current || !offered.value) return;
    // Held during the catch-up, so that a watcher set off by the fresh session cannot start the
    // plan meanwhile. It must be off again before the run below, which would otherwise return at
    // once.
    running.value = true;
    failure.value = '';
    await work.catchUp();
    running.value = false;
    if (key() !== current.key) return;
    // The user asks for it expressly, so an earlier start of the same plan in this tab no longer
    // counts.
    started = '';
    work.noteOrder(current.sessionId, { after: lastSequence(work.events.value), turns: 0 });
    await runPendingUiAction();
  }

  function isOnShow({ sessionId }: Order): boolean {
    return session.value?.sessionId === sessionId;
  }

  function leaveToOther() {
    elsewhere.value = true;
    notice.value = ELSEWHERE_NOTICE;
  }

  /** Back in this tab, the user finds what the other one has done, or goes on with what it left. */
  async function lookAgain(): Promise<void> {
    if (undelivered.value) return runPendingUiAction();
    if (paused() || !(elsewhere.value || offered.value)) return;
    // The failed claim had marked the plan as started, and without this it could not be claimed
    // again. A plan that is merely offered keeps its mark.
    if (elsewhere.value) started = '';
    elsewhere.value = false;
    // Another notice may have replaced this one by now, and that one stays.
    if (notice.value === ELSEWHERE_NOTICE) notice.value = '';
    await work.catchUp();
    void runPendingUiAction();
  }

  async function carryOut(current: Order, confirmedByUser: boolean): Promise<void> {
    // Set by the callback below while the plan runs, since the result alone does not tell that the
    // plan was settled elsewhere.
    let isWanted = true;
    const result = await runUiActionPlan({
      approvalMode: session.value?.approvalMode ?? work.mode.value,
      confirmedByUser,
      currentRoutePath,
      // Asks the service afresh instead of trusting the session in memory, and hands the answer to
      // the shared state as well.
      async isStillWanted() {
        const now = await getCommanderSessionApi(current.sessionId);
        work.take(now);
        isWanted = orderOf(now)?.key === current.key;
        return isWanted;
      },
      navigateTo: (target) => router.push(target),
      plan: current.plan,
    });
    if (!isWanted) {
      notice.value = SETTLED_NOTICE;
      await work.catchUp();
    } else if (result.state === 'AWAITING_USER_CONFIRM') {
      // Nothing is reported yet: the plan stays pending, and answerPageConfirm either runs it
      // again as confirmed or reports the cancellation.
      held.value = { key: current.key, summary: result.summary };
    } else {
      await reportPageAction(current, result);
    }
  }

  function reportPageAction(current: Order, result: Omit<UiActionResult, 'state'>): Promise<void> {
    const { createdDraftReceipt: created, overallStatus, stepOutcomes, summary } = result;
    const approvalMode = session.value?.approvalMode ?? work.mode.value;
    // The request id is made once for each report. The tries in deliver send this same receipt, so
    // a repetition carries the same id.
    return deliver(current, {
      actionToken: current.plan.actionToken,
      createdDraftReceipt: created && { ...created, approvalMode },
      gateId: current.plan.gateId,
      overallStatus,
      requestId: createUuid(),
      stepOutcomes,
      summary,
      uiContext: work.pageContext(),
    });
  }

  /** The run waits for the receipt, so it goes out until it has arrived or was refused. */
  async function deliver(current: Order, receipt: UiActionReceipt): Promise<void> {
    // Kept before the first send, so that a failure after the last try leaves it for the next
    // focus or network event.
    undelivered.value = { key: current.key, receipt };
    for (let tries = 1; ; tries += 1) {
      work.scheduleCommanderPoll();
      const { failed } = await work.attempt(() =>
        sendUiActionReceiptApi(current.sessionId, receipt),
      );
      // If this session is still on show but has moved on to another key, the order is closed
      // there, and a failed send no longer matters.
      const closed = isOnShow(current) && key() !== current.key;
      if (!failed || closed) break;
      // A refused replay would be refused again, so the receipt is dropped and the error is thrown
      // without further tries.
      if (isReplayRejected(failed)) undelivered.value = undefined;
      if (!undelivered.value || tries === MOST_TRIES) throw failed;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
    undelivered.value = undefined;
    // Reached only when the receipt arrived or the order was closed; until then the kept result
    // shows that the plan is under way.
    forgetKeptResult(current.plan);
  }

  async function answerPageConfirm(confirmed: boolean): Promise<void> {
    const current = order.value;
    const before = waiting.value;
    // An offered plan can be declined without having been started, but a confirmation needs a plan
    // that waits at its step.
    if (!current || busy.value || !(before || (offered.value && !confirmed))) return;
    const isHere = work.isHere();
    answering.value = true;
    failure.value = '';
    // Taken away before the work begins, so the question does not stand while its answer is
    // carried out; the catch below may put it back.
    held.value = undefined;
    try {
      if (confirmed) await carryOut(current, true);
      else await reportPageAction(current, cancelled());
    } catch (error) {
      // Nothing has been saved yet: it can be confirmed again.
      if (confirmed && !isUnderWay(current)) held.value = before;
      work.fail(error, '确认页面草稿提交未完成，请核对当前表单后重试。');
    } finally {
      // If the user has moved on, the flag is no longer this answer's to clear.
      if (isHere()) answering.value = false;
    }
    if (key() !== current.key) void runPendingUiAction();
  }

  function cancelled(): Omit<UiActionResult, 'state'> {
    return {
      createdDraftReceipt: null,
      overallStatus: 'USER_CANCELLED',
      stepOutcomes: [
        {
          actionType: 'REQUEST_SUBMIT_CONFIRM',
          message: '用户取消了当前页面草稿保存/提交操作，保留页面草稿供手工修改。',
          routePath: currentRoutePath(),
          status: 'USER_CANCELLED',
          stepId: 'user-cancel',
        },
      ],
      summary: '用户已取消本次页面提交操作。',
    };
  }
}
