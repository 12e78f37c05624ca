/*
 * Runs the dialog steps on a lead, such as sharing, revoking, qualifying or changing the owner.
 * start reads the lead afresh, checks that the step is still offered, and holds both in the shared
 * record action; submit then sends the step with the held updatedAt. Owner changes take a separate
 * path through handover, because their success cannot be read off the lead afterwards. isDone
 * answers for the other steps by comparing the lead or its shares with what was asked.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import {
  addLeadShareApi,
  listLeadSharesApi,
  revokeLeadShareApi,
  submitLeadManagementActionApi,
  submitLeadWorkflowActionApi,
} from '@/api/sales/leads';
import type { Lead, LeadOwnerChange, LeadRecord, LeadShare } from '@/api/sales/leads';
import type { AssignmentMembers } from '@/records/sales';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { usePageWrite } from '@/records/writes/use-page-write';

import {
  asksMember,
  changesOwner,
  isLeadStepDone,
  leadDialogSteps,
  MANAGEMENT_ACTIONS,
  OUTDATED_TEXT,
} from './lead-actions';
import type { LeadDialogAction, LeadDialogInputs } from './lead-actions';
import type { LeadDrawer } from './use-lead-drawer';
import type { LeadWork } from './use-lead-work';
import type { LeadWriter } from './use-lead-write';

const SHARES_FAILED_TEXT = '共享列表未完整加载，请关闭并重试。';
const MEMBERS_FAILED_TEXT = '人员目录不可用，不能提交授权或归属变更。';

/** One step on one lead that is confirmed in a dialog. */
export function useLeadAction(options: {
  drawer: LeadDrawer;
  members: AssignmentMembers;
  work: LeadWork;
  writer: LeadWriter;
}) {
  const { drawer, members, work, writer } = options;
  const step = useRecordAction<LeadRecord, LeadDialogAction>({
    ...drawer.subject,
    isDone,
    offered: leadDialogSteps,
  });
  const { action, record } = step;
  const inputs = reactive<LeadDialogInputs>({ access: 'READ', memberId: '', reason: '' });
  const shares = shallowRef<readonly LeadShare[]>([]);
  const sharesFailed = ref(false);
  // A write of its own, so that isDone can ask it whether the owner change took effect. The lead
  // id travels inside the change and is split off here, as the API takes it separately.
  const handover = usePageWrite({
    send: ({ leadId, ...change }: LeadOwnerChange & { leadId: string }) =>
      submitLeadWorkflowActionApi(leadId, change),
    work,
  });

  const failure = computed(() => {
    if (sharesFailed.value) return SHARES_FAILED_TEXT;
    return asksMember(action.value) && members.unavailable.value ? MEMBERS_FAILED_TEXT : '';
  });
  // The member must be in the loaded directory, so an empty directory keeps the step incomplete.
  // With a known member, an owner change whose reason is '  ' is still incomplete, while a share
  // needs no reason.
  const incomplete = computed(() => {
    if (!asksMember(action.value)) return false;
    const known = members.members.value.some(({ userId }) => userId === inputs.memberId);
    return !known || (changesOwner(action.value) && !inputs.reason.trim());
  });

  return {
    action,
    clear,
    close,
    failure,
    incomplete,
    inputs,
    open: step.open,
    reread: step.reread,
    revoke,
    shares,
    start,
    submit,
  };

  function clear() {
    step.clear();
    shares.value = [];
    sharesFailed.value = false;
    // The access chosen last stays.
    Object.assign(inputs, { memberId: '', reason: '' });
  }

  function close() {
    if (step.staysBehind()) clear();
    else work.reset();
  }

  async function start({ lead }: LeadRecord, wanted: LeadDialogAction): Promise<void> {
    // The sources can be looked at without the drawer; if it is open already, it stays open.
    const hidden = wanted === 'source' && !drawer.open.value;
    const fresh = await drawer.show(lead.id, { hidden });
    if (!fresh) return;
    // Judged by the record just read, since the one passed in may be older and offer steps that
    // are gone.
    if (!leadDialogSteps(fresh).some(({ key }) => key === wanted)) {
      return work.reportOutdated(OUTDATED_TEXT);
    }
    // Must come before readShares, which drops its answer unless the held action is 'share'.
    step.hold(fresh, wanted);
    if (!asksMember(wanted)) return;
    members.clear();
    void members.load();
    if (wanted === 'share') await readShares(lead.id);
  }

  async function isDone(wanted: LeadDialogAction, now?: LeadRecord): Promise<boolean> {
    // Handed over, the lead may be out of sight.
    if (changesOwner(wanted)) return handover.tookEffect();
    // Without a readable lead nothing proves the step, so it counts as not done.
    if (!now) return false;
    if (wanted !== 'share' && wanted !== 'revoke') return isLeadStepDone(wanted, now);
    const held = await listLeadSharesApi(now.lead.id);
    if (wanted === 'share') shares.value = held;
    const access = held.find(({ userId }) => userId === inputs.memberId)?.access;
    // A share is done when the member holds exactly the chosen access; with READ chosen, any other
    // access is not enough. A revocation is done when the member is missing from the list, which
    // makes both sides undefined.
    return access === (wanted === 'share' ? inputs.access : undefined);
  }

  async function readShares(leadId: string) {
    const isCurrent = work.isCurrent();
    // The dialog may have been closed or moved on to another step during the read, while the
    // page's work is still current.
    const isWanted = () => isCurrent() && action.value === 'share';
    try {
      const held = await listLeadSharesApi(leadId);
      if (isWanted()) shares.value = held;
    } catch {
      if (isWanted()) sharesFailed.value = true;
    }
  }

  function revoke(userId: string) {
    // Read before clear, which empties the step. The member id is set after it for the same
    // reason.
    const shared = record.value;
    clear();
    if (shared) step.hold(shared, 'revoke');
    inputs.memberId = userId;
  }

  async function submit(): Promise<void> {
    const wanted = action.value;
    const lead = record.value?.lead;
    // Sources are just shown, so confirming closes the dialog. This stands before the guards and
    // therefore works while a write is busy.
    if (wanted === 'source') return close();
    if (!wanted || !lead || incomplete.value || work.busy.value || work.blocked.value) return;
    if (changesOwner(wanted)) return changeOwner(lead, wanted);
    await writer.write<unknown>(() => send(lead, wanted), { done: doneText(wanted) });
  }

  function send({ id, updatedAt }: Lead, wanted: LeadDialogAction): Promise<unknown> {
    // Management actions are found by table and go first. A new action outside the table needs a
    // branch of its own above the judgement, because whatever is left and is not 'qualify' is sent
    // as DISQUALIFY.
    const management = MANAGEMENT_ACTIONS[wanted];
    if (management) return submitLeadManagementActionApi(id, management, updatedAt);
    if (wanted === 'share') return addLeadShareApi(id, inputs.memberId, inputs.access, updatedAt);
    if (wanted === 'revoke') return revokeLeadShareApi(id, inputs.memberId, updatedAt);
    const judgement = wanted === 'qualify' ? 'QUALIFY' : 'DISQUALIFY';
    return submitLeadWorkflowActionApi(id, { action: judgement, expectedUpdatedAt: updatedAt });
  }

  async function changeOwner({ id, updatedAt }: Lead, wanted: 'assign' | 'transfer') {
    const change = {
      action: wanted === 'assign' ? ('ASSIGN' as const) : ('TRANSFER' as const),
      expectedUpdatedAt: updatedAt,
      leadId: id,
      ownerUserId: inputs.memberId,
      reason: inputs.reason.trim(),
    };
    // The writer wraps the handover, so the owner change also passes through handover.send, which
    // tookEffect is later asked about.
    await writer.write(() => handover.send(change), { done: '线索负责人已更新。' });
  }
}

/**
 * Follows the same order of cases as send; owner changes bring their own text.
 */
function doneText(action: LeadDialogAction): string {
  if (MANAGEMENT_ACTIONS[action]) return '线索管理状态已更新。';
  if (action === 'share') return '线索授权已更新。';
  return action === 'revoke' ? '授权已撤销。' : '线索业务状态已更新。';
}
