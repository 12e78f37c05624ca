import { shallowRef, watch } from 'vue';

import {
  resolveInboundSubmissionApi,
  revealInboundSubmissionApi,
} from '@/api/sales/acquisition-records';
import type { InboundResolveAction } from '@/api/sales/acquisition-records';
import { obtainRequestKey } from '@/framework/request-keys';

import type { Acquisition } from './use-acquisition';
import { useDecision } from './use-decision';

/** What staff do with a submission: settle it once, and look at what was sent. */
export function useInboundActions(page: Acquisition<'inbound'>) {
  const { command, work } = page;
  const { action, reason, record } = page.action;
  const decision = useDecision(page);
  /** Gone with the dialog */
  const revealed = shallowRef<Record<string, string>>();

  watch(action, () => {
    decision.start();
    revealed.value = undefined;
  });

  return { decision, resolve, reveal, revealed };

  async function resolve(): Promise<void> {
    const submission = record.value;
    if (!submission || decision.fault.value) return;
    const { action: outcome, target } = decision.chosen;
    const body = {
      action: outcome as InboundResolveAction,
      reason: reason.value,
      ...(outcome === 'LINK_LEAD' && { leadId: target }),
      ...(outcome === 'LINK_CUSTOMER' && { customerId: target }),
      expectedUpdatedAt: submission.updatedAt,
    };
    await command(
      async (isCurrent) => {
        const scope = `crm-acquisition:${work.identity.value}`;
        const requestId = await obtainRequestKey(sessionStorage, scope, submission.id, body);
        if (isCurrent()) await resolveInboundSubmissionApi(submission.id, { ...body, requestId });
      },
      // A colleague may have settled it the same way, but hardly for the same reason.
      (fresh) => fresh.action === outcome && fresh.reason?.trim() === body.reason.trim(),
    );
  }

  /** The service keeps who looked and why; nothing else changes by it. */
  async function reveal(): Promise<void> {
    const submission = record.value;
    if (!submission) return;
    await work.read(async (isCurrent) => {
      const answer = await revealInboundSubmissionApi(submission.id, reason.value);
      if (!isCurrent()) return;
      revealed.value = {
        ...answer.fields,
        consentReference: answer.consentReference ?? '',
        consentVersion: answer.consentVersion ?? '',
      };
    });
  }
}
