/*
 * Checks the evidence for a stage against the gates that are switched on, and puts the likely
 * demand files at the top of a choice. The message is empty when nothing is lacking.
 */
import type { OpportunityStage } from '@/api/sales/opportunity-records';
import { collapsedLength } from '@/api/sales/stage-gate-rules';
import type { StageEvidence, StageGates } from '@/api/sales/stage-gates';

/** What the next stage still lacks. Here a gate counts only when it is known to be on. */
export function stageEvidenceMessage(
  target: '' | OpportunityStage,
  evidence: StageEvidence,
  gates: StageGates | undefined,
): string {
  // Unknown gates give a text too, so that they are not mistaken for gates that are off.
  if (!gates) return '正在读取阶段门禁配置。';
  // Each rule holds the stage, whether the gate asks, whether the evidence is given, and the text
  // if it is not.
  const rules: [OpportunityStage, boolean | undefined, boolean, string][] = [
    [
      'QUALIFICATION',
      gates.requireDemandDetails,
      collapsedLength(evidence.demandDetails) >= 10,
      '需求确认阶段请填写至少10个字符的详细需求。',
    ],
    [
      'QUALIFICATION',
      gates.requireDemandAttachment,
      evidence.demandFileId !== '',
      '需求确认阶段请选择需求确认单或需求规格说明书附件。',
    ],
    [
      'PROPOSAL',
      gates.requireSolutionAttachment,
      evidence.solutionFileId !== '',
      '请关联方案附件。',
    ],
    [
      'PROPOSAL',
      gates.requireQuotationAttachment,
      evidence.quotationFileId !== '',
      '请关联报价单附件。',
    ],
    [
      'NEGOTIATION',
      gates.requireNegotiationDetails,
      collapsedLength(evidence.negotiationDetails) >= 5,
      '请填写谈判内容。',
    ],
    [
      'NEGOTIATION',
      gates.requireRevisedQuotation,
      evidence.revisedQuotationFileId !== '',
      '请关联变更后的报价单。',
    ],
    [
      'WON',
      gates.requireApprovedContract,
      evidence.approvedContractId !== '',
      '请选择当前商机已审批的合同。',
    ],
  ];
  // The first unmet rule wins, so the order above is the order of the messages. With both demand
  // gates on, 9 characters and no file ask for the details; with 10 the file is asked for. LOST
  // has no rule and yields the empty text.
  return rules.find(([stage, asked, given]) => stage === target && asked && !given)?.[3] ?? '';
}

const DEMAND_FILE = /需求|规格|确认单|确认清单|prd|requirement|spec/i;

/** Files that look like a confirmed demand come first. */
export function demandFilesFirst<T extends { filename: string }>(files: readonly T[]): T[] {
  const fits = ({ filename }: T) => DEMAND_FILE.test(filename);
  // Two passes keep the given order within both groups.
  return [...files.filter(fits), ...files.filter((file) => !fits(file))];
}
