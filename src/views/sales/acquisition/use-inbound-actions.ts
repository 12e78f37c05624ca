/*
 * Settles an inbound submission by a write and shows its fields by a read. `decision` holds the
 * outcome and its target, while reason and record come from the page's action. `resolve` joins
 * these into one body for `resolution`, and a change of action resets both the decision and the
 * revealed fields.
 */
import { shallowRef, watch } from 'vue';

import {
  resolveInboundSubmissionApi,
  revealInboundSubmissionApi,
} from '@/api/sales/acquisition-records';
import type { InboundResolveAction, InboundResolveBody } from '@/api/sales/acquisition-records';
import type { Identified } from '@/records/writes/use-open-request';
import { usePageWrite } from '@/records/writes/use-page-write';

import type { Acquisition } from './use-acquisition';
import { useDecision } from './use-decision';

/** What staff do with a submission: settle it once, and look at what was sent. */
export function useInboundActions(page: Acquisition<'inbound'>) {
  const { command, work } = page;
  const { action, reason, record } = page.action;
  const decision = useDecision(page);
  const resolution = usePageWrite({
    send: ({ id, ...body }: Identified<InboundResolveBody & { id: string }>) =>
      resolveInboundSubmissionApi(id, body),
    work,
  });
  /** Gone with the dialog */
  const revealed = shallowRef<Record<string, string>>();

  // Without this, a target or revealed fields from one action would still be there under the next.
  watch(action, () => {
    decision.start();
    revealed.value = undefined;
  });

  return { decision, resolve, reveal, revealed };

  async function resolve(): Promise<void> {
    const submission = record.value;
    if (!submission || decision.fault.value) return;
    const { action: outcome, target } = decision.chosen;
    // Spreading `false` adds nothing: `LINK_LEAD` brings `leadId`, `LINK_CUSTOMER` brings
    // `customerId`, and `CREATE` has neither key.
    const body = {
      action: outcome as InboundResolveAction,
      expectedUpdatedAt: submission.updatedAt,
      id: submission.id,
      reason: reason.value,
      ...(outcome === 'LINK_LEAD' && { leadId: target }),
      ...(outcome === 'LINK_CUSTOMER' && { customerId: target }),
    };
    await command(() => resolution.send(body), resolution.tookEffect);
  }

  /** The service keeps who looked and why; nothing else changes by it. */
  async function reveal(): Promise<void> {
    const submission = record.value;
    if (!submission) return;
    await work.read(async (isCurrent) => {
      const answer = await revealInboundSubmissionApi(submission.id, reason.value);
      if (!isCurrent()) return;
      // The consent entries come after the spread, so they win over fields of the same name; a
      // missing one becomes an empty text.
      revealed.value = {
        ...answer.fields,
        consentReference: answer.consentReference ?? '',
        consentVersion: answer.consentVersion ?? '',
      };
    });
  }
}
