/*
 * Keeps the state of a small dialog next to the record it obtains. ask opens the dialog empty,
 * reveal sends the typed purpose for the sign-up on show, and a matching answer lands in revealed
 * while the dialog closes. close resets only the dialog, whereas clear also drops the revealed
 * record.
 */
import { ref, shallowRef } from 'vue';

import { revealSubmissionRecordApi } from '@/api/sales/marketing';
import type { CampaignSubmission, RevealedCampaignSubmission } from '@/api/sales/marketing';
import { describeMarketingFailure, validateMarketingReason } from '@/api/sales/marketing-rules';
import { getSessionTenant } from '@/framework/session/palisk-session';
import type { PageWork } from '@/records/desktop/use-page-work';

/** Shows a sign-up in plain for a purpose that the service keeps, until its record is closed. */
export function useSignUpReveal(options: {
  submission: () => CampaignSubmission | undefined;
  work: PageWork;
}) {
  const { submission, work } = options;
  const open = ref(false);
  const purpose = ref('');
  const fault = ref('');
  const revealed = shallowRef<RevealedCampaignSubmission>();

  return { ask, clear, close, fault, open, purpose, reveal, revealed };

  function ask() {
    close();
    open.value = true;
  }

  function close() {
    open.value = false;
    purpose.value = '';
    fault.value = '';
  }

  function clear() {
    close();
    revealed.value = undefined;
  }

  async function reveal(): Promise<void> {
    // Taken once before the request, so that the answer is compared with the sign-up that was
    // asked for.
    const shown = submission();
    if (!shown || work.busy.value || validateMarketingReason(purpose.value)) return;
    const isCurrent = work.isCurrent();
    fault.value = '';
    await work.whileSaving(async () => {
      try {
        const answer = await revealSubmissionRecordApi(shown.id, purpose.value.trim());
        // An answer that comes after the page has moved on changes nothing; the catch below does
        // the same for a late failure.
        if (!isCurrent()) return;
        // Thrown into the catch below, which empties revealed and leaves the dialog open with a
        // fault.
        if (!isOf(answer, shown)) throw new Error('Another sign-up was answered');
        revealed.value = answer;
        close();
        work.tell('本次显式查看已记录目的与审计；关闭详情后清除显示。');
      } catch (error) {
        if (!isCurrent()) return;
        revealed.value = undefined;
        fault.value = describeMarketingFailure(error);
      }
    });
  }
}

function isOf(answer: RevealedCampaignSubmission, { campaignId, id }: CampaignSubmission): boolean {
  return (
    answer.id === id && answer.campaignId === campaignId && answer.tenantId === getSessionTenant()
  );
}
