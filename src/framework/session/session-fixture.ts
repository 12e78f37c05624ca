import { createPinia, setActivePinia } from 'pinia';
import { vi } from 'vitest';

import { useAccessStore } from '@/framework/stores';

const SESSION_KEY = 'corvane-crm.palisk-session';

/** A storage in memory, for tests outside a browser. */
export function memoryStorage(): Storage {
  const items = new Map<string, string>();
  return {
    clear: () => items.clear(),
    // Only a missing key gives null; a stored empty string comes back as it is.
    getItem: (key) => items.get(key) ?? null,
    key: (index) => [...items.keys()][index] ?? null,
    get length() {
      return items.size;
    },
    removeItem: (key) => void items.delete(key),
    setItem: (key, value) => void items.set(key, value),
  };
}

/** A page of its own for a session: fresh stores, fresh storage, no other tabs. */
export function openSessionPage() {
  const assign = vi.fn();
  const location = { assign, origin: 'https://crm.example', pathname: '/' };
  vi.stubGlobal('window', { location });
  vi.stubGlobal('sessionStorage', memoryStorage());
  // Without the constructor `listenToPeers` returns early, and `openChannel` catches the failed
  // construction.
  vi.stubGlobal('BroadcastChannel', undefined);
  setActivePinia(createPinia());
  return { assign, location };
}

/** Signs somebody in without asking anybody. */
export function holdSession(accessToken: string, session: Record<string, unknown> = {}): void {
  // The spread comes last, so a test can replace a default, for instance with `expiresAt: 0` for
  // an expired session.
  const record = {
    access_token: accessToken,
    expiresAt: Date.now() + 60_000,
    refresh_token: 'refresh-1',
    ...session,
  };
  sessionStorage.setItem(SESSION_KEY, JSON.stringify(record));
  const access = useAccessStore();
  access.accessToken = accessToken;
  access.refreshToken = record.refresh_token;
}

export function heldSession(): null | Record<string, unknown> {
  return JSON.parse(sessionStorage.getItem(SESSION_KEY) ?? 'null') as null | Record<
    string,
    unknown
  >;
}
