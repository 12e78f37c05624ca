/*
 * Shows what one source lead of a customer asked for and how it was followed up. Selecting a lead
 * clears the old details, reads the lead and then, if granted, its follow-ups. A change of context
 * or of either grant stops the reading and empties the view.
 */
import { ref, shallowRef, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import type { CustomerSourceLead } from '@/api/sales/customer-records';
import { listFollowUpsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpRecord } from '@/api/sales/follow-up-operations';
import { getLeadRecordApi } from '@/api/sales/leads';
import { useStep } from '@/records/use-step';

/** What the leads of a customer wanted, and how they were followed up. */
export function useCustomerOrigin(options: {
  /** A change of any of these makes the shown history another one's: customer, leads. */
  context: () => readonly unknown[];
  followUpsGranted: () => boolean;
  leadsGranted: () => boolean;
  sources: () => readonly CustomerSourceLead[];
}) {
  const selectedId = ref('');
  const requirement = ref('');
  const followUps = shallowRef<readonly FollowUpRecord[]>([]);
  const { busy, failure, start, stop } = useStep({
    describe: () => '原线索已变化或不在当前可读范围，请刷新客户资料。',
  });

  // The step is stopped before the view is emptied, so a reading under way cannot fill it again
  // for the former customer.
  watch([options.context, options.followUpsGranted, options.leadsGranted], () => {
    stop();
    show('');
  });

  return { failure, followUps, loading: busy, requirement, select, selectedId };

  async function select(leadId: string): Promise<void> {
    // Only a lead among the customer's own sources is read; another id leaves the view unchanged.
    const known = options.sources().some((source) => source.leadId === leadId);
    if (!options.leadsGranted() || !known) return;
    show(leadId);
    await start(async (isCurrent) => {
      const { control, lead } = await getLeadRecordApi(leadId);
      if (!isCurrent()) return;
      if (lead.id !== leadId) throw new Error('Another lead was answered');
      requirement.value = control.intention || '原线索未填写需求';
      if (options.followUpsGranted()) await readFollowUps(leadId, isCurrent);
    });
  }

  async function readFollowUps(subjectId: string, isCurrent: () => boolean) {
    // The failure is caught here and not passed to the step, so the requirement already read stays
    // in view beside the message.
    try {
      const answer = await listFollowUpsApi({ subjectId, subjectType: 'LEAD' });
      if (isCurrent()) followUps.value = answer;
    } catch (error) {
      if (isCurrent())
        failure.value = failingWith('原跟进暂未读到，请核对线索访问范围后重试。')(error);
    }
  }

  // An empty id means that no lead is selected. The details go in the same step, so they never
  // stand under another lead's id.
  function show(leadId: string) {
    selectedId.value = leadId;
    requirement.value = '';
    followUps.value = [];
  }
}
