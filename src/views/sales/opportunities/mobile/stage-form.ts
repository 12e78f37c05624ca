import type { OpportunityStage } from '@/api/sales/opportunity-records';
import { emptyStageEvidence, STAGE_FILE_SLOT_LABELS } from '@/api/sales/stage-gate-rules';
import type { StageEvidence } from '@/api/sales/stage-gates';
import { opportunityStageLabel } from '@/records/sales';

export interface StageFormModel extends StageEvidence {
  /** Why files are uploaded and downloaded; it does not go out with the change. */
  attachmentReason: string;
  reason: string;
  stage: '' | OpportunityStage;
}

export const stageFormModel = (stage: OpportunityStage | undefined): StageFormModel => ({
  ...emptyStageEvidence(),
  attachmentReason: '',
  reason: '',
  stage: stage ?? '',
});

export const stageFormFields = {
  stage: { label: '下一阶段' },
  demandDetails: { label: '详细需求' },
  demandFileId: { label: STAGE_FILE_SLOT_LABELS.demandFileId },
  solutionFileId: { label: STAGE_FILE_SLOT_LABELS.solutionFileId },
  quotationFileId: { label: STAGE_FILE_SLOT_LABELS.quotationFileId },
  negotiationDetails: { label: '谈判内容' },
  revisedQuotationFileId: { label: STAGE_FILE_SLOT_LABELS.revisedQuotationFileId },
  approvedContractId: { label: '已通过审批的合同' },
  reason: { label: '变更说明' },
};

/** A choice among stages names what happens, not the state after it. */
export function stageChoiceTitle(stage: '' | OpportunityStage): string {
  if (stage === 'WON') return '赢单';
  return stage === 'LOST' ? '失单' : opportunityStageLabel(stage);
}
