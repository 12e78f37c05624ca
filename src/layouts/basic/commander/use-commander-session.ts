import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';
import { useRoute } from 'vue-router';

import {
  createCommanderSessionApi,
  getCommanderBootstrapApi,
  setCommanderApprovalModeApi,
} from '@/api/agent/commander';
import type { CommanderBootstrap, CommanderSession } from '@/api/agent/commander';
import type { WriteApprovalMode } from '@/api/agent/ui-actions';
import { answered } from '@/api/failures/answered';
import { safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { buildUiContext } from '@/records/page-bridge';
import { createTurns } from '@/shared/late-answers';

import type { EventLog } from './event-log';
import { createOwnOrders } from './own-orders';
import { readSession, readSessionDelta } from './read-session';

export type CommanderWork = ReturnType<typeof useCommanderSession>;

const COMMANDER_POLL_INTERVAL_MS = 2200;
const COMMANDER_MAX_POLL_ROUNDS = 90;
const MOST_SESSIONS = 15;
const DEFAULT_TITLE = '智能指挥会话';

export const BACKGROUND_NOTICE = '指令仍在后台执行推理中，正在自动同步最新进度…';

/** The session on show with its log, and the others to choose from. Late answers never mix them up. */
export function useCommanderSession(options: {
  paused: () => boolean;
  /** Of this user, most recent first */
  recent: () => readonly CommanderSession[];
  /** The session that the narrow and the wide view have in common */
  shared: Ref<string>;
}) {
  const { recent, shared } = options;
  const route = useRoute();
  /** Nothing begins once the workspace is gone, though an answer may still arrive. */
  const gone = ref(false);
  const paused = () => gone.value || options.paused();

  const sessions = shallowRef(recent().slice(0, MOST_SESSIONS));
  const session = shallowRef<CommanderSession>();
  const events = shallowRef<EventLog>([]);
  const mode = ref<WriteApprovalMode>('AUTO_SAVE_DRAFTS');
  const failure = ref('');
  const notice = ref('');

  /** The session that is being fetched, to be shown then */
  const selecting = ref('');
  const sending = ref(false);
  const answering = ref(false);
  const switchingMode = ref(false);
  /** The service may hold to another mode than the one on show. */
  let modeInDoubt = false;
  const running = computed(
    () => sending.value || answering.value || session.value?.status === 'RUNNING',
  );

  /** One for each time that a session is put on show */
  const visits = createTurns();
  const visit = ref(0);
  const selections = createTurns();
  const reads = createTurns();
  const orders = createOwnOrders();
  let timer: ReturnType<typeof setTimeout> | undefined;

  watch(recent, (now) => {
    sessions.value = now.slice(0, MOST_SESSIONS);
    begin();
  });
  watch(options.paused, (isPaused) => {
    if (isPaused) stopFollowing();
    else if (session.value) void selectCommanderSession(shared.value || session.value.sessionId);
    else begin();
  });
  begin();
  onScopeDispose(() => {
    gone.value = true;
    stopFollowing();
    visits.end();
    selections.end();
  });

  return {
    answering,
    attempt,
    catchUp,
    events,
    failure,
    fail,
    isHere: visits.current,
    /** Nobody else has given the session on show an instruction since the user's own. */
    isOwn: () => orders.isOwn(session.value?.sessionId ?? '', events.value),
    mode,
    /** An order of the user has arrived: what the agent wants done for it starts by itself. */
    noteOrder: orders.note,
    notice,
    pageContext,
    paused,
    running,
    scheduleCommanderPoll,
    selectCommanderSession,
    selecting,
    sending,
    session,
    sessions,
    settleMode,
    start,
    startCommanderSession,
    stopFollowing,
    switchApprovalMode,
    switchingMode,
    take,
    visit,
  };

  function begin() {
    if (session.value || selecting.value) return;
    void selectCommanderSession(shared.value || sessions.value[0]?.sessionId || '');
  }

  function pageContext(): object {
    return buildUiContext(route.path, String(route.name ?? ''));
  }

  /** Until the session has been read, the one on show stays and goes on. */
  async function selectCommanderSession(sessionId: string): Promise<void> {
    if (!sessionId || paused()) return;
    const isCurrent = selections.begin();
    selecting.value = sessionId;
    failure.value = '';
    try {
      const read = await readSession(sessionId);
      if (!isCurrent()) return;
      show(read.session, read.events);
      if (read.session.status === 'RUNNING') scheduleCommanderPoll();
    } catch (error) {
      if (isCurrent()) fail(error, '未能读取智能体会话详情，请稍后重试。');
    } finally {
      if (isCurrent()) selecting.value = '';
    }
  }

  function show(next: CommanderSession, log: EventLog) {
    stopFollowing();
    visits.end();
    visit.value += 1;
    if (next.sessionId !== session.value?.sessionId) notice.value = '';
    sending.value = false;
    answering.value = false;
    switchingMode.value = false;
    session.value = next;
    events.value = log;
    mode.value = next.approvalMode;
    modeInDoubt = false;
    shared.value = next.sessionId;
    rememberSession(next);
  }

  async function startCommanderSession(): Promise<void> {
    if (sending.value) return;
    failure.value = '';
    notice.value = '';
    const isCurrent = selections.begin();
    selecting.value = '';
    try {
      await start(DEFAULT_TITLE, isCurrent);
    } catch (error) {
      if (isCurrent()) fail(error, '新建智能体会话未完成，请稍后重试。');
    }
  }

  /** Begins a session and shows it. */
  async function start(title: string, isCurrent = selections.begin()): Promise<boolean> {
    const draft = { approvalMode: mode.value, title, uiContext: pageContext() };
    const created = await answered(createCommanderSessionApi(draft), ({ sessionId }) =>
      Boolean(sessionId),
    ).catch(async (error: unknown) => {
      const begun = definiteFailureStatus(error) === undefined && (await findBegun(title));
      if (!begun) throw error;
      return begun;
    });
    if (!isCurrent() || gone.value) return false;
    show(created, []);
    return true;
  }

  /** Only the answer to a new session was lost: it stands there, still empty. */
  async function findBegun(title: string): Promise<CommanderSession | undefined> {
    const known = new Set(sessions.value.map(({ sessionId }) => sessionId));
    const { recentSessions = [] } = await getCommanderBootstrapApi().catch(
      (): CommanderBootstrap => ({}),
    );
    return recentSessions.find(
      (one) => one.title === title && one.status === 'IDLE' && !known.has(one.sessionId),
    );
  }

  async function switchApprovalMode(wanted: WriteApprovalMode): Promise<void> {
    const before = mode.value;
    if (wanted === before || switchingMode.value) return;
    mode.value = wanted;
    if (!session.value) return;
    const isHere = visits.current();
    switchingMode.value = true;
    failure.value = '';
    try {
      take(await setCommanderApprovalModeApi(session.value.sessionId, wanted));
    } catch (error) {
      if (!isHere()) return;
      modeInDoubt = true;
      await catchUp();
      if (!isHere()) return;
      if (modeInDoubt) mode.value = before;
      if (mode.value !== wanted) fail(error, '切换写入审批模式未成功。');
    } finally {
      if (isHere()) switchingMode.value = false;
    }
  }

  /** What the user sees is what holds for the next instruction. */
  async function settleMode(): Promise<void> {
    if (!modeInDoubt || !session.value) return;
    take(await setCommanderApprovalModeApi(session.value.sessionId, mode.value));
  }

  /**
   * Sends a write and reads what became of it, as only the answer of a failed one may have been
   * lost. Tells the failure, and whether the session is still on show.
   */
  async function attempt(send: () => Promise<CommanderSession | undefined>) {
    const isHere = visits.current();
    let failed: unknown;
    try {
      take(await send());
    } catch (error) {
      failed = error;
    }
    if (isHere()) await catchUp();
    return { failed, here: isHere() };
  }

  /** What a write on a session answered; reads that were under way are older. */
  function take(next: CommanderSession | undefined): void {
    // Of half an answer only the next read knows more.
    if (!next?.sessionId) return;
    rememberSession(next);
    if (next.sessionId !== session.value?.sessionId) return;
    reads.end();
    session.value = next;
    mode.value = next.approvalMode;
    modeInDoubt = false;
  }

  function rememberSession(next: CommanderSession): void {
    const others = sessions.value.filter(({ sessionId }) => sessionId !== next.sessionId);
    sessions.value = [next, ...others].slice(0, MOST_SESSIONS);
  }

  /** Reads what is new in the session on show, and follows it as long as it runs. */
  async function catchUp(): Promise<boolean> {
    stopFollowing();
    const stands = await read().catch(() => false);
    if (session.value?.status === 'RUNNING') scheduleCommanderPoll();
    return stands;
  }

  async function read(): Promise<boolean> {
    const { sessionId = '' } = session.value ?? {};
    const isHere = visits.current();
    const isNewest = reads.begin();
    const answer = await readSessionDelta(sessionId, events.value);
    if (!isHere() || !isNewest() || gone.value) return false;
    take(answer.session);
    events.value = answer.events;
    return true;
  }

  function scheduleCommanderPoll(rounds = 0): void {
    stopFollowing();
    if (paused() || !session.value || rounds >= COMMANDER_MAX_POLL_ROUNDS) return;
    const isHere = visits.current();
    const own = setTimeout(async () => {
      const stands = await read().catch(() => false);
      if (!isHere() || own !== timer) return;
      if (!stands || running.value) scheduleCommanderPoll(rounds + 1);
      else if (notice.value === BACKGROUND_NOTICE) notice.value = '';
    }, COMMANDER_POLL_INTERVAL_MS);
    timer = own;
  }

  function stopFollowing(): void {
    clearTimeout(timer);
    timer = undefined;
    reads.end();
  }

  function fail(error: unknown, fallback: string): void {
    failure.value = safeServerMessage(error, fallback);
  }
}
