/*
 * Creates the dialogs that open over the campaigns area and opens the one that campaignStep asks
 * for. That ref serves as a request used once: the watcher takes its value, clears it and passes
 * the plan, asset or lead on to the matching dialog.
 */
import { watch } from 'vue';

import type { Workbench } from '../workbench/use-workbench';
import { usePlanAds } from './ads/use-plan-ads';
import { useRetrospective } from './funnel/use-retrospective';
import { useLeadCapture } from './leads/use-lead-capture';
import { useLeadFollowup } from './leads/use-lead-followup';
import { usePlanForm } from './plans/use-plan-form';
import { usePlanReceipt } from './plans/use-plan-receipt';

/** Whatever opens over plans, leads and funnel, as the page asks for it */
export function useCampaignSteps(workbench: Workbench) {
  const { campaignStep } = workbench;
  const ads = usePlanAds(workbench);
  const capture = useLeadCapture(workbench);
  const followup = useLeadFollowup(workbench);
  const plan = usePlanForm(workbench);
  const receipt = usePlanReceipt(workbench);
  const retrospective = useRetrospective(workbench);

  // Runs at once as well, so a step asked for before this was set up is still opened. The dialogs
  // above therefore have to be created first.
  watch(
    campaignStep,
    (asked) => {
      // Clearing the ref sets the watcher off once more with undefined, which stops here.
      if (!asked) return;
      // An emptied ref lets the same step be asked for again later and keeps a handled request
      // from opening twice.
      campaignStep.value = undefined;
      if (asked.step === 'plan') plan.openPlanDialog(asked.asset);
      else if (asked.step === 'receipt') receipt.openReceipt(asked.plan);
      else if (asked.step === 'ads') ads.openAds(asked.plan);
      else if (asked.step === 'capture') capture.openCapture();
      else if (asked.step === 'followup') followup.openFollowup(asked.lead);
      else retrospective.openRetrospective();
    },
    { immediate: true },
  );

  return { ads, capture, followup, plan, receipt, retrospective };
}
