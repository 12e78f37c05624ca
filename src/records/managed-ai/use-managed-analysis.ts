/*
 * Mirrors one AI operation of the service into refs that a view can show, for the record and
 * purpose that `reference` names. A changed record goes through `load`, changed data behind the
 * same record through `renew`, and the user's steps through `begin` and `command`. Their answers
 * meet in `apply`, which sets the timer for `poll`, and that answer comes back to `apply` until
 * the operation is neither queued nor running. Each answer is checked with `isCurrent` before it
 * is applied, so a late one cannot overwrite newer state.
 */
import { computed, onDeactivated, onScopeDispose, ref, shallowRef, watch } from 'vue';

import {
  describeManagedAiError,
  getLatestManagedAiOperationApi,
  getManagedAiBasisApi,
  getManagedAiOperationApi,
  isManagedAiAuthFailure,
  isManagedAiPurposeAvailable,
  offeredManagedAiTitle,
  resolveManagedAiReferenceApi,
  sendManagedAiCommandApi,
  startManagedAiOperationApi,
} from '@/api/agent/managed-ai';
import type {
  ManagedAiBasisExcerpt,
  ManagedAiCommand,
  ManagedAiOperation,
  ManagedAiPurpose,
  ManagedAiReferenceType,
  ManagedAiStart,
} from '@/api/agent/managed-ai';
import { answered } from '@/api/failures/answered';
import { normalizeRequestError } from '@/api/failures/request-error';
import { definiteFailureStatus, isReplayRejected } from '@/api/failures/write-outcome';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { onReturn } from '@/framework/kept-page';
import { onSignedInAgain } from '@/framework/session/signed-in-again';
import { createUuid } from '@/shared/random';

import { useStep } from '../use-step';

export type ManagedAnalysis = ReturnType<typeof useManagedAnalysis>;

/**
 * Sixty polls, two seconds apart, follow an operation for about two minutes plus the time of the
 * answers; after that `follow` only leaves a notice.
 */
const POLL_WAIT = 2000;
/** After each step of the user */
const MOST_POLLS = 60;
/** Their operations are kept when the data changes, and tell so. */
const LASTING_TYPES: readonly ManagedAiReferenceType[] = ['customer', 'lead', 'opportunity'];

/** The newest analysis of one record for one purpose: started, followed, stopped and verified. */
export function useManagedAnalysis(options: {
  /** Starts one when there is none */
  autoStart: () => boolean;
  /** Asked before a new analysis takes the place of what the user changed. */
  mayReplace: () => Promise<boolean>;
  reference: () => { id: string; purpose: ManagedAiPurpose; type: ManagedAiReferenceType };
  /** Another text once the data behind it has changed */
  sourceVersion: () => string;
}) {
  const { reference, sourceVersion } = options;
  const {
    busy,
    failure: warning,
    run,
    start,
    stop,
    turns,
  } = useStep({
    describe: describeManagedAiError,
  });
  const operation = shallowRef<ManagedAiOperation>();
  /** Sent, and nobody knows yet whether it arrived. */
  const openStart = shallowRef<ManagedAiStart>();
  /** It is on its way for the first time, and in no doubt yet. */
  const starting = ref(false);
  const basis = shallowRef<readonly ManagedAiBasisExcerpt[]>();
  /** What the service calls it; empty while it does not offer it. */
  const title = ref('');
  const stale = ref(false);
  const reviewed = ref(false);
  let polls = 0;
  let timer: ReturnType<typeof setTimeout> | undefined;
  let resting = false;

  const available = computed(() => {
    const { purpose, type } = reference();
    return isManagedAiPurposeAvailable(navigationSnapshot.value, purpose, type);
  });
  const key = computed(() => {
    const { id, purpose, type } = reference();
    return available.value && id ? `${purpose} ${type} ${id}` : '';
  });
  const running = computed(() => ['QUEUED', 'RUNNING'].includes(operation.value?.status ?? ''));
  const startable = computed(
    () =>
      title.value !== '' &&
      !running.value &&
      !openStart.value &&
      !operation.value?.needsReconciliation,
  );

  // An unchanged key means that only the data version moved, so the shown operation may stay. The
  // watch does not run at once, hence the first `load` below.
  watch([key, sourceVersion], ([now], [before]) => (now === before ? renew() : load()));
  void load();
  onScopeDispose(() => clearTimeout(timer));

  // What the lost session kept from being read is read now.
  onSignedInAgain(() => {
    // A start in doubt is left alone, since `load` would drop it together with the id under which
    // it can be sent again.
    if (warning.value && !operation.value && !openStart.value) void load();
  });

  // Nobody looks meanwhile.
  onDeactivated(() => {
    resting = true;
    clearTimeout(timer);
  });
  onReturn(() => {
    resting = false;
    follow(0);
  });

  return {
    apply,
    available,
    basis,
    begin,
    busy,
    command,
    fail,
    forget,
    openStart,
    operation,
    reviewed,
    run,
    running,
    stale,
    startable,
    starting,
    title,
    toggleBasis,
    turns,
    warning,
  };

  // Leaves `openStart` alone: a start without a clear answer has to survive a failure, so that
  // `command` can repeat it.
  function forget(): void {
    clearTimeout(timer);
    operation.value = undefined;
    basis.value = undefined;
    stale.value = false;
    reviewed.value = false;
  }

  function fail(error: unknown): void {
    forget();
    warning.value = describeManagedAiError(error);
  }

  async function load(): Promise<void> {
    stop();
    forget();
    polls = 0;
    openStart.value = undefined;
    starting.value = false;
    title.value = '';
    // The title was emptied above and is set by `readLatest`, so `startable` holds only after the
    // lookup and `begin` cannot run ahead of it.
    const stands = key.value !== '' && (await start(readLatest, fail));
    if (stands && options.autoStart() && !operation.value) await begin();
  }

  async function readLatest(isCurrent: () => boolean): Promise<void> {
    const { id, purpose, type } = reference();
    const offered = title.value || (await offeredManagedAiTitle(purpose));
    if (!offered || !isCurrent()) return;
    try {
      const latest = await getLatestManagedAiOperationApi(purpose, type, id);
      if (latest && isCurrent()) apply(latest);
    } finally {
      // Set after `apply`, so a running operation is known before `startable` can turn true, and
      // set after a failed lookup too, so the user can still start one.
      if (isCurrent()) title.value = offered;
    }
  }

  /** The data has changed: whether the analysis still holds is for the service to say. */
  async function renew(): Promise<void> {
    const { value: shown } = operation;
    const lasting = LASTING_TYPES.includes(reference().type);
    if (!key.value || (lasting && !shown)) return;
    clearTimeout(timer);
    // Lasting types ask for the shown operation by its id; the others look up the newest one for
    // the reference again, without clearing what is shown.
    if (!lasting || !shown) {
      polls = 0;
      openStart.value = undefined;
      await start(readLatest, fail);
      return;
    }
    // Doubted until the service answers: `apply` then replaces this with `sourceChanged`.
    stale.value = true;
    reviewed.value = false;
    await start(
      async (isCurrent) => {
        const latest = await getManagedAiOperationApi(shown.operationId);
        if (isCurrent()) apply(latest);
      },
      (error) => {
        const { status = 0 } = normalizeRequestError(error);
        // These statuses take the analysis away. Any other failure, also one without a status (0),
        // keeps it on display as stale, and `follow` resumes the polling that was stopped above.
        if ([401, 403, 404, 409].includes(status)) return fail(error);
        warning.value = '暂未完成资料核对，旧结果仅供回顾，请稍后重新分析。';
        follow();
      },
    );
  }

  function apply(next: ManagedAiOperation): void {
    const { id, purpose, type } = reference();
    if (next.purpose !== purpose || next.referenceType !== type || next.referenceId !== id) {
      forget();
      warning.value = '资料已切换，请重新打开分析。';
      return;
    }
    const { draft, operationId } = operation.value ?? {};
    if (draft !== next.draft || operationId !== next.operationId) reviewed.value = false;
    operation.value = next;
    stale.value = next.sourceChanged;
    openStart.value = undefined;
    follow();
  }

  function follow(wait = POLL_WAIT): void {
    clearTimeout(timer);
    if (!running.value || resting) return;
    // `polls` counts the requests made: at 59 one more is set, at 60 the notice appears instead.
    if (polls < MOST_POLLS) timer = setTimeout(poll, wait);
    else warning.value = '分析仍在处理中，可稍后核对原任务。';
  }

  async function poll(): Promise<void> {
    // Taken before the request: once this turn has passed, neither the answer nor the failure
    // counts.
    const isCurrent = turns.current();
    const { value: followed } = operation;
    if (!followed) return;
    polls += 1;
    try {
      const next = await getManagedAiOperationApi(followed.operationId);
      if (isCurrent()) apply(next);
    } catch (error) {
      if (isCurrent()) fail(error);
    }
  }

  async function begin(): Promise<void> {
    const isSame = turns.current();
    const ready = () => startable.value && !busy.value;
    // `mayReplace` can wait for the user, so the turn and `ready` are checked again after it;
    // without that a second start could slip in.
    if (!ready() || !(await options.mayReplace()) || !isSame() || !ready()) return;
    const { id, purpose, type } = reference();
    polls = 0;
    forget();
    starting.value = true;
    await start(async (isCurrent) => {
      const descriptor = await resolveManagedAiReferenceApi(purpose, type, id);
      if (!isCurrent()) return;
      await send({ operationId: createUuid(), purpose, reference: descriptor }, isCurrent);
    }, fail);
    starting.value = false;
  }

  /** The same start can be sent again: the service answers with the operation that it has. */
  async function send(wanted: ManagedAiStart, isCurrent: () => boolean): Promise<void> {
    // True for the new object from `begin`, false when `command` passes the stored one again. A
    // refused first send leaves nothing open, so the start is dropped; a refused repeat says
    // nothing about the first send unless `isReplayRejected` holds.
    const isFirst = openStart.value !== wanted;
    openStart.value = wanted;
    try {
      const begun = await startManagedAiOperationApi(wanted);
      if (isCurrent()) apply(begun);
    } catch (error) {
      const refused = definiteFailureStatus(error) !== undefined;
      // It never began, and another one may.
      if (isCurrent() && refused && (isFirst || isReplayRejected(error))) {
        openStart.value = undefined;
      }
      throw error;
    }
  }

  async function command(name: Exclude<ManagedAiCommand, 'select'>): Promise<void> {
    const { value: shown } = operation;
    const { value: sent } = openStart;
    const doubtful = shown?.needsReconciliation === true;
    if (busy.value || (doubtful && name !== 'reconcile')) return;
    clearTimeout(timer);
    polls = 0;
    await start(
      async (isCurrent) => {
        // An open start comes first, whatever the command's name: it is sent again with its own
        // operation id. With neither a start nor an operation, the newest one is looked up.
        if (sent) return send(sent, isCurrent);
        if (!shown) return lookFor(isCurrent);
        const next = await sendManagedAiCommandApi(shown.operationId, name);
        if (isCurrent()) apply(next);
      },
      (error) => {
        if (doubtful && !isManagedAiAuthFailure(error)) {
          warning.value = describeManagedAiError(error);
        } else fail(error);
      },
    );
  }

  async function lookFor(isCurrent: () => boolean): Promise<void> {
    await readLatest(isCurrent);
    if (isCurrent() && !operation.value) warning.value = '没有查到原任务，可以开始分析。';
  }

  async function toggleBasis(): Promise<void> {
    const { value: shown } = operation;
    if (!shown || busy.value) return;
    if (basis.value) {
      basis.value = undefined;
      return;
    }
    await run(async (isCurrent) => {
      const excerpts = await answered(getManagedAiBasisApi(shown.operationId), Array.isArray);
      // A failed poll may have cleared the operation while the excerpts were read; they must not
      // appear without it.
      if (isCurrent() && operation.value) basis.value = excerpts;
    }, fail);
  }
}
