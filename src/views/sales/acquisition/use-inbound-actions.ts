import { shallowRef, watch } from 'vue';

import {
  resolveInboundSubmissionApi,
  revealInboundSubmissionApi,
} from '@/api/sales/acquisition-records';
import type { InboundResolveAction } from '@/api/sales/acquisition-records';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { obtainRequestKey } from '@/framework/request-keys';

import type { Acquisition } from './use-acquisition';
import { useDecision } from './use-decision';

/** What staff do with a submission: settle it once, and look at what was sent. */
export function useInboundActions(page: Acquisition<'inbound'>) {
  const { action, command, fault, reason, subject, work } = page;
  const decision = useDecision(() => page);
  /** Gone with the dialog */
  const revealed = shallowRef<Record<string, string>>();

  watch(action, () => {
    decision.start();
    revealed.value = undefined;
  });

  return { decision, resolve, reveal, revealed };

  async function resolve(): Promise<void> {
    const submission = subject.value;
    if (!submission || !decision.check()) return;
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

  async function reveal(): Promise<void> {
    const submission = subject.value;
    if (!submission || revealed.value || work.busy.value || work.blocked.value) return;
    fault.value = reason.value.trim() ? '' : '请填写查看目的。';
    if (fault.value) return;
    const isCurrent = work.isCurrent();
    await work.whileSaving(async () => {
      try {
        const answer = await revealInboundSubmissionApi(submission.id, reason.value);
        if (!isCurrent()) return;
        revealed.value = {
          ...answer.fields,
          consentReference: answer.consentReference ?? '',
          consentVersion: answer.consentVersion ?? '',
        };
      } catch (error) {
        if (isCurrent()) fault.value = describeMarketingFailure(error);
      }
    });
  }
}
