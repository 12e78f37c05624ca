/*
 * Stacks the detail and stage panels over the opportunity list and reacts when their work is done.
 * The shared panel stack does the opening and closing; the functions here add the stage panel and
 * a message for what was created or advanced.
 */
import type { OpportunityRecord, OpportunityStage } from '@/api/sales/opportunity-records';
import { message } from '@/components/controls';
import { nextPanelKey } from '@/records/mobile/use-panel-stack';
import { opportunityStageLabel } from '@/records/sales';
import { useRecordPanels, type WorkPanel } from '@/records/mobile/list';

import { announceOpportunity, type OpportunityOutcome } from './opportunity-outcome';

type StagePanel = WorkPanel<OpportunityRecord, 'stage'>;

export type OpportunityPanels = ReturnType<typeof useOpportunityPanels>;

/** The panels above the opportunity list, and what becomes of their outcomes. */
export function useOpportunityPanels(options: {
  replaceInList: (record: OpportunityRecord) => void;
}) {
  const panels = useRecordPanels<OpportunityRecord, StagePanel>({
    ...options,
    nameOf: ({ opportunity }) => opportunity.name,
    title: '商机详情',
  });

  return {
    ...panels,
    advanced,
    created,
    // detailKey ties the stage panel to the detail it was opened from, while key is its own.
    openStage: (detailKey: string, record: OpportunityRecord) =>
      panels.push({ detailKey, key: nextPanelKey('stage'), kind: 'stage', record }),
  };

  function created(outcome: OpportunityOutcome) {
    panels.showCreated(outcome.id);
    announceOpportunity(outcome);
  }

  // The stage comes from the caller, as the panel's record was taken when the panel was opened.
  function advanced(panel: StagePanel, stage: OpportunityStage) {
    panels.finish(panel);
    void message.success(`已推进到“${opportunityStageLabel(stage)}”`);
  }
}
