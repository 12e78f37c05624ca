/**
 * Remembers the latest query and when it started, to recognise one that is asked again within 2000
 * ms. Just one is kept: after A and then B, A is no repeat.
 */
const REPEAT_WINDOW_MS = 2000;

export interface RepeatGuard {
  record: (signature: string) => void;
  repeat: (signature: string) => boolean;
  forget: () => void;
}

/** Tells whether the same query was started within the window. */
export function createRepeatGuard(): RepeatGuard {
  let last: { at: number; signature: string } | undefined;
  return {
    record(signature) {
      last = { at: Date.now(), signature };
    },
    repeat(signature) {
      if (last?.signature !== signature) return false;
      // Negative when the clock was set back; that counts as no repeat, so a query is not blocked.
      const age = Date.now() - last.at;
      return age >= 0 && age < REPEAT_WINDOW_MS;
    },
    forget() {
      last = undefined;
    },
  };
}

/**
 * Outer spaces in the keyword make no difference, but the order of the filter keys does.
 */
export function listQuerySignature(filters: unknown, keyword: string): string {
  return JSON.stringify([filters ?? null, keyword.trim()]);
}
