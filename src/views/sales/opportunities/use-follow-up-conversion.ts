import { ref, shallowRef } from 'vue';

import {
  convertFollowUpToOpportunityApi,
  getOpportunityFromFollowUpApi,
} from '@/api/sales/opportunity-records';
import type { FollowUpOpportunityCheck, OpportunityFields } from '@/api/sales/opportunity-records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { KnownReason } from '@/records/desktop/use-page-work';
import { named } from '@/shared/named';

export const alreadyLinkedText = (name: string) => `这条跟进已关联商机“${named(name)}”。`;

/** The follow-up that the new opportunity is raised from. */
export function useFollowUpConversion() {
  const source = shallowRef<FollowUpOpportunityCheck & { followUpId: string }>();
  /** An open opportunity to link it to, in place of a new one */
  const linkTo = ref('');
  /** The user saw a real demand in it. */
  const confirmed = ref(false);

  return { begin, clear, confirmed, convert, findLinked, linkTo, source };

  function begin(followUpId: string, check: FollowUpOpportunityCheck) {
    source.value = { ...check, followUpId };
  }

  function clear() {
    source.value = undefined;
    linkTo.value = '';
    confirmed.value = false;
  }

  /** The opportunity that the follow-up has become by now. */
  async function findLinked(customerId: string) {
    const { followUpId } = source.value ?? {};
    if (!followUpId) return undefined;
    return (await getOpportunityFromFollowUpApi(followUpId, customerId)).existing;
  }

  /** The id of the opportunity that came of it. */
  async function convert(customerId: string, fields: OpportunityFields): Promise<string> {
    const followUpId = source.value?.followUpId ?? '';
    const decision = { confirmed: confirmed.value, customerId };
    try {
      const { id } = await convertFollowUpToOpportunityApi(followUpId, {
        ...decision,
        ...(linkTo.value ? { existingOpportunityId: linkTo.value } : fields),
      });
      if (!id) throw new Error('No opportunity was answered');
      return id;
    } catch (error) {
      const existing = await findLinked(customerId).catch(() => undefined);
      if (!existing) throw error;
      // Refused: a colleague was faster, and what was typed is not saved.
      if (definiteFailureStatus(error) !== undefined) {
        throw new KnownReason(alreadyLinkedText(existing.name));
      }
      return existing.id;
    }
  }
}
