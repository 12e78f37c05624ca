import { onScopeDispose, ref, shallowReadonly, shallowRef, watch, type Ref } from 'vue';

import { message } from '@/components/controls';
import { useShellSlot } from '@/shell/shell-slot';

export const PLAINTEXT_REVEAL_SECONDS = 30;
const PLAINTEXT_HIDDEN_TEXT = '已隐藏明文';
export const PLAINTEXT_BACKGROUND_NOTICE =
  '应用切到后台时已隐藏明文。需要时请重新填写原因查看，会产生新的访问记录。';

/** From this many seconds on, the end is announced. */
const LAST_SECONDS = 10;

/** A page may pass reasons of its own. */
export type PlaintextHideReason =
  'background' | 'expired' | 'leave' | 'manual' | 'replaced' | (string & {});

export interface PlaintextReveal<T> {
  /** For the page's polite live region */
  announcement: Readonly<Ref<string>>;
  /** Why a value went or never came: the application was in the background. */
  backgroundNotice: Readonly<Ref<string>>;
  /** The only place that holds the plaintext. */
  current: Readonly<Ref<null | T>>;
  /** Seconds left */
  remaining: Readonly<Ref<number>>;
  /** Call right before the request and keep the number with it. */
  begin: () => number;
  clearNotice: () => void;
  hide: (reason?: PlaintextHideReason) => boolean;
  /** True when the value is now shown; false when it came too late. */
  show: (value: T, announcement: string, generation: number) => boolean;
}

/** One plaintext at a time, for 30 seconds, and never once the user looked away. */
export function usePlaintextReveal<T>(
  options: { onHidden?: (reason: PlaintextHideReason, value: T) => void } = {},
): PlaintextReveal<T> {
  const { active } = useShellSlot();
  const current = shallowRef<null | T>(null);
  const remaining = ref(0);
  const announcement = ref('');
  const backgroundNotice = ref('');

  let deadline = 0;
  let timer: ReturnType<typeof setInterval> | undefined;
  let lastSecondsTold = false;
  let gone = false;
  /** Every `begin` and every hide makes the reveals before it stale. */
  let generation = 0;
  let lastBackground = 0;

  function show(value: T, text: string, asked: number): boolean {
    if (gone) return false;
    const visible = document.visibilityState === 'visible';
    if (asked !== generation || !visible || !active.value) {
      if (!visible || lastBackground > asked) tellBackground();
      return false;
    }
    clearInterval(timer);
    backgroundNotice.value = '';
    lastSecondsTold = false;
    current.value = value;
    remaining.value = PLAINTEXT_REVEAL_SECONDS;
    deadline = Date.now() + PLAINTEXT_REVEAL_SECONDS * 1000;
    announcement.value = text;
    timer = setInterval(tick, 1000);
    return true;
  }

  function tick() {
    // Timers of a busy or sleeping device come late; the clock does not.
    const byClock = Math.ceil((deadline - Date.now()) / 1000);
    remaining.value = Math.max(0, Math.min(remaining.value - 1, byClock));
    if (remaining.value === 0) {
      hide('expired');
    } else if (remaining.value <= LAST_SECONDS && !lastSecondsTold) {
      lastSecondsTold = true;
      announcement.value = `明文将在 ${remaining.value} 秒后隐藏`;
    }
  }

  function hide(reason: PlaintextHideReason = 'leave'): boolean {
    generation += 1;
    if (reason === 'background') lastBackground = generation;
    clearInterval(timer);
    remaining.value = 0;
    const value = current.value;
    if (value === null) return false;
    current.value = null;
    if (reason === 'background') tellBackground();
    else if (reason !== 'leave') announcement.value = PLAINTEXT_HIDDEN_TEXT;
    if (reason === 'manual' || reason === 'expired') message.info(PLAINTEXT_HIDDEN_TEXT);
    options.onHidden?.(reason, value);
    return true;
  }

  function tellBackground() {
    backgroundNotice.value = PLAINTEXT_BACKGROUND_NOTICE;
    announcement.value = PLAINTEXT_HIDDEN_TEXT;
  }

  function hideInBackground() {
    if (document.visibilityState !== 'visible') hide('background');
  }

  function hideOnUnload() {
    hide('background');
  }

  document.addEventListener('visibilitychange', hideInBackground);
  window.addEventListener('pagehide', hideOnUnload);
  watch(active, (now) => !now && hide('leave'), { flush: 'sync' });
  onScopeDispose(() => {
    gone = true;
    hide('leave');
    document.removeEventListener('visibilitychange', hideInBackground);
    window.removeEventListener('pagehide', hideOnUnload);
  });

  return {
    announcement: shallowReadonly(announcement),
    backgroundNotice: shallowReadonly(backgroundNotice),
    current: shallowReadonly(current),
    remaining: shallowReadonly(remaining),
    begin: () => (generation += 1),
    clearNotice() {
      backgroundNotice.value = '';
    },
    hide,
    show,
  };
}
