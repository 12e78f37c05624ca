import { useIdentityKey } from '@/framework/auth/identity-key';

import { KnownReason } from '../desktop/use-page-work';

interface Known {
  requestId: string;
}

/** Where a request with an open outcome waits for its panel to come back. */
export interface RequestKeeper<W extends Known> {
  /** Nothing happens when another one is kept by now. */
  forget: (requestId: string) => void;
  read: () => undefined | W;
  write: (write: W) => void;
}

const pageMemory = new Map<string, Known>();

/** For as long as the page is not loaded anew, for this user alone. Holds secrets and files, too. */
export function keepInPage<W extends Known>(key: string): RequestKeeper<W> {
  const place = placeOf(key);
  return {
    forget: (requestId) => {
      if (pageMemory.get(place)?.requestId === requestId) pageMemory.delete(place);
    },
    read: () => pageMemory.get(place) as undefined | W,
    write: (write) => void pageMemory.set(place, write),
  };
}

/** Outlives a reload of the tab: only for what may be stored in the clear. */
export function keepInTab<W extends Known>(key: string): RequestKeeper<W> {
  const place = placeOf(key);
  const read = (): undefined | W => {
    try {
      const stored = JSON.parse(sessionStorage.getItem(place) ?? 'null') as null | W;
      return /^[\da-f-]{36}$/i.test(String(stored?.requestId)) ? (stored as W) : undefined;
    } catch {
      return undefined;
    }
  };
  return {
    forget: (requestId) => {
      if (read()?.requestId === requestId) sessionStorage.removeItem(place);
    },
    read,
    write(write) {
      try {
        sessionStorage.setItem(place, JSON.stringify(write));
      } catch {
        throw new KnownReason('无法保存请求核对信息，本次未发送。');
      }
    },
  };
}

function placeOf(key: string): string {
  return `corvane-crm.open-request.${key}:${useIdentityKey().value}`;
}
