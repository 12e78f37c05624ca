import { computed, onScopeDispose, reactive, ref } from 'vue';

import { getCustomerRecordApi } from '@/api/sales/customer-records';
import { validateLeadConversion } from '@/api/sales/lead-operation-rules';
import {
  getLeadRecordApi,
  listLeadConversionTargetsApi,
  submitLeadWorkflowActionApi,
  type LeadConversionResult,
  type LeadRecord,
} from '@/api/sales/leads';
import { useSheetCommand, useSheetLeave, type SheetAlertModel } from '@/components/mobile/command';
import { keepTyped } from '@/records/writes/keep-typed';
import { sameContent } from '@/shared/same-content';

import { SaveCancelled, useSameNameCheck } from './use-same-name-check';

/** The customer that a lead became */
export interface LeadConvertOutcome {
  /** Empty when there is none, or when the answer was lost */
  contactName: string;
  customerId: string;
  customerName: string;
  /** Found by looking, not by the answer */
  fromVerify: boolean;
  ownerUserId: null | string;
}

export type LeadConvert = ReturnType<typeof useLeadConvert>;

const FIELD_ENDS = {
  contactDisplayName: 'contactName',
  contactBusinessRole: 'contactRole',
  customerName: 'customerName',
} as const;

const emptyFields = () => ({ contactName: '', contactRole: '', customerName: '' });

/**
 * Turns a lead into a new customer. The request bears no id: while its outcome is open, nothing but a
 * look at the lead goes on, whether the sheet is closed or not.
 */
export function useLeadConvert(options: {
  leadId: () => string;
  onConverted: (outcome: LeadConvertOutcome) => void;
  record: () => LeadRecord | undefined;
}) {
  const open = ref(false);
  const fields = reactive(emptyFields());
  const faults = reactive(emptyFields());
  const sameName = useSameNameCheck((name) => listLeadConversionTargetsApi(options.leadId(), name));
  onScopeDispose(() => sameName.decide(false));
  let found: LeadConvertOutcome | undefined;
  /** What was filled in for the user, and for which lead */
  let filled = { fields: emptyFields(), leadId: '' };

  const command = useSheetCommand<LeadConversionResult>({
    notSavedCopy: {
      detail: '已填写的内容仍在，确认后可以重新提交。',
      message: '已核对：线索尚未转为客户。',
    },
    onFailure({ description }) {
      for (const { field = '', message } of description.fieldErrors) {
        const key = fieldOf(field);
        if (key) faults[key] = message;
      }
    },
    onSaved(result) {
      const outcome = result ? outcomeOf(result) : found;
      open.value = false;
      if (outcome) options.onConverted(outcome);
    },
    submit: send,
    unknownOnUnavailable: true,
    verify: look,
    verifyingCopy: '正在读取这条线索的最新状态。',
  });
  const { canSubmit, closable, failure, phase, settled } = command;
  // Closed by hand, it keeps what was typed.
  useSheetLeave({
    dirty: () => canSubmit.value && !sameContent({ ...fields }, filled.fields),
    open,
    saving: () => !closable.value,
    title: () => '转为客户',
  });

  const alert = computed((): SheetAlertModel | undefined => {
    const unchecked = sameName.failure.value;
    if (unchecked) return { ...unchecked, type: 'error' };
    const shown = command.alert.value;
    if (!shown) return undefined;
    if (shown.verify) {
      return { ...shown, detail: shown.message, message: '服务暂时不可用，提交未确认。' };
    }
    const { fieldErrors = [], reason, status } = failure.value ?? {};
    if (status === 409 && !reason) {
      const message = '线索或任务状态已变化，请刷新后重新确认。';
      return { message, traceId: shown.traceId, type: 'error' };
    }
    if (fieldErrors.length === 0) return shown;
    const rest = fieldErrors.filter(({ field = '' }) => !fieldOf(field));
    const message = rest.map((entry) => entry.message).join(' ');
    return message ? { ...shown, message } : undefined;
  });
  /** Looked up: the lead is as it was, and what was typed can be sent again. */
  const notConverted = computed(
    () => phase.value === 'editing' && command.alert.value?.type === 'info',
  );

  return {
    ...command,
    alert,
    faults,
    fields,
    /** The lead names a company, which the customer's name begins with. */
    namesCompany: computed(() => Boolean(options.record()?.control.companyName?.trim())),
    notConverted,
    open,
    /** Nobody knows yet whether there is a customer. */
    pending: computed(() => phase.value === 'unknown' || phase.value === 'verifying'),
    sameName,
    start,
    submit,
    verifyAgain() {
      open.value = true;
      void command.verify();
    },
  };

  function start() {
    const record = options.record();
    if (!record) return;
    const begins = (phase.value === 'editing' && !notConverted.value) || phase.value === 'rejected';
    if (begins || settled.value) {
      command.reset();
      Object.assign(faults, emptyFields());
      fill(record);
    }
    open.value = true;
  }

  /** What was typed outlives a sheet that was closed. */
  function fill({ control, lead }: LeadRecord) {
    const latest = {
      contactName: control.contactName?.trim() ?? '',
      contactRole: '',
      customerName: control.companyName?.trim() ?? '',
    };
    const base = filled.leadId === lead.id ? filled.fields : { ...fields };
    keepTyped({ base, form: fields, labels: {}, latest });
    filled = { fields: latest, leadId: lead.id };
  }

  async function submit(): Promise<void> {
    if (!open.value || !canSubmit.value) return;
    const { contactName, contactRole, customerName } = fields;
    const fault = validateLeadConversion(customerName, contactName, contactRole);
    Object.assign(faults, emptyFields());
    if (fault.startsWith('客户名称')) faults.customerName = fault;
    else if (fault.includes('同时填写联系人')) faults.contactName = fault;
    else faults.contactRole = fault;
    if (fault || !(await sameName.check(customerName.trim()).then(agreed, declined))) return;
    await command.submit();
  }

  async function send(): Promise<LeadConversionResult> {
    const lead = options.record()?.lead;
    if (!lead) throw new Error('没有可转换的线索');
    const contactDisplayName = fields.contactName.trim();
    const contactBusinessRole = fields.contactRole.trim();
    const answer = await submitLeadWorkflowActionApi(lead.id, {
      action: 'CONVERT',
      customerName: fields.customerName.trim(),
      expectedUpdatedAt: lead.updatedAt,
      ...(contactDisplayName && { contactDisplayName }),
      ...(contactBusinessRole && { contactBusinessRole }),
    });
    // An answer for another lead leaves the outcome as open as none.
    if (!answer?.customer?.id || answer.lead?.id !== lead.id) {
      throw new Error('Another lead was answered');
    }
    return answer;
  }

  async function look() {
    const { lead } = await getLeadRecordApi(options.leadId());
    const customerId = lead.convertedCustomerId;
    if (lead.status !== 'CONVERTED' || !customerId) return 'not-saved' as const;
    const customer = await getCustomerRecordApi(customerId).catch(() => undefined);
    found = {
      contactName: '',
      customerId,
      customerName: customer?.customer.name || fields.customerName.trim(),
      fromVerify: true,
      ownerUserId: lead.ownerUserId,
    };
    return 'saved' as const;
  }
}

const agreed = () => true;

/** The user changes the name, or has been told why it could not be looked up. */
function declined(error: unknown): boolean {
  if (error instanceof SaveCancelled) return false;
  throw error;
}

function outcomeOf({ contact, customer }: LeadConversionResult): LeadConvertOutcome {
  return {
    contactName: contact?.displayName ?? '',
    customerId: customer.id,
    customerName: customer.name,
    fromVerify: false,
    ownerUserId: customer.ownerUserId ?? null,
  };
}

function fieldOf(path: string) {
  return Object.entries(FIELD_ENDS).find(([end]) => path.endsWith(end))?.[1];
}
