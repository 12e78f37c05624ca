import { message } from 'ant-design-vue';

import type { OpportunityRecord, OpportunityStage } from '@/api/sales/opportunity-records';
import type { FollowUpFormResult } from '@/records/follow-up';
import { announceFollowUp } from '@/records/follow-up/announce-follow-up';
import { nextPanelKey, opportunityStageLabel } from '@/records/sales';
import { useRecordPanels } from '@/records/sales/list-page';

import { announceOpportunity, type OpportunityOutcome } from './opportunity-outcome';

interface PanelOf<Kind extends string> {
  key: string;
  kind: Kind;
}

export interface OpportunityDetailPanel extends PanelOf<'detail'> {
  /** What to do once the opportunity is there: stage, follow, edit or history */
  autoAction: string;
  highlightFollowUp: string;
  id: string;
  title: string;
  version: number;
}

export interface OpportunityCreatePanel extends PanelOf<'create'> {
  customerId: string;
  fromFollowUpId: string;
}

export interface OpportunityWorkPanel extends PanelOf<'edit' | 'follow' | 'stage'> {
  detailKey: string;
  record: OpportunityRecord;
}

type OpportunityPanel = OpportunityCreatePanel | OpportunityDetailPanel | OpportunityWorkPanel;

export type OpportunityPanels = ReturnType<typeof useOpportunityPanels>;

/** The panels above the opportunity list, and what becomes of their outcomes. */
export function useOpportunityPanels() {
  const panels = useRecordPanels<OpportunityPanel>();

  return {
    ...panels,
    advanced,
    created,
    followed,
    openCreate: (customerId: string, fromFollowUpId = '') =>
      panels.push({
        customerId,
        fromFollowUpId,
        key: nextPanelKey('opportunity-create'),
        kind: 'create',
      }),
    openDetail: (id: string, title?: string, autoAction?: string) =>
      panels.push(detailPanel(id, title, autoAction)),
    openWork: (kind: OpportunityWorkPanel['kind'], detailKey: string, record: OpportunityRecord) =>
      panels.push({ detailKey, key: nextPanelKey(`opportunity-${kind}`), kind, record }),
    saved,
  };

  function created(outcome: OpportunityOutcome) {
    panels.replaceTop(detailPanel(outcome.id));
    announceOpportunity(outcome);
  }

  function saved(panel: OpportunityWorkPanel) {
    panels.finish(panel);
    void message.success('已保存');
  }

  function advanced(panel: OpportunityWorkPanel, stage: OpportunityStage) {
    panels.finish(panel);
    void message.success(`已推进到“${opportunityStageLabel(stage)}”`);
  }

  function followed(panel: OpportunityWorkPanel, result: FollowUpFormResult) {
    panels.finish(panel, { highlightFollowUp: result.followUp.id });
    announceFollowUp(result);
  }
}

function detailPanel(id: string, title = '商机详情', autoAction = ''): OpportunityDetailPanel {
  return {
    autoAction,
    highlightFollowUp: '',
    id,
    key: nextPanelKey('opportunity-detail'),
    kind: 'detail',
    title,
    version: 0,
  };
}
