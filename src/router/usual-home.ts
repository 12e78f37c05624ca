import { preferences } from '@/framework/preferences';

const storageKey = 'corvane-crm.home';

/** Keeps where the home address leads a user: not everybody may open the page that stands there. */
export function keepHome(userId: string, path: string): void {
  try {
    localStorage.setItem(storageKey, JSON.stringify({ path, userId }));
  } catch {
    // Without storage it is found out at each start.
  }
}

/**
 * Where it led the last time; nothing for a user who is new in this browser. Before a user is read,
 * it is that of whoever was here last.
 */
export function usualHome(userId: string | undefined): string | undefined {
  let kept: Partial<Record<'path' | 'userId', string>> = {};
  try {
    kept = JSON.parse(localStorage.getItem(storageKey) ?? '{}') as typeof kept;
  } catch {
    // As if nobody had been here.
  }
  if (userId === undefined) return kept.path ?? preferences.app.defaultHomePath;
  return kept.userId === userId ? kept.path : undefined;
}
