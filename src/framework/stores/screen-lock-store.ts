import { defineStore } from 'pinia';
import { computed, shallowRef } from 'vue';

import { readSession } from '@/framework/session/session-storage';
import { randomBytes } from '@/shared/random';

const storageKey = 'corvane-crm.screen-lock';
const rounds = 310_000;

/** The password itself is never kept: only what it derives with a salt of this lock. */
interface ScreenLock {
  digest: string;
  salt: string;
}

interface LockNews {
  lock: ScreenLock;
  opened: boolean;
}

const otherTabs = openChannel();

/** The lock of the tabs that are open. It outlives a reload and ends with the session. */
export const useScreenLockStore = defineStore('core-screen-lock', () => {
  const lock = shallowRef(storedLock());
  const locked = computed(() => lock.value !== null);

  if (otherTabs) {
    otherTabs.onmessage = ({ data }: MessageEvent<LockNews>) => {
      if (!data.opened && !locked.value && readSession()) hold(data.lock);
      else if (data.opened && lock.value?.digest === data.lock.digest) $reset();
    };
  }

  async function lockWith(password: string): Promise<void> {
    const salt = toBase64(randomBytes(16));
    const next = { digest: await derive(password, salt), salt };
    hold(next);
    otherTabs?.postMessage({ lock: next, opened: false });
  }

  function hold(next: ScreenLock) {
    lock.value = next;
    try {
      sessionStorage.setItem(storageKey, JSON.stringify(lock.value));
    } catch {
      // Without storage the lock ends with the page.
    }
  }

  /** Whether the password opened the lock. */
  async function unlock(password: string): Promise<boolean> {
    const held = lock.value;
    if (held && (await derive(password, held.salt)) !== held.digest) return false;
    $reset();
    if (held) otherTabs?.postMessage({ lock: held, opened: true });
    return true;
  }

  function $reset() {
    lock.value = null;
    globalThis.sessionStorage?.removeItem(storageKey);
  }

  return { $reset, locked, lockWith, unlock };
});

function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel(storageKey);
  } catch {
    // Without a channel every tab has a lock of its own.
    return undefined;
  }
}

function storedLock(): null | ScreenLock {
  const text = globalThis.sessionStorage?.getItem(storageKey) ?? null;
  if (text === null) return null;
  try {
    const { digest, salt } = JSON.parse(text) as Partial<ScreenLock>;
    if (digest && salt) return { digest, salt };
  } catch {
    // A damaged lock still locks: only signing in again opens it.
  }
  return { digest: '', salt: '' };
}

async function derive(password: string, salt: string): Promise<string> {
  const key = await crypto.subtle.importKey(
    'raw',
    new TextEncoder().encode(password),
    'PBKDF2',
    false,
    ['deriveBits'],
  );
  const bits = await crypto.subtle.deriveBits(
    { hash: 'SHA-256', iterations: rounds, name: 'PBKDF2', salt: fromBase64(salt) },
    key,
    256,
  );
  return toBase64(new Uint8Array(bits));
}

function toBase64(bytes: Uint8Array): string {
  return btoa(String.fromCharCode(...bytes));
}

function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
}
