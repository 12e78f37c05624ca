import type {
  CommanderEventType,
  CommanderQuestion,
  CommanderSession,
  CommanderTodo,
  DraftReceipt,
  UiActionReceipt,
  WriteApprovalGate,
} from '../../../src/api/agent/commander';
import type { UiActionStep } from '../../../src/api/agent/ui-actions';
import { GatewayError } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';

/** A stop at which the user has to do something. */
export type Gate = Pick<
  CommanderSession,
  'pendingApproval' | 'pendingQuestion' | 'pendingUiAction'
> & { gateId: string };

/** What a script waits for: some time, another service, or the user. */
export type Wait = { gate: Gate } | { pause: number } | { work: Promise<unknown> };

/** What the agent does for one instruction, told as it would happen. */
export type Script<Answer = void> = Generator<Wait, Answer, unknown>;

/** The session as a script sees it. */
export interface Desk {
  addReceipt: (receipt: Omit<DraftReceipt, 'receiptId' | 'state'>) => void;
  /** What the user asked for while it runs. */
  corrections: readonly string[];
  gateway: Gateway;
  log: (eventType: CommanderEventType, payload?: Record<string, unknown>) => void;
  /** The path that was open when the user gave the instruction */
  page: string;
  session: CommanderSession;
  user: GatewayUser;
}

export function* pause(milliseconds: number): Script {
  yield { pause: milliseconds };
}

/** Asks another service in the user's name. */
export function* call<Answer>(
  { gateway, user }: Desk,
  method: string,
  path: string,
  body?: object,
): Script<Answer> {
  return (yield { work: gateway.actFor(user)<Answer>(method, path, body) }) as Answer;
}

/** The same where a refusal is no reason to stop: it is answered in its own words. */
export function* attempt<Answer>(job: Script<Answer>): Script<string | { answer: Answer }> {
  try {
    return { answer: yield* job };
  } catch (error) {
    return refusalOf(error);
  }
}

export function refusalOf(error: unknown): string {
  if (!(error instanceof GatewayError)) throw error;
  const { fieldErrors = [], message } = error.body;
  return fieldErrors[0]?.message ?? message;
}

/** One step with a tool, which takes its time. */
export function* useTool(desk: Desk, tool: string, summary: string): Script {
  yield* pause(600);
  desk.session.stepCount = (desk.session.stepCount ?? 0) + 1;
  desk.log('TOOL_RESULT', { summary, tool });
}

export function* conclude(desk: Desk, reply: string): Script {
  yield* pause(600);
  desk.session.latestReply = reply;
  desk.log('FINAL_ANSWER', { reply });
}

export function plan(desk: Desk, titles: readonly string[]): (done: number) => void {
  const show = (done: number) => {
    desk.session.todos = titles.map((title, nth): CommanderTodo => ({
      id: `todo-${nth + 1}`,
      status: nth < done ? 'COMPLETED' : nth === done ? 'IN_PROGRESS' : 'PENDING',
      title,
    }));
  };
  show(0);
  return show;
}

/** The chosen option, or what was typed instead. */
export function* ask(
  desk: Desk,
  question: Omit<CommanderQuestion, 'gateId'>,
): Script<{ option?: string; text: string }> {
  const gateId = crypto.randomUUID();
  desk.log('QUESTION_ASKED', { question: question.question });
  const answer = yield { gate: { gateId, pendingQuestion: { ...question, gateId } } };
  return answer as { option?: string; text: string };
}

/** True when the user allows the write. */
export function* approve(
  desk: Desk,
  write: Omit<WriteApprovalGate, 'actionFingerprint' | 'gateId'>,
): Script<boolean> {
  const gateId = crypto.randomUUID();
  const actionFingerprint = crypto.randomUUID();
  desk.log('APPROVAL_REQUESTED', { summary: write.summary });
  const gate = { gateId, pendingApproval: { ...write, actionFingerprint, gateId } };
  const allowed = (yield { gate }) === true;
  if (!allowed) yield* conclude(desk, '已按您的决定取消，本次没有写入任何数据。');
  return allowed;
}

/** A new record is saved unasked, but for those who have every write confirmed. */
export function* mayCreate(
  desk: Desk,
  write: Pick<WriteApprovalGate, 'entityType' | 'summary' | 'targetId'>,
): Script<boolean> {
  if (desk.session.approvalMode === 'AUTO_SAVE_DRAFTS') return true;
  return yield* approve(desk, {
    domain: 'sales',
    operation: 'CREATE_DRAFT',
    reason: '当前会话逐笔确认写入。',
    ...write,
  });
}

export const once = () => ({ requestId: crypto.randomUUID() });

/** Has the client work on its page. A failure is explained here and answered with nothing. */
export function* onPage(
  desk: Desk,
  summary: string,
  steps: readonly Omit<UiActionStep, 'stepId'>[],
  advice = '我不会自动重做，请核对页面后再决定是否重新下达指令。',
): Script<UiActionReceipt | undefined> {
  const gateId = crypto.randomUUID();
  const pendingUiAction = {
    actionToken: crypto.randomUUID(),
    gateId,
    steps: steps.map((step, nth) => ({ ...step, stepId: `step-${nth + 1}` })),
    summary,
  };
  desk.log('UI_ACTION_REQUESTED', { summary });
  const receipt = (yield { gate: { gateId, pendingUiAction } }) as UiActionReceipt;
  if (receipt.overallStatus === 'EXECUTED') return receipt;
  const cancelled = receipt.overallStatus === 'USER_CANCELLED';
  const reason = receipt.summary.replace(/。$/, '');
  yield* conclude(
    desk,
    cancelled
      ? '已按您的决定停下，没有保存。页面上已填写的草稿仍在，可自行修改后保存。'
      : `页面上的操作没有完成：${reason}。${advice}`,
  );
  return undefined;
}
