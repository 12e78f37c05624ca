const UPDATE_SNOOZE_KEY = 'corvane-crm-native:update-snooze';

const SNOOZE_MS = 86_400_000;

/** Whether "later" was chosen for this version within the last 24 hours. */
export function isUpdateSnoozed(storage: Storage, versionCode: number, now: number): boolean {
  try {
    const snooze = JSON.parse(storage.getItem(UPDATE_SNOOZE_KEY) ?? 'null') as null | {
      at?: unknown;
      versionCode?: unknown;
    };
    if (snooze?.versionCode !== versionCode || typeof snooze.at !== 'number') return false;
    const age = now - snooze.at;
    return age >= 0 && age < SNOOZE_MS;
  } catch {
    return false;
  }
}

export function snoozeUpdate(storage: Storage, versionCode: number, now: number): void {
  try {
    storage.setItem(UPDATE_SNOOZE_KEY, JSON.stringify({ at: now, versionCode }));
  } catch {
    // Without storage the update is offered again at the next check.
  }
}
