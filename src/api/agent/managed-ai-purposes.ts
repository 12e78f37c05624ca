/** What an analysis is made for. */
export type ManagedAiPurpose =
  | 'APPROVAL_EXPLANATION'
  | 'BI_QUERY_EXPLANATION'
  | 'CONSULTATION_ANSWER'
  | 'CONVERSATION_REPLY'
  | 'CUSTOMER_FOLLOWUP_ANALYSIS'
  | 'CUSTOMER_SUMMARY'
  | 'FOLLOWUP_DRAFT'
  | 'HELP'
  | 'LEAD_FOLLOWUP_ANALYSIS'
  | 'LEAD_INTAKE_ANALYSIS'
  | 'OPPORTUNITY_REVIEW'
  | 'REPORT_EXPLANATION'
  | 'REQUIREMENTS_CONFIRMATION';

/** The kind of record that is analysed. */
export type ManagedAiReferenceType =
  | 'approval'
  | 'conversation'
  | 'customer'
  | 'help-question'
  | 'lead'
  | 'lead-intake'
  | 'metric-snapshot'
  | 'opportunity'
  | 'sales-report';

/** Where an analysis is offered: on one of the pages, to those who hold the button there. */
export interface ManagedAiPlace {
  button: string;
  /** A further page that must be granted */
  needs?: string;
  pages: readonly string[];
}

const CUSTOMER_PAGES = ['/sales/customers', '/sales/customer-operations'];
const LEAD_PAGES = ['/sales/leads'];

const PAGES: Readonly<Record<ManagedAiPurpose, readonly string[]>> = {
  APPROVAL_EXPLANATION: ['/agent/approvals'],
  BI_QUERY_EXPLANATION: ['/bi/reports'],
  CONSULTATION_ANSWER: ['/channels/conversations'],
  CONVERSATION_REPLY: ['/channels/conversations'],
  CUSTOMER_FOLLOWUP_ANALYSIS: CUSTOMER_PAGES,
  CUSTOMER_SUMMARY: CUSTOMER_PAGES,
  FOLLOWUP_DRAFT: CUSTOMER_PAGES,
  HELP: ['/overview'],
  LEAD_FOLLOWUP_ANALYSIS: LEAD_PAGES,
  LEAD_INTAKE_ANALYSIS: LEAD_PAGES,
  OPPORTUNITY_REVIEW: ['/sales/opportunities'],
  REPORT_EXPLANATION: ['/agent/reports'],
  REQUIREMENTS_CONFIRMATION: CUSTOMER_PAGES,
};

/** The button is named after the purpose, except for these. */
const BUTTONS: Partial<Record<ManagedAiPurpose, string>> = {
  BI_QUERY_EXPLANATION: 'CRM_BI_READ',
  CUSTOMER_FOLLOWUP_ANALYSIS: 'CRM_AI_FOLLOWUP_DRAFT',
  LEAD_FOLLOWUP_ANALYSIS: 'CRM_AI_FOLLOWUP_DRAFT',
  REQUIREMENTS_CONFIRMATION: 'CRM_AI_CUSTOMER_SUMMARY',
};

export function managedAiPlace(
  purpose: ManagedAiPurpose,
  referenceType: ManagedAiReferenceType,
): ManagedAiPlace {
  return {
    button: BUTTONS[purpose] ?? `CRM_AI_${purpose}`,
    needs: purpose === 'REQUIREMENTS_CONFIRMATION' ? '/sales/follow-ups' : undefined,
    pages: pagesOf(purpose, referenceType),
  };
}

function pagesOf(purpose: ManagedAiPurpose, referenceType: ManagedAiReferenceType) {
  if (purpose === 'FOLLOWUP_DRAFT' && referenceType === 'lead') return LEAD_PAGES;
  if (purpose === 'LEAD_INTAKE_ANALYSIS' && referenceType === 'lead-intake') {
    return ['/sales/inbound', '/sales/inbound-sources'];
  }
  return PAGES[purpose];
}
