/*
 * Decides what evidence an opportunity needs to enter a stage, and tells the user what is lacking.
 * stageRequirements turns the target stage and the tenant's gates into a set of demands; the slots
 * to show, the summary text and the validation are all derived from it, so a changed rule belongs
 * there to keep them in step. The functions hold no state.
 */
import type { OpportunityStage } from './opportunity-records';
import type { StageEvidence, StageFileSlot, StageGates } from './stage-gates';

export const STAGE_FILE_SLOT_LABELS: Readonly<Record<StageFileSlot, string>> = Object.freeze({
  demandFileId: '需求确认单',
  solutionFileId: '方案附件',
  quotationFileId: '报价单附件',
  revisedQuotationFileId: '变更后的报价单',
});

/**
 * Makes a new object on each call, so filling in one form does not alter another. Every field is a
 * text, as validateStageEvidence reads the length of the details without a check.
 */
export const emptyStageEvidence = (): StageEvidence => ({
  approvedContractId: '',
  demandDetails: '',
  demandFileId: '',
  negotiationDetails: '',
  quotationFileId: '',
  revisedQuotationFileId: '',
  solutionFileId: '',
});

/** What a stage asks for. */
export interface StageRequirements {
  approvedContract: boolean;
  demand: boolean;
  negotiation: boolean;
  /**
   * Not a part of StageEvidence, so validateStageEvidence reports nothing about it.
   */
  reason: boolean;
  slots: StageFileSlot[];
}

type Target = '' | OpportunityStage;
type Settings = null | Partial<StageGates> | undefined;

const LONGEST_DETAILS = 4000;

/** A gate that is not known to be off is asked for. */
export function stageRequirements(target: Target, settings: Settings): StageRequirements {
  // Compares with false rather than testing for truth, so unloaded settings or a gate that older
  // settings do not name still count as asked for.
  const asked = (gate: keyof StageGates) => settings?.[gate] !== false;
  // The order of the rows is the order of the slots and of their labels in the summary; PROPOSAL
  // has two rows and can ask for both files.
  const slots: [OpportunityStage, keyof StageGates, StageFileSlot][] = [
    ['QUALIFICATION', 'requireDemandAttachment', 'demandFileId'],
    ['PROPOSAL', 'requireSolutionAttachment', 'solutionFileId'],
    ['PROPOSAL', 'requireQuotationAttachment', 'quotationFileId'],
    ['NEGOTIATION', 'requireRevisedQuotation', 'revisedQuotationFileId'],
  ];
  return {
    approvedContract: target === 'WON' && asked('requireApprovedContract'),
    demand: target === 'QUALIFICATION' && asked('requireDemandDetails'),
    negotiation: target === 'NEGOTIATION' && asked('requireNegotiationDetails'),
    reason: target === 'WON' || target === 'LOST',
    slots: slots
      .filter(([stage, gate]) => stage === target && asked(gate))
      .map(([, , slot]) => slot),
  };
}

/** The slots to show: a confirmation of the demand can always be filed. */
export function stageFileSlots(target: Target, settings: Settings): StageFileSlot[] {
  const { slots } = stageRequirements(target, settings);
  // The second test prevents a double entry. With the gate off, slots is empty and the result is
  // ['demandFileId'], yet validation does not demand it.
  const optional = target === 'QUALIFICATION' && !slots.includes('demandFileId');
  return optional ? ['demandFileId', ...slots] : slots;
}

export function stageRequirementSummary(target: Target, settings: Settings): string {
  const { approvedContract, demand, negotiation, slots } = stageRequirements(target, settings);
  const labels = slots.map((slot) => STAGE_FILE_SLOT_LABELS[slot]);
  const parts = [
    demand && '需填写详细需求',
    labels.length > 0 && `需关联${labels.join('与')}`,
    negotiation && '需填写谈判内容',
    approvedContract && '需关联已通过审批的合同',
    target === 'LOST' && '需填写失单原因；结束后资料只读',
    target === 'WON' && '需填写原因',
  ];
  // Parts that do not apply are false and drop out; if none is left, as for an empty target, the
  // fallback text is returned.
  return parts.filter(Boolean).join('，') || '可直接推进';
}

/** What is missing or too long, by field. */
export function validateStageEvidence(
  target: Target,
  evidence: StageEvidence,
  settings: Settings,
): Partial<Record<keyof StageEvidence, string>> {
  if (!target) return {};
  const { approvedContract, demand, negotiation, slots } = stageRequirements(target, settings);
  const errors: Partial<Record<keyof StageEvidence, string>> = {};
  if (demand && collapsedLength(evidence.demandDetails) < 10) {
    errors.demandDetails = '需求确认阶段请填写至少10个字符的详细需求。';
  }
  // The upper limit counts the raw text and holds even with the gate off, while the minimum counts
  // collapsed text. For 4001 blanks both apply, and this later message replaces the first.
  if (evidence.demandDetails.length > LONGEST_DETAILS) {
    errors.demandDetails = '详细需求最多4000字。';
  }
  for (const slot of slots) {
    if (!evidence[slot]) errors[slot] = `请关联${STAGE_FILE_SLOT_LABELS[slot]}。`;
  }
  if (negotiation && collapsedLength(evidence.negotiationDetails) < 5) {
    errors.negotiationDetails = '请填写谈判内容。';
  }
  if (evidence.negotiationDetails.length > LONGEST_DETAILS) {
    errors.negotiationDetails = '谈判内容最多4000字。';
  }
  if (approvedContract && !evidence.approvedContractId) {
    errors.approvedContractId = '请选择当前商机已审批的合同。';
  }
  return errors;
}

const MANAGING_ROLES = ['admin', 'role_admin', 'role_tenant_admin', 'tenant_admin'];

/** Whether someone with these roles sets the tenant's gates. */
export function managesStageGates(roles: readonly (number | string)[] | undefined): boolean {
  // Roles may be numbers or differ in case, hence the conversion; missing roles give false.
  return roles?.some((role) => MANAGING_ROLES.includes(String(role).toLowerCase())) ?? false;
}

/** Blanks and line breaks do not make a text longer. */
export function collapsedLength(text: string): number {
  return text.replace(/\s+/g, ' ').trim().length;
}
