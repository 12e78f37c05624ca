/*
 * Reads the consents and data requests of one conversation and sends changes to them, one at a
 * time. A wish from a form gets the revision of the snapshot on screen, passes through the pending
 * write and comes back as a receipt, which is checked before it counts. If the outcome stays
 * unknown, the pending request blocks further changes until its receipt is found or it is
 * cancelled as absent. These ways end in finish, which reads the snapshot again and reports the
 * result. Reading and writing have a step each, so their failures are told apart.
 */
import { computed, ref, shallowRef } from 'vue';

import type { ConversationExport } from '@/api/channels/conversation-data';
import { conversationGovernanceApi } from '@/api/channels/conversation-governance';
import type {
  ConsentChange,
  ConversationGovernance,
  ExecutionChange,
  GovernanceReceipt,
  OpeningChange,
  ReviewChange,
} from '@/api/channels/conversation-governance';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { onReturn } from '@/framework/kept-page';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useUserStore } from '@/framework/stores';
import { canManageChannels } from '@/records/channels/channel-rights';
import { describeChannelWrite } from '@/records/channels/channel-failures';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import { keepGovernanceRequest } from './pending-governance';

/**
 * What a form supplies. The revision is added in submit, the request id by the pending write.
 */
type Asked<C> = Omit<C, 'expectedRevision' | 'requestId'>;
export type GovernanceWish =
  Asked<ConsentChange> | Asked<ExecutionChange> | Asked<OpeningChange> | Asked<ReviewChange>;
type GovernanceWrite = GovernanceWish & { expectedRevision: number };

export type ConversationGovernanceWork = ReturnType<typeof useConversationGovernance>;

const ABSENT_TEXT = '暂未找到原请求；取消未登记原请求后才能重新办理。';
const CANCELLED_TEXT = '原请求已取消，没有产生变更，可重新办理。';
const NOT_APPLIED_TEXT = '本次请求没有产生变更，请核对当前资料后再提交。';

/**
 * Converts nothing: the text "3" is no version. A snapshot may stand at revision 0, but an applied
 * change must have left 1 or more, hence the different lower bounds.
 */
const isVersion = (value: unknown, least: number): boolean =>
  Number.isSafeInteger(value) && Number(value) >= least;

/**
 * Consents and data requests of one conversation. A change whose outcome is open outlives a reload;
 * until it is looked up, or cancelled as absent, there is no other one.
 */
export function useConversationGovernance(
  conversationId: string,
  events: { onDone: () => void; onDownload: (file: ConversationExport) => void },
) {
  const tenantId = getSessionTenant() ?? '';
  const userId = useUserStore().userInfo?.userId ?? '';
  const snapshot = shallowRef<ConversationGovernance>();
  const reads = useStep({ describe: () => '同意和资料申请读取失败，请刷新核对权限与服务。' });
  const step = useStep({ describe: () => '原请求核对失败，保留请求编号，请稍后重试。' });
  const info = ref('');

  const write = usePendingWrite<GovernanceWrite, GovernanceReceipt, GovernanceReceipt>({
    describe: (error) =>
      definiteFailureStatus(error) === undefined
        ? '操作结果未确认，请核对原请求；不会自动重复提交。'
        : describeChannelWrite(error),
    info,
    kept: keepGovernanceRequest(`${tenantId}:${userId}|${conversationId}`),
    // After a reload only the id is left of the change, so the look-up must do with that.
    lookUp: async ({ requestId }) =>
      checked(await conversationGovernanceApi.receipt(conversationId, requestId), requestId),
    missingText: ABSENT_TEXT,
    onFound: (receipt) => finish(receipt),
    // Somebody else was faster: the next try is made on what they left.
    onRefused: load,
    onSaved: (receipt) => {
      // The file is handed on only from the direct answer; a receipt found by look-up goes
      // straight to finish.
      if (receipt.download) events.onDownload(receipt.download);
      finish(receipt);
    },
    send: async (change) => {
      const receipt = await conversationGovernanceApi.change(conversationId, change);
      // Thrown so that a receipt without a registered change can't reach onSaved.
      if (!receipt.found) throw new Error('The change was not taken');
      return checked(receipt, change.requestId);
    },
    step,
  });
  const { pending, receiptMissing } = write;
  // Both the answer for this conversation and the user's own right are needed. Without a snapshot
  // it is false, which keeps everything blocked.
  const mayManage = computed(() => snapshot.value?.canManage === true && canManageChannels());

  onReturn(() => void reads.renew(read));
  void load();

  return {
    absent: receiptMissing,
    /** No change can be made now. */
    blocked: computed(
      () => reads.busy.value || step.busy.value || pending.value !== undefined || !mayManage.value,
    ),
    cancelAbsent,
    check: write.check,
    failure: step.failure,
    info,
    load,
    loading: reads.busy,
    mayManage,
    pending,
    readFailure: reads.failure,
    saving: step.busy,
    snapshot,
    submit,
    tenantId,
    userId,
  };

  async function load(): Promise<void> {
    if (!tenantId) return;
    await reads.start(read);
    // After a failed load the old snapshot goes, so no change is built on a revision that may be
    // outdated.
    if (reads.failure.value) snapshot.value = undefined;
  }

  async function read(isCurrent: () => boolean) {
    const answer = await conversationGovernanceApi.read(conversationId);
    const fits =
      answer.tenantId === tenantId &&
      answer.conversationId === conversationId &&
      isVersion(answer.revision, 0);
    if (!fits) throw new Error('Governance of another conversation');
    if (isCurrent()) snapshot.value = answer;
  }

  async function submit(wish: GovernanceWish): Promise<void> {
    if (!snapshot.value || !mayManage.value || pending.value) return;
    // The revision on screen goes along, so that a change made on an older state can be told from
    // one made on the present state.
    const change: GovernanceWrite = { ...wish, expectedRevision: snapshot.value.revision };
    await write.submit(change);
  }

  /** It never arrived; from now on it can't. */
  async function cancelAbsent(): Promise<void> {
    const { value: open } = pending;
    // Only a look-up that found no receipt opens this way; a request merely unanswered may still
    // have been applied.
    if (!open || !receiptMissing.value) return;
    await step.run(async (isCurrent) => {
      const receipt = checked(
        await conversationGovernanceApi.cancelAbsent(
          conversationId,
          open.requestId,
          '核对未登记原请求后取消，防止迟到提交',
        ),
        open.requestId,
      );
      // Without a registered cancellation the request stays pending, and this can be tried again.
      if (!isCurrent() || !receipt.found) return;
      // While the request is pending, blocked stays true and submit returns early, so it is
      // dropped as soon as the cancellation is confirmed.
      write.discard();
      finish(receipt, CANCELLED_TEXT);
    });
  }

  /** What changed nothing leaves its form open. */
  function finish({ result }: GovernanceReceipt, unchangedText = NOT_APPLIED_TEXT) {
    // Read again in either case: a change that was not applied may mean that the revision has
    // moved on.
    void load();
    if (result === 'NOT_APPLIED') info.value = unchangedText;
    else events.onDone();
  }

  /** A receipt of another request, or half of one, confirms nothing. */
  function checked(receipt: GovernanceReceipt, requestId: string): GovernanceReceipt {
    const { appliedRevision, download, found, result } = receipt;
    const isOwn = receipt.requestId === requestId && receipt.conversationId === conversationId;
    // A receipt that was found needs NOT_APPLIED, or a result with its revision: a result at
    // revision 0 is refused. One that was not found has nothing more to prove.
    const isWhole = !found || result === 'NOT_APPLIED' || (result && isVersion(appliedRevision, 1));
    const isOwnFile = !download || download.conversationId === conversationId;
    if (isOwn && isWhole && isOwnFile) return receipt;
    throw new Error('The receipt belongs to another request');
  }
}
