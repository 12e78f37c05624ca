import { computed, onMounted, ref, watch } from 'vue';

import {
  describeManagedAiError,
  isManagedAiAuthFailure,
  offeredManagedAiTitle,
} from '@/api/agent/managed-ai';
import type { ManagedAiPurpose } from '@/api/agent/managed-ai';
import { composeFailureText, salesFailureReason } from '@/api/failures/failure-text';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { keepFocusThrough } from '@/components/desktop/focus-return';

import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { RENEWED_TEXT } from '@/records/writes/keep-typed';
import { usePendingWrite } from '../writes/use-pending-write';
import type { Identified } from '../writes/use-pending-write';
import { useStep } from '../use-step';

/**
 * A panel about what the service does by itself with one record: it shows itself to those who may
 * have it, reads, and has one write at a time, which can be sent again until its outcome is known.
 */
export function useAutomationPanel<C extends object, Answer>(options: {
  /** Forgets what is shown and typed. */
  clear: () => void;
  /** Something was typed. */
  dirty?: () => boolean;
  /** Whether the user may have it, besides the purpose itself. */
  gate: () => boolean;
  onSaved: (answer: Answer, write: Identified<C>, isCurrent: () => boolean) => unknown;
  purpose: ManagedAiPurpose;
  read: (isCurrent: () => boolean) => Promise<unknown>;
  /** After somebody else changed the record: reads it below what was typed, and names what differs. */
  reread?: (isCurrent: () => boolean) => Promise<string | void>;
  resourceId: () => string;
  send: (write: Identified<C>) => Promise<Answer>;
}) {
  const { clear, dirty = () => false, gate, purpose, read, reread, resourceId } = options;
  const info = ref('');
  const loaded = ref(false);
  const { busy, failure, renew, run, start, stop, turns } = useStep({
    describe: describeManagedAiError,
  });
  let denied = false;
  /** The last look at what is new */
  let look: Promise<unknown> | undefined;

  const write = usePendingWrite<C, Answer>({
    describe(error) {
      denied = isManagedAiAuthFailure(error);
      return describeAutomationWrite(error);
    },
    info,
    onRefused: async (error) => {
      const isCurrent = turns.current();
      if (definiteFailureStatus(error) !== 409 || !reread) return;
      const changed = await reread(isCurrent).catch(() => undefined);
      if (typeof changed === 'string' && isCurrent()) info.value = changed + RENEWED_TEXT;
    },
    onSaved: (answer, sent) => options.onSaved(answer, sent, turns.current()),
    send: options.send,
    step: { busy, failure, run },
  });
  const { pending, unconfirmed } = write;

  keepFocusThrough(busy);

  const key = computed(() => (gate() ? resourceId() : ''));
  watch(key, load);
  onMounted(load);
  useUnsavedSection(() => pending.value !== undefined || (loaded.value && dirty()));

  return {
    busy,
    check: () => settled(write.check()),
    failure,
    info,
    loaded,
    /** Nobody has asked for such a look: what the user does waits for it, and is not lost. */
    looked: () => look,
    locked: computed(() => !loaded.value || busy.value || unconfirmed.value),
    shown: computed(() => key.value !== '' && (loaded.value || failure.value !== '')),
    refresh,
    renew: renewed,
    submit: (content: Omit<C, 'requestId'>) => settled(write.submit(content)),
    turns,
    unconfirmed,
  };

  async function load(): Promise<void> {
    stop();
    forget();
    info.value = '';
    if (!key.value) return;
    await start(async (isCurrent) => {
      if (!(await offeredManagedAiTitle(purpose)) || !isCurrent()) return;
      await read(isCurrent);
      if (isCurrent()) loaded.value = true;
    });
  }

  /** By the user. What stands there stays until the answer is there. */
  async function refresh(): Promise<void> {
    if (!loaded.value) return load();
    info.value = '';
    await start(read, (error) => {
      forget();
      failure.value = describeManagedAiError(error);
    });
  }

  /** The record has changed; a write goes first. */
  async function renewed(): Promise<void> {
    if (!loaded.value) return load();
    if (busy.value || unconfirmed.value) return;
    look = renew(read);
    await look;
  }

  /** What the user may no longer have goes from the screen. */
  async function settled(done: Promise<unknown>): Promise<void> {
    denied = false;
    await done;
    if (denied) forget();
  }

  function forget(): void {
    loaded.value = false;
    write.discard();
    clear();
  }
}

/** Content that the service refuses is corrected by its reason. */
function describeAutomationWrite(error: unknown): string {
  const status = definiteFailureStatus(error);
  const text = describeManagedAiError(error);
  if (status === undefined || [401, 403, 409, 429].includes(status)) return text;
  return composeFailureText('', salesFailureReason(error), text);
}
