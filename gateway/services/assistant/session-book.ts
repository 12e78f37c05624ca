/*
 * Holds the agent's sessions in memory and drives the script that runs in each. Beginning an
 * instruction creates a run with a due time; the regular tick then steps every run that is due.
 * What a script yields decides how it waits: a pause moves the due time, while a gate or another
 * service's work sets it to infinity until the answer arrives. The session object is shared with
 * the script, so what the script writes there shows at once. A run ends when its script returns or
 * a refusal gets through.
 */
import type {
  CommanderEvent,
  CommanderEventType,
  CommanderSession,
  CommanderSessionDraft,
  DraftReceipt,
} from '../../../src/api/agent/commander';
import { conflict, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { refusalOf } from './script';
import type { Desk, Gate, Script, Wait } from './script';

interface Run {
  /** When the script goes on; never by itself while it waits for somebody. */
  due: number;
  /**
   * Set while the run waits for the user, and cleared by the answer.
   */
  gate?: Gate;
  /**
   * How the script goes on next: plainly, with an answer, or with an error thrown into it.
   */
  next: () => IteratorResult<Wait, void>;
  script: Script;
  /** Another service is at it. */
  work?: Promise<void>;
}

export interface StoredSession {
  /** What the user asked for while the run goes on. */
  corrections: string[];
  events: CommanderEvent[];
  owner: GatewayUser;
  run?: Run;
  session: CommanderSession & { draftReceipts: DraftReceipt[] };
}

const noGate = { pendingApproval: null, pendingQuestion: null, pendingUiAction: null };

/** The agent's sessions. Runs follow the clock, whether anybody looks or not. */
export function sessionBook(gateway: Gateway) {
  const sessions = new Map<string, StoredSession>();
  gateway.every(0, () => {
    for (const stored of sessions.values()) advance(stored);
  });

  return { answerGate, begin, create, find, log, ofUser, withReceipt };

  function create(owner: GatewayUser, draft: CommanderSessionDraft): StoredSession {
    const stored: StoredSession = {
      corrections: [],
      events: [],
      owner,
      session: {
        ...noGate,
        approvalMode: draft.approvalMode,
        draftReceipts: [],
        latestReply: null,
        sessionId: crypto.randomUUID(),
        status: 'IDLE',
        stepCount: 0,
        title: draft.title,
        todos: [],
      },
    };
    sessions.set(stored.session.sessionId, stored);
    return stored;
  }

  /** Most recent first. */
  function ofUser(user: GatewayUser): StoredSession[] {
    // A map keeps the order of insertion, and begin inserts a session anew, so reversing puts the
    // latest instruction first.
    return [...sessions.values()].filter(({ owner }) => owner.id === user.id).reverse();
  }

  /** As far as it has come by now. */
  async function find(id: string | undefined, user: GatewayUser): Promise<StoredSession> {
    const stored = sessions.get(id ?? '');
    // An unknown id and somebody else's session get the same answer.
    if (stored?.owner.id !== user.id) throw notFound('会话不存在。');
    // A loop, because the end of one job steps the script on, and that may start the next job
    // before this wait is over.
    while (stored.run?.work) await stored.run.work;
    return stored;
  }

  function withReceipt(receiptId: string | undefined, user: GatewayUser) {
    for (const stored of ofUser(user)) {
      const receipt = stored.session.draftReceipts.find((one) => one.receiptId === receiptId);
      if (receipt) return { receipt, stored };
    }
    throw notFound('草稿回执不存在。');
  }

  function log({ events }: StoredSession, eventType: CommanderEventType, payload = {}): void {
    events.push({ eventType, payload, sequence: events.length + 1 });
  }

  /** What waited for the user is closed with it. */
  function begin(
    stored: StoredSession,
    { message, page }: { message: string; page: string },
    write: (desk: Desk) => Script,
  ): void {
    const { corrections, owner, session } = stored;
    if (session.status === 'RUNNING') throw conflict('上一条指令仍在执行，请等待完成或补充纠偏。');
    // Setting an existing key would leave it in its old place; deleting it first moves the session
    // to the end.
    sessions.delete(session.sessionId);
    sessions.set(session.sessionId, stored);
    // Emptied in place, because the desk holds this same array and sees what is added during the
    // run.
    corrections.length = 0;
    log(stored, 'USER_TURN', { message });
    Object.assign(session, noGate, { latestReply: null, status: 'RUNNING', todos: [] });
    const script = write({
      addReceipt: (receipt) =>
        session.draftReceipts.push({
          ...receipt,
          receiptId: crypto.randomUUID(),
          state: 'CREATED',
        }),
      corrections,
      gateway,
      log: (eventType, payload) => log(stored, eventType, payload),
      page,
      session,
      user: owner,
    });
    // Replaces a run that still waited at a gate, whose gate id then no longer fits. Creating the
    // script has run none of its body yet; that starts with the first step, 400 ms from now.
    stored.run = { due: gateway.clock.now() + 400, next: () => script.next(), script };
  }

  /** The gate takes one answer; the run goes on with it. */
  function answerGate(stored: StoredSession, gateId: string, answer: unknown): void {
    const { run, session } = stored;
    if (!run?.gate || run.gate.gateId !== gateId) {
      throw conflict('这一步已处理或已失效，请以会话的最新状态为准。');
    }
    run.gate = undefined;
    run.due = gateway.clock.now() + 400;
    // The answer becomes the value of the yield at which the script stopped.
    run.next = () => run.script.next(answer);
    Object.assign(session, noGate, { status: 'RUNNING' });
  }

  function advance(stored: StoredSession): void {
    const { run } = stored;
    // Several steps may be due at once when the clock has moved far. The loop ends when the run
    // waits, finishes or is replaced.
    while (run && run === stored.run && run.due <= gateway.clock.now()) takeStep(stored, run);
  }

  function takeStep(stored: StoredSession, run: Run): void {
    const { session } = stored;
    try {
      const { done, value } = run.next();
      // An answer or error counts for one step, so the way on is reset before the new wait is
      // looked at.
      run.next = () => run.script.next();
      if (done) {
        session.status = 'COMPLETED';
        stored.run = undefined;
      } else if ('pause' in value) {
        // Added to the due time, not to the present: a step due at 1000 with a pause of 600 leads
        // to 1600, even if it was taken at 5000.
        run.due += value.pause;
      } else if ('gate' in value) {
        const { gateId, ...gate } = value.gate;
        run.due = Number.POSITIVE_INFINITY;
        run.gate = value.gate;
        Object.assign(session, gate, { status: waitingFor(value.gate) });
      } else {
        waitForWork(stored, run, value.work);
      }
    } catch (error) {
      const message = refusalOf(error);
      log(stored, 'TURN_FAILED', { message });
      session.status = 'FAILED';
      stored.run = undefined;
    }
  }

  function waitForWork(stored: StoredSession, run: Run, work: Promise<unknown>): void {
    // Kept so that the script goes on at its own time, as if the work had taken none.
    const { due } = run;
    run.due = Number.POSITIVE_INFINITY;
    const goOn = (next: Run['next']) => {
      // The work is cleared before the run advances, since advancing may put new work in its
      // place.
      Object.assign(run, { due, next, work: undefined });
      advance(stored);
    };
    // A failure is thrown into the script at its yield, where attempt can catch it; otherwise it
    // ends the run in takeStep.
    run.work = work.then(
      (answer) => goOn(() => run.script.next(answer)),
      (error: unknown) => goOn(() => run.script.throw(error)),
    );
  }
}

function waitingFor({ pendingApproval, pendingQuestion }: Gate): CommanderSession['status'] {
  if (pendingApproval) return 'WAITING_WRITE_APPROVAL';
  return pendingQuestion ? 'WAITING_USER_QUESTION' : 'WAITING_UI_ACTION';
}
