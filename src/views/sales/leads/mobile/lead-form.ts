/*
 * Defines the model of the lead form and the rules that check it. The three contact values are
 * validated together by `contactFault`, which gives one text and one field; the rules for those
 * fields each ask it and show the text only if it is theirs.
 */
import { leadFieldsOf, validateLeadFields } from '@/api/sales/lead-rules';
import type { LeadFields, LeadRecord } from '@/api/sales/leads';
import { fieldRule } from '@/components/mobile/form';
import { validateContactValues } from '@/records/sales';

export interface LeadFormModel extends LeadFields {
  email: string;
  mobile: string;
  owner: 'self' | 'unassigned';
  purpose: string;
}

/** In the order in which their faults are listed */
export const leadFormFields = {
  name: { label: '线索名称' },
  companyName: { label: '企业名称' },
  contactName: { label: '联系人姓名' },
  owner: { label: '负责人' },
  mobile: { label: '手机号' },
  email: { label: '邮箱' },
  purpose: { label: '使用目的和修改依据' },
  intention: { label: '需求摘要' },
  sourceNote: { label: '来源说明' },
};

/**
 * Contact values start empty even for an existing record, since they are not taken from it.
 */
export const leadFormModel = (record?: LeadRecord): LeadFormModel => ({
  ...leadFieldsOf(record),
  email: '',
  mobile: '',
  owner: 'self',
  purpose: '',
});

/** The field that a fault of the contact values is shown at */
export function contactFault({ email, mobile, purpose }: LeadFormModel) {
  const text = validateContactValues(mobile, email, purpose);
  // The validation returns only a text, so its beginning decides the field; rewording those
  // messages would move the fault. A text starting with `手机号` gives index 0 and `mobile`. No match
  // gives -1, which finds nothing and falls back to `purpose`, also for an empty text.
  const at = (['手机号', '请填写有效邮箱'] as const).findIndex((start) => text.startsWith(start));
  return { field: (['mobile', 'email'] as const)[at] ?? ('purpose' as const), text };
}

export function leadFormRules(model: LeadFormModel) {
  // Counts the text as typed, spaces included; a length equal to the limit passes.
  const atMost = (key: keyof LeadFields, longest: number, text: string) =>
    fieldRule(() => (model[key].length > longest ? text : ''));
  const contact = (field: 'email' | 'mobile' | 'purpose') =>
    fieldRule(() => {
      const fault = contactFault(model);
      return fault.field === field ? fault.text : '';
    });
  // The name is validated with the other fields blank, so their faults cannot appear at it.
  return {
    name: fieldRule(() => validateLeadFields({ ...leadFieldsOf(), name: model.name }), true),
    companyName: atMost('companyName', 160, '企业名称不能超过160个字符。'),
    contactName: atMost('contactName', 160, '联系人姓名不能超过160个字符。'),
    email: contact('email'),
    intention: atMost('intention', 1000, '需求摘要最多1000字。'),
    mobile: contact('mobile'),
    purpose: contact('purpose'),
    sourceNote: atMost('sourceNote', 500, '来源说明最多500字。'),
  };
}
