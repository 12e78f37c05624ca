import { preferences } from '@/framework/preferences';

const storageKey = 'corvane-crm.home';

/** Keeps where the home address leads a user who may not open the page that stands there. */
export function keepHome(userId: string, path: string): void {
  try {
    if (path === preferences.app.defaultHomePath) localStorage.removeItem(storageKey);
    else localStorage.setItem(storageKey, JSON.stringify({ path, userId }));
  } catch {
    // Without storage the usual page is read ahead in vain.
  }
}

/** Where it led the last time; before a user is read, that of whoever was here last. */
export function usualHome(userId: string | undefined): string {
  const { defaultHomePath } = preferences.app;
  try {
    const kept = JSON.parse(localStorage.getItem(storageKey) ?? '{}') as Record<string, unknown>;
    const isOwn = userId === undefined || userId === kept.userId;
    return isOwn && typeof kept.path === 'string' ? kept.path : defaultHomePath;
  } catch {
    return defaultHomePath;
  }
}
