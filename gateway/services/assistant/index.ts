/*
 * Registers the HTTP routes through which a client opens a session, gives it an instruction, polls
 * its events and answers what the running script waits for. A turn hands the script to the session
 * book and returns the session; what the script then does is read through poll or events. The
 * question, approval and receipt routes share one pattern: find the session, pass the answer to
 * the gate named by gateId, log it, and return the same session object. State lives in the stored
 * session, not in this module.
 */
import type {
  CommanderAnswer,
  CommanderBootstrap,
  CommanderDecision,
  CommanderEvent,
  CommanderPollResult,
  CommanderSession,
  CommanderSessionDraft,
  CommanderSteering,
  CommanderTurnRequest,
  UiActionReceipt,
} from '../../../src/api/agent/commander';
import type { WriteApprovalMode } from '../../../src/api/agent/ui-actions';
import { conflict, invalid } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayCall } from '../../core/types';
import { noteDraft, registerDrafts } from './drafts';
import { follow } from './instructions';
import { playbooks, registerPlaybook } from './playbook';
import { sessionBook } from './session-book';

const root = '/crm-agent/v1/assistant/commander';

/** The agent service with a script in the place of the model, which it says. */
export function registerAssistant(gateway: Gateway): void {
  const book = gateway.part(sessionBook);
  // Takes the user along with the id, and the session routes below all go through it, so a session
  // is looked up for its caller and not by id alone.
  const sessionOf = ({ params, user }: GatewayCall<unknown>) => book.find(params.id, user);

  // The list takes the first 15 sessions in the order in which the book gives them; nothing is
  // sorted here.
  gateway.get<never, CommanderBootstrap>(`${root}/bootstrap`, ({ tenantId, user }) => ({
    activePlaybook: {
      configured: true,
      revision: gateway.part(playbooks)(tenantId).active.revision,
    },
    canManagePlaybook: isAdministrator(user),
    recentSessions: book
      .ofUser(user)
      .slice(0, 15)
      .map(({ session }) => session),
    runtimeReadiness: {
      message: '本地演示：智能体按脚本执行，没有语言模型。输入“帮助”查看可用指令。',
      ready: false,
    },
  }));

  registerPlaybook(gateway, root);
  registerDrafts(gateway, root);

  gateway.post<CommanderSessionDraft, CommanderSession>(
    `${root}/sessions`,
    ({ body, user }) => book.create(user, body).session,
  );

  gateway.get<never, CommanderSession>(`${root}/sessions/:id`, async (call) => {
    const { session } = await sessionOf(call);
    return session;
  });

  // Shared by poll and events, which differ only in whether the session comes with the events.
  async function sessionSince(call: GatewayCall<unknown>): Promise<CommanderPollResult> {
    const { events, session } = await sessionOf(call);
    // Without the parameter the count starts from 0. The comparison is strict: after=7 gives the
    // events from 8 on, so a client passes the last sequence it has seen. Text that is not a
    // number becomes NaN, and then no event is returned.
    const after = Number(call.query.get('after') ?? 0);
    return { events: events.filter(({ sequence }) => sequence > after), session };
  }

  gateway.get<never, CommanderPollResult>(`${root}/sessions/:id/poll`, sessionSince);

  gateway.get<never, CommanderEvent[]>(`${root}/sessions/:id/events`, async (call) => {
    const { events } = await sessionSince(call);
    return events;
  });

  gateway.put<{ approvalMode: WriteApprovalMode }, CommanderSession>(
    `${root}/sessions/:id/approval-mode`,
    async (call) => {
      const { session } = await sessionOf(call);
      session.approvalMode = call.body.approvalMode;
      return session;
    },
  );

  gateway.post<CommanderTurnRequest, CommanderSession>(
    `${root}/sessions/:id/turns`,
    async (call) => {
      const stored = await sessionOf(call);
      const message = call.body.message.trim();
      // Length is measured after trimming and before the turn begins, so a rejected instruction
      // leaves the session as it was.
      if (!message || message.length > 2000) throw invalid({ message: '指令需填写1至2000字。' });
      const { routePath: page = '' } = call.body.uiContext as { routePath?: string };
      // follow is a generator, so calling it runs none of its steps; the book gets a function that
      // makes the script once there is a desk.
      book.begin(stored, { message, page }, (desk) => follow(desk, message));
      return stored.session;
    },
  );

  gateway.post<CommanderSteering, { session: CommanderSession }>(
    `${root}/sessions/:id/steer`,
    async (call) => {
      const stored = await sessionOf(call);
      // A correction is of use only to a script that is still going; afterwards it would lie
      // unread in the list.
      if (stored.session.status !== 'RUNNING') throw conflict('指令已执行结束，不能再纠偏。');
      stored.corrections.push(call.body.message);
      book.log(stored, 'STEER_INJECTED', { message: call.body.message });
      return { session: stored.session };
    },
  );

  gateway.post<CommanderAnswer, CommanderSession>(
    `${root}/sessions/:id/questions/answer`,
    async (call) => {
      const stored = await sessionOf(call);
      const { answerText = '', gateId, selectedOptionId } = call.body;
      // Read before the gate is answered, so the log entry does not depend on the question still
      // being pending afterwards. A typed answer has no label and is logged by its text alone.
      const options = stored.session.pendingQuestion?.options ?? [];
      const label = options.find(({ id }) => id === selectedOptionId)?.label;
      book.answerGate(stored, gateId, { option: selectedOptionId, text: answerText });
      book.log(stored, 'QUESTION_ANSWERED', {
        answerText: [label, answerText].filter(Boolean).join('，'),
        selectedOptionId,
      });
      return stored.session;
    },
  );

  gateway.post<CommanderDecision, CommanderSession>(
    `${root}/sessions/:id/approvals/decide`,
    async (call) => {
      const stored = await sessionOf(call);
      const { actionFingerprint, approved, gateId } = call.body;
      // The decision must name the very action that is pending. A fingerprint from a screen that
      // is out of date, or one sent when no approval is pending, ends in a conflict before the
      // gate is touched.
      if (stored.session.pendingApproval?.actionFingerprint !== actionFingerprint) {
        throw conflict('待写入的内容已变化，请核对会话的最新状态。');
      }
      book.answerGate(stored, gateId, approved);
      book.log(stored, 'APPROVAL_DECIDED', { approved });
      return stored.session;
    },
  );

  gateway.post<UiActionReceipt, CommanderSession>(
    `${root}/sessions/:id/ui-actions/receipt`,
    async (call) => {
      const stored = await sessionOf(call);
      const { actionToken, createdDraftReceipt, gateId, overallStatus, summary } = call.body;
      // As with approvals, the token ties the receipt to the action that is pending now; a late
      // receipt of an earlier one is refused.
      if (stored.session.pendingUiAction?.actionToken !== actionToken) {
        throw conflict('页面操控已结束，请以会话的最新状态为准。');
      }
      // The whole receipt becomes the answer, whatever its overallStatus; judging the outcome is
      // left to whoever waits at the gate.
      book.answerGate(stored, gateId, call.body);
      book.log(stored, 'UI_ACTION_COMPLETED', { overallStatus, summary });
      // Drafts are noted only when the page reports a created record.
      if (createdDraftReceipt) noteDraft(gateway, stored, createdDraftReceipt);
      return stored.session;
    },
  );
}
