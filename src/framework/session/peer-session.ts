import { readSession } from './session-storage';

const CHANNEL = 'corvane-crm.peer-session';

let listening = false;
let signedOutElsewhere = false;

/** Hears other tabs of the application: one may sign out, or ask for the session of this one. */
export function listenToPeers(onSignedOut: () => void): void {
  if (listening || typeof BroadcastChannel === 'undefined') return;
  try {
    const channel = new BroadcastChannel(CHANNEL);
    listening = true;
    channel.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (typeof data !== 'object' || data === null || !('type' in data)) return;
      if (data.type === 'signed-out') {
        signedOutElsewhere = true;
        onSignedOut();
      } else if (data.type === 'session-request' && 'requestId' in data) {
        offerSession(channel, data.requestId);
      }
    });
  } catch {
    // Without a channel every tab stands alone.
  }
}

export function announceSignOut(): void {
  try {
    const channel = new BroadcastChannel(CHANNEL);
    channel.postMessage({ type: 'signed-out' });
    channel.close();
  } catch {
    // The other tabs find out with their next request.
  }
}

export function forgetPeerSignOut(): void {
  signedOutElsewhere = false;
}

export function consumePeerSignedOut(): boolean {
  const result = signedOutElsewhere;
  signedOutElsewhere = false;
  return result;
}

function offerSession(channel: BroadcastChannel, requestId: unknown): void {
  if (typeof requestId !== 'string' || requestId === '') return;
  const session = readSession();
  if (!session?.access_token || !session.refresh_token) return;
  if (typeof session.expiresAt !== 'number' || session.expiresAt <= Date.now()) return;
  try {
    channel.postMessage({
      requestId,
      tokens: {
        accessToken: session.access_token,
        expiresAt: session.expiresAt,
        refreshToken: session.refresh_token,
        scope: session.scope ?? '',
        tenantId: session.tenantId,
        tokenType: 'Bearer',
        v: 1,
      },
      type: 'session-offer',
    });
  } catch {
    // The asking tab signs in by itself.
  }
}
