/*
 * Reads the points of one contact together with the access audits of its customer, and publishes
 * both with a phase and an alert. Each read aborts the one before it. A failed read and an outside
 * withdrawal end in the same state: no points, the reason as alert, and the phase 'error' until
 * the next read.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import type { ContactRecord } from '@/api/sales/contact-records';
import type { ContactRights } from '@/api/sales/contact-rules';
import {
  listContactAccessAuditsApi,
  listContactPointsApi,
  type ContactAccessAudit,
  type ContactPoint,
} from '@/api/sales/contacts';
import { newestFirst } from '@/shared/newest-first';

export interface ContactPointsAlert {
  /** `verify` after a reveal whose answer was lost */
  action: 'reload' | 'verify';
  detail?: string;
  message: string;
  traceId?: string;
}

export type ContactPoints = ReturnType<typeof useContactPoints>;

/** The masked contact points of the shown contact and who saw any of the customer's in plain. */
export function useContactPoints() {
  const points = shallowRef<readonly ContactPoint[]>([]);
  const audits = shallowRef<readonly ContactAccessAudit[]>([]);
  const alert = shallowRef<ContactPointsAlert>();
  const phase = ref<'error' | 'loading' | 'ready'>('loading');
  let reading: AbortController | undefined;
  onScopeDispose(() => reading?.abort());

  return { alert, audits, phase, points, read, withdraw };

  async function read({ contact }: ContactRecord, rights: ContactRights): Promise<void> {
    reading?.abort();
    reading = new AbortController();
    const { signal } = reading;
    const config = { signal };
    phase.value = 'loading';
    try {
      // A list without its right is not requested and counts as empty. The two stand or fall
      // together: if one request fails, neither list is shown.
      const [found, seen] = await Promise.all([
        rights.points ? listContactPointsApi(contact.id, config) : [],
        rights.audits ? listContactAccessAuditsApi(contact.customerId, config) : [],
      ]);
      // An aborted read must not write here, as its successor or a withdrawal already owns the
      // state.
      if (signal.aborted) return;
      points.value = Array.isArray(found) ? found : [];
      audits.value = newestFirst(Array.isArray(seen) ? seen : [], ({ accessedAt }) => accessedAt);
      phase.value = 'ready';
    } catch (error) {
      if (signal.aborted) return;
      const { message, traceId } = describeMobileReadFailure(error);
      audits.value = [];
      withdraw({ action: 'reload', message, traceId });
    }
  }

  /** Takes the points away until they are read again. */
  function withdraw(reason: ContactPointsAlert): void {
    // Without this, a read still under way could put the points back after they were taken away.
    reading?.abort();
    points.value = [];
    alert.value = reason;
    phase.value = 'error';
  }
}
