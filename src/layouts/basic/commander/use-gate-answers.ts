/*
 * Offers the pending approval and the pending question of the session on show, each with its own
 * dialog and text field, and sends the user's answer. Both kinds of answer pass through settle(),
 * which sends, lets work.attempt() read the session again and then judges by the gate whether the
 * answer got through. The shared answering flag keeps a second answer from going out meanwhile.
 */
import { computed, ref, watch } from 'vue';

import { answerCommanderQuestionApi, decideCommanderApprovalApi } from '@/api/agent/commander';
import type { CommanderSession } from '@/api/agent/commander';
import { createUuid } from '@/shared/random';

import { isDecidable, normalizeWriteApprovalGate } from './approval-gate';
import { lastSequence } from './event-log';
import type { CommanderWork } from './use-commander-session';
import { useGateDialog } from './use-gate-dialog';

/** What the agent asks the user: to allow a write, or a question. */
export function useGateAnswers(work: CommanderWork) {
  const { answering, failure, paused, session } = work;
  const visit = () => work.visit.value;

  const approval = computed(() => normalizeWriteApprovalGate(session.value?.pendingApproval));
  const approvalId = () => approval.value?.gateId ?? '';
  const approvalDialog = useGateDialog({ gateId: approvalId, paused, visit });
  const decidable = computed(
    () => isDecidable(approval.value, session.value?.status) && !answering.value,
  );
  const note = ref('');

  const question = computed(() => session.value?.pendingQuestion ?? undefined);
  const questionId = () => question.value?.gateId ?? '';
  const questionDialog = useGateDialog({ gateId: questionId, paused, visit });
  const reply = ref('');

  // What was typed for one gate says nothing about the next.
  watch(approvalId, () => (note.value = ''));
  watch(questionId, () => (reply.value = ''));

  return {
    answerQuestionGate,
    answering,
    approval,
    approvalDialog,
    decidable,
    decideWriteApproval,
    note,
    question,
    questionDialog,
    reply,
  };

  async function decideWriteApproval(approved: boolean): Promise<void> {
    // The gate is held fast here, as approval may hold another one after the request; isOpen
    // compares the two ids.
    const gate = approval.value;
    if (!gate || !decidable.value) return;
    await settle(
      (sessionId) =>
        decideCommanderApprovalApi(sessionId, {
          actionFingerprint: gate.actionFingerprint,
          approved,
          gateId: gate.gateId,
          note: note.value.trim() || undefined,
          requestId: createUuid(),
          uiContext: work.pageContext(),
        }),
      () => approvalId() === gate.gateId,
      '写入授权确认未完成。',
    );
  }

  async function answerQuestionGate(selectedOptionId?: string): Promise<void> {
    const gateId = questionId();
    const answerText = reply.value.trim();
    if (!gateId || answering.value) return;
    // An option alone or a text alone is enough, and both may go together.
    if (!selectedOptionId && !answerText) {
      failure.value = '请选择一个候选项或输入明确说明。';
      return;
    }
    await settle(
      (sessionId) =>
        answerCommanderQuestionApi(sessionId, {
          answerText: answerText || undefined,
          gateId,
          requestId: createUuid(),
          selectedOptionId,
          uiContext: work.pageContext(),
        }),
      () => questionId() === gateId,
      '提交问题确认未完成。',
    );
  }

  /** Only the answer may have been lost: the session tells whether the gate is still open. */
  async function settle(
    send: (sessionId: string) => Promise<CommanderSession>,
    isOpen: () => boolean,
    fallback: string,
  ): Promise<void> {
    const { sessionId = '' } = session.value ?? {};
    // Taken before sending, since afterwards the log may already hold what the answer set off.
    const after = lastSequence(work.events.value);
    answering.value = true;
    failure.value = '';
    // The flag raised above makes running true, so the polling goes on while the answer is
    // outstanding, whatever the session's status.
    work.scheduleCommanderPoll();
    const { failed, here } = await work.attempt(() => send(sessionId));
    // A success is noted even if the user has moved on, as sessionId was fixed at the start. A
    // failure counts as arrived only when the session is still on show and its gate has gone.
    if (!failed || (here && !isOpen())) work.noteOrder(sessionId, { after, turns: 0 });
    // Showing a session has reset the flag already; lowering it here could hit an answer under way
    // in the new one.
    if (!here) return;
    answering.value = false;
    if (failed && isOpen()) work.fail(failed, fallback);
  }
}
