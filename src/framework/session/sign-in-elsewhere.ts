import { readPendingLogin } from './session-storage';

/**
 * What the sign-in platform sent the user back with. It holds no token, and its code is worth
 * nothing to anybody but the page that began the sign-in.
 */
export interface SignInAnswer {
  code?: string;
  error?: string;
  state?: string;
}

const CHANNEL = 'corvane-crm.sign-in';
const PATIENCE = 2000;

type Take = (answer: SignInAnswer) => void;
let waiting: Take | undefined;

/**
 * Has the open page wait for a sign-in that ends in another window, or in the browser that the
 * container opened. Answers the function that stops waiting.
 */
export function awaitSignIn(take: Take): () => void {
  waiting = take;
  const channel = openChannel();
  channel?.addEventListener('message', ({ data }: MessageEvent<SignInAnswer>) => {
    if (takeSignIn(data)) channel.postMessage({ taken: data.state });
  });
  return () => {
    channel?.close();
    if (waiting === take) waiting = undefined;
  };
}

/** Whether the open page waits for this very sign-in; it goes on by itself then. */
export function takeSignIn(answer: SignInAnswer): boolean {
  if (!waiting || !isPending(answer)) return false;
  waiting(answer);
  return true;
}

/** Whether another window waited for what this one was sent back with. */
export async function handOverSignIn(answer: SignInAnswer): Promise<boolean> {
  const channel = answer.state && !isPending(answer) ? openChannel() : undefined;
  if (!channel) return false;
  const taken = new Promise<boolean>((resolve) => {
    setTimeout(() => resolve(false), PATIENCE);
    channel.addEventListener('message', ({ data }: MessageEvent<{ taken?: string }>) => {
      if (data.taken === answer.state) resolve(true);
    });
  });
  channel.postMessage(answer);
  try {
    return await taken;
  } finally {
    channel.close();
  }
}

/** Whether this page began the sign-in and has not ended it yet. */
export function isPending({ state }: SignInAnswer): boolean {
  return Boolean(state) && readPendingLogin()?.state === state;
}

function openChannel(): BroadcastChannel | undefined {
  try {
    return new BroadcastChannel(CHANNEL);
  } catch {
    return undefined;
  }
}
