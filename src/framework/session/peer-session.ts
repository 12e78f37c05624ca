import { noteSignOut, readSession } from './session-storage';
import type { SessionRecord } from './session-storage';

const CHANNEL = 'corvane-crm.peer-session';

let listening = false;
let signedOutElsewhere = false;

/** Hears other tabs: one may sign out, renew the session they share, or ask for that of this one. */
export function listenToPeers(
  onSignedOut: () => void,
  onRenewed: (session: SessionRecord) => void,
): void {
  if (listening || typeof BroadcastChannel === 'undefined') return;
  try {
    const channel = new BroadcastChannel(CHANNEL);
    listening = true;
    channel.addEventListener('message', ({ data }: MessageEvent<unknown>) => {
      if (typeof data !== 'object' || data === null || !('type' in data)) return;
      if (data.type === 'signed-out') {
        signedOutElsewhere = true;
        onSignedOut();
      } else if (data.type === 'session-renewed' && 'replaced' in data && 'session' in data) {
        if (data.replaced === readSession()?.refresh_token)
          onRenewed(data.session as SessionRecord);
      } else if (data.type === 'session-request' && 'requestId' in data) {
        offerSession(channel, data.requestId);
      }
    });
  } catch {
    // Without a channel every tab stands alone.
  }
}

export function announceSignOut(): void {
  noteSignOut();
  announce({ type: 'signed-out' });
}

/** A duplicated tab still has the refresh token that was replaced, which is worth nothing now. */
export function announceRenewal(replaced: string): void {
  announce({ replaced, session: readSession(), type: 'session-renewed' });
}

function announce(message: object): void {
  try {
    const channel = new BroadcastChannel(CHANNEL);
    channel.postMessage(message);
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
