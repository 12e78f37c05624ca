/*
 * Converts a lead into a new customer or merges it into an existing one of the same name. start
 * reads the lead afresh, fills in the names, holds the step and looks up customers of that name.
 * The answer is stored together with the name, so editing the name is enough to make targets
 * unknown again. submit repeats the lookup in that case and insists on a choice before it writes.
 */
import { computed, reactive, shallowRef } from 'vue';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { getCustomerRecordApi } from '@/api/sales/customer-records';
import { listLeadConversionTargetsApi, submitLeadWorkflowActionApi } from '@/api/sales/leads';
import type { LeadConversionResult, LeadConversionTarget, LeadRecord } from '@/api/sales/leads';
import { KnownReason } from '@/records/desktop/use-page-work';
import type { Reread } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { useStep } from '@/records/use-step';

import { OUTDATED_TEXT } from './lead-actions';
import type { LeadDrawer } from './use-lead-drawer';
import type { LeadWork } from './use-lead-work';
import type { LeadWriter } from './use-lead-write';

/** The choice of a customer of its own, beside the ids of customers to merge into. */
export const NEW_CUSTOMER = 'NEW';

const emptyInputs = () => ({ choice: '', contact: '', customer: '', role: '' });

/** Turns a confirmed lead into a customer, or into a part of one that has the same name. */
export function useLeadConversion(options: {
  drawer: LeadDrawer;
  work: LeadWork;
  writer: LeadWriter;
}) {
  const { drawer, work, writer } = options;
  const checks = useStep({
    describe: () => '同名客户暂未能核对，请稍后重试；未提交转换。',
  });
  const { busy: checking, failure } = checks;
  const step = useRecordAction<LeadRecord, 'convert'>({
    ...drawer.subject,
    // The status alone does not tell whose conversion it was; isOwn looks at that.
    isDone: (_, now) => now?.lead.status === 'CONVERTED',
    // Compares the customer that the lead became with the typed name: typed 'A' and found 'B'
    // means the conversion came from elsewhere. If the customer cannot be read, the conversion
    // counts as one's own.
    async isOwn(_, { lead }) {
      const id = lead.convertedCustomerId ?? '';
      const found = await getCustomerRecordApi(id, CRM_TAKEOVER_CONFIG).catch(() => undefined);
      return !found || found.customer.name === customerName.value;
    },
    offered: ({ actions }) => (actions.convert ? [{ key: 'convert' }] : []),
  });
  const inputs = reactive(emptyInputs());
  /** The customers of the name that was looked up last. */
  const checked = shallowRef<{ name: string; targets: readonly LeadConversionTarget[] }>();
  /** Stays until the lead is closed. */
  const result = shallowRef<LeadConversionResult>();

  // Trimmed once here, so that ' A ' and 'A' share one lookup and the same text is sent.
  const customerName = computed(() => inputs.customer.trim());
  /** Unknown as long as the present name was not looked up. */
  const targets = computed(() =>
    checked.value?.name === customerName.value ? checked.value.targets : undefined,
  );

  return {
    check,
    checking,
    clear,
    close,
    failure,
    inputs,
    open: step.open,
    reread,
    result,
    start,
    submit,
    targets,
  };

  function clear() {
    close();
    result.value = undefined;
  }

  // Leaves result alone, so the outcome can still be shown after the dialog is gone; clear drops
  // it too.
  function close() {
    checks.stop();
    step.clear();
    checked.value = undefined;
    Object.assign(inputs, emptyInputs());
  }

  async function start({ lead }: LeadRecord): Promise<void> {
    const fresh = await drawer.show(lead.id);
    if (!fresh) return;
    if (!fresh.actions.convert) return work.reportOutdated(OUTDATED_TEXT);
    inputs.customer = fresh.control.companyName?.trim() ?? '';
    inputs.contact = fresh.control.contactName?.trim() ?? '';
    // check takes the lead id from the held record, so the step has to be held first.
    step.hold(fresh, 'convert');
    if (inputs.customer) await check();
  }

  async function reread(): ReturnType<Reread> {
    // Worked out before the await, while the choice and the targets still belong to the refused
    // submission.
    const merges = targets.value?.some(({ id }) => id === inputs.choice);
    const changed = await step.reread();
    if (changed !== undefined || !merges || work.blocked.value) return changed;
    // Refused, though the lead is as it was: somebody has changed the customer.
    checked.value = undefined;
    // With checked emptied, targets is unknown and the next submit has to look the name up again,
    // which also resets the choice.
    throw new KnownReason('目标客户已变化，请重新检查同名客户。');
  }

  /** True when the customers of the present name are known. */
  async function check(): Promise<boolean> {
    const leadId = step.record.value?.lead.id;
    const name = customerName.value;
    if (!leadId || !name) return false;
    const answered = await checks.start(async (isCurrent) => {
      const found = await listLeadConversionTargetsApi(leadId, name);
      // The name may have been edited during the request; an answer for the old one is dropped.
      if (!isCurrent() || name !== customerName.value) return;
      checked.value = { name, targets: found };
      // With no match a new customer is the one possible choice and is preselected. With two
      // matches the choice is emptied, even if one was made before, so that a merge is always
      // picked by hand.
      inputs.choice = found.length > 0 ? '' : NEW_CUSTOMER;
    });
    // The step can finish although its answer was dropped for an edited name, so targets is looked
    // at as well.
    return answered && targets.value !== undefined;
  }

  async function submit(): Promise<void> {
    const lead = step.record.value?.lead;
    if (!lead || work.busy.value || work.blocked.value) return;
    const contact = inputs.contact.trim();
    const role = inputs.role.trim();
    // A role describes a contact: a role with an empty contact name is refused before any request.
    if (!customerName.value || (role && !contact)) {
      failure.value = '填写客户名称；联系人角色需同时填写联系人姓名。';
      return;
    }
    // A lookup made here that finds matches empties the choice, so this submit stops at the next
    // check; one without matches goes straight on.
    if (!targets.value && !(await check())) return;
    if (!inputs.choice) {
      failure.value = '发现同名客户，请明确选择合并到已有客户或另建客户。';
      return;
    }
    // Undefined for NEW_CUSTOMER, so the request then carries no target fields. For a merge, the
    // target's updatedAt goes along beside the lead's, and a change to either can be noticed.
    const target = targets.value?.find(({ id }) => id === inputs.choice);
    const converted = await writer.write(
      () =>
        submitLeadWorkflowActionApi(lead.id, {
          action: 'CONVERT',
          customerName: customerName.value,
          expectedUpdatedAt: lead.updatedAt,
          ...(target && { targetCustomerId: target.id, targetUpdatedAt: target.updatedAt }),
          ...(contact && { contactDisplayName: contact }),
          ...(role && { contactBusinessRole: role }),
        }),
      { done: '线索已转为客户。' },
    );
    if (converted) result.value = converted.answer;
  }
}
