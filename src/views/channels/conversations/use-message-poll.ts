import { onActivated, onDeactivated, onMounted, onScopeDispose } from 'vue';

const TICK = 8000;
const LONGEST_PAUSE = 60_000;

/**
 * Reads the open conversation again while it is in front of the user, less and less often while
 * that fails. Reading marks its messages as read, so nothing runs out of sight.
 */
export function useMessagePoll(options: {
  ready: () => boolean;
  /** Whether it worked; nothing when another conversation is open by then. */
  refresh: () => Promise<boolean | undefined>;
}) {
  let timer: ReturnType<typeof setInterval> | undefined;
  let failures = 0;
  /** By a clock that nobody sets */
  let notBefore = 0;
  let running = false;
  onMounted(start);
  onActivated(start);
  onDeactivated(stop);
  onScopeDispose(stop);

  return {
    /** Another conversation is opened: its messages do not wait for the last one's failures. */
    restart: () => {
      failures = 0;
      notBefore = 0;
    },
  };

  function start() {
    timer ??= setInterval(() => void tick(), TICK);
  }

  function stop() {
    clearInterval(timer);
    timer = undefined;
  }

  async function tick(): Promise<void> {
    const waits =
      running || performance.now() < notBefore || document.visibilityState !== 'visible';
    if (waits || !options.ready()) return;
    running = true;
    const renewed = await options.refresh();
    running = false;
    if (renewed === undefined) return;
    failures = renewed ? 0 : failures + 1;
    notBefore = performance.now() + Math.min(LONGEST_PAUSE, TICK * 2 ** failures);
  }
}
