/** Whose answer a load must bring. */
export interface RefreshOwner {
  tenantId?: string;
  userId: string;
}

interface ThrottledRefresherOptions<T extends RefreshOwner> {
  apply: (answer: T) => void;
  canRead: () => boolean;
  /** Empty when nobody is signed in. */
  identity: () => string;
  load: (signal: AbortSignal) => Promise<T>;
  now?: () => number;
  owner: () => RefreshOwner;
}

export interface DataScopeRefresher {
  dispose: () => void;
  refreshNow: () => Promise<void>;
  reset: () => void;
  trigger: () => Promise<void>;
}

const REFRESH_WINDOW_MS = 30_000;

/** Reads again when asked, at most once per window, and drops an answer that came for someone else. */
export function createThrottledRefresher<T extends RefreshOwner>(
  options: ThrottledRefresherOptions<T>,
): DataScopeRefresher {
  const { apply, load, now = Date.now, owner } = options;
  // The window opens at creation, so the first trigger reads only after 30 s.
  let lastStart = now();
  // Raised by each run and each forget; a run whose own number is behind has been overtaken.
  let generation = 0;
  let abort: AbortController | undefined;
  let running: Promise<void> | undefined;
  let disposed = false;

  function identity(): string {
    try {
      return options.identity();
    } catch {
      return '';
    }
  }

  function isAllowed(): boolean {
    try {
      // An identity that is empty or throws means that nobody is signed in, and nothing is read.
      return !disposed && identity() !== '' && options.canRead();
    } catch {
      return false;
    }
  }

  async function run(): Promise<void> {
    generation += 1;
    const own = generation;
    const startedFor = identity();
    const controller = new AbortController();
    abort = controller;
    // Counted from the start of a read, whether it succeeds or fails, and also for reads through
    // refreshNow.
    lastStart = now();
    try {
      const answer = await load(controller.signal);
      // Checked after the wait, since a reset, a disposal or another sign-in may have come
      // meanwhile, and a load may answer despite the abort.
      const isCurrent =
        own === generation && !controller.signal.aborted && identity() === startedFor;
      if (isCurrent && belongsTo(answer, owner())) apply(answer);
    } catch {
      // The known scopes stay in force; the next trigger tries again.
    } finally {
      // An overtaken run must not clear the state of the newer one.
      if (own === generation) {
        abort = undefined;
        running = undefined;
      }
    }
  }

  function start(): Promise<void> {
    running = run();
    return running;
  }

  function forget() {
    generation += 1;
    abort?.abort();
    abort = undefined;
    running = undefined;
  }

  return {
    dispose: () => {
      disposed = true;
      forget();
    },
    refreshNow: async () => {
      if (isAllowed()) await (running ?? start());
    },
    reset: () => {
      forget();
      lastStart = now();
    },
    trigger: async () => {
      if (!isAllowed()) return;
      // Joining comes before the window check, so a caller waits for the running read even within
      // the 30 s.
      if (running) await running;
      // The device's clock may have been set back since.
      else if (Math.abs(now() - lastStart) >= REFRESH_WINDOW_MS) await start();
    },
  };
}

function belongsTo(answer: RefreshOwner, owner: RefreshOwner): boolean {
  if (!owner.userId || answer.userId !== owner.userId) return false;
  // Tenants are compared only when both sides name one; the user must match in any case.
  return !answer.tenantId || !owner.tenantId || answer.tenantId === owner.tenantId;
}
