import type { RequestKeeper } from '@/records/writes/request-keeper';

const KEY = 'crm.channel.governance.pending.v1';

/** By user and conversation; it holds them also where the browser stores nothing. */
const known = new Map<string, string>();

/** The id of a change whose outcome is open, also from before a reload; empty when there is none. */
function readPendingGovernanceRequest(place: string): string {
  try {
    const stored = JSON.parse(sessionStorage.getItem(KEY) ?? '{}') as Record<string, unknown>;
    for (const [key, id] of Object.entries(stored)) {
      if (typeof id === 'string' && /^[\da-f-]{36}$/i.test(id)) known.set(key, id);
    }
  } catch {
    // What is at hand counts.
  }
  return known.get(place) ?? '';
}

function writePendingGovernanceRequest(place: string, requestId: string): void {
  if (requestId) known.set(place, requestId);
  else known.delete(place);
  try {
    sessionStorage.setItem(KEY, JSON.stringify(Object.fromEntries(known)));
  } catch {
    // The page remembers it until it is loaded anew.
  }
}

/** Only the id is kept: such a change is looked up or cancelled, never sent again. */
export function keepGovernanceRequest<W extends { requestId: string }>(
  place: string,
): RequestKeeper<W> {
  return {
    forget: (requestId) => {
      if (readPendingGovernanceRequest(place) === requestId)
        writePendingGovernanceRequest(place, '');
    },
    read: () => {
      const requestId = readPendingGovernanceRequest(place);
      return requestId ? ({ requestId } as W) : undefined;
    },
    write: ({ requestId }) => writePendingGovernanceRequest(place, requestId),
  };
}
