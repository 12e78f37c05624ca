/*
 * Turns an opportunity into the texts of a form and back into the fields that are sent. While it
 * is edited everything is text, with empty text for what is absent; trimming and the null for no
 * contact come only on sending.
 */
import type { OpportunityFields, OpportunityRecord } from '@/api/sales/opportunity-records';
import { shanghaiToday } from '@/shared/date-range';

/** The fields as they are typed. */
export interface OpportunityForm {
  currency: string;
  customerId: string;
  expectedAmount: string;
  expectedCloseDate: string;
  name: string;
  /** Empty: none */
  primaryContactId: string;
}

/**
 * The satisfies clause makes the compiler ask for a label as soon as the form gets another field.
 */
export const OPPORTUNITY_FIELD_LABELS = {
  customerId: '所属客户',
  name: '商机名称',
  primaryContactId: '关联联系人',
  expectedAmount: '预计金额',
  currency: '币种',
  expectedCloseDate: '预计成交日期',
} as const satisfies Record<keyof OpportunityForm, string>;

export const emptyOpportunityForm = (): OpportunityForm => ({
  currency: 'CNY',
  customerId: '',
  expectedAmount: '',
  expectedCloseDate: shanghaiToday(),
  name: '',
  primaryContactId: '',
});

export function formOfOpportunity({
  expectedAmountText,
  opportunity,
}: OpportunityRecord): OpportunityForm {
  const { currency, customerId, expectedCloseDate, name, primaryContactId } = opportunity;
  return {
    currency: currency || 'CNY',
    customerId,
    expectedAmount: expectedAmountText,
    expectedCloseDate,
    name,
    primaryContactId: primaryContactId ?? '',
  };
}

/** The fields as they are sent. */
export function opportunityFieldsOf(form: OpportunityForm): OpportunityFields {
  // customerId is not among these fields, so a caller that needs it passes it separately. Typed "
  // usd " is sent as USD, and an empty contact as null.
  return {
    currency: form.currency.trim().toUpperCase(),
    expectedAmount: form.expectedAmount.trim(),
    expectedCloseDate: form.expectedCloseDate,
    name: form.name.trim(),
    primaryContactId: form.primaryContactId || null,
  };
}
