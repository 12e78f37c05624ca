/*
 * Runs the dialog in which a contract's stamped scans are uploaded, viewed, reviewed and archived,
 * and in which the policy for them is edited. Opening it or changing the contract resets
 * everything and loads the workbench, from which the check, the policy and the page picture
 * follow. Each kind of action has its own busy flag, while all of them share one failure and one
 * success text. Changes reload the workbench after they succeed. Page pictures are ordered
 * separately from these steps.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import {
  archiveContractApi,
  complianceCheckPageApi,
  listComplianceChecksApi,
  reviewComplianceCheckApi,
  saveCompliancePolicyApi,
  uploadComplianceScanApi,
} from '@/api/sales/contract-compliance';
import type {
  CompliancePolicy,
  ComplianceScanResult,
  ComplianceWorkbench,
} from '@/api/sales/contract-compliance';
import { useObjectUrl } from '@/records/use-object-url';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { createTurns } from '@/shared/late-answers';
import { formatSalesDateTime } from '@/shared/shanghai-time';

import { useOrderedSteps } from '../ordered-steps';
import { complianceStatusLabel } from './compliance-status';

interface Scan {
  file: File;
  referenceDocumentId?: string;
}

export type ScanWorkbench = ReturnType<typeof useScanWorkbench>;

/** The stamped scans of one contract: uploaded, looked at page by page, reviewed and archived. */
export function useScanWorkbench(options: {
  contractId: () => string;
  onChanged: () => void;
  open: () => boolean;
}) {
  const { contractId, onChanged, open } = options;
  const steps = useOrderedSteps();
  const { failure, success } = steps;
  const { busy: loading, run: read } = steps.kind();
  const uploads = steps.kind();
  const reviews = steps.kind();
  const archive = steps.kind();
  const policies = steps.kind();
  const workbench = shallowRef<ComplianceWorkbench>();
  const file = shallowRef<File>();
  const comment = ref('');
  const policyOpen = ref(false);
  // Values to start with until the first load puts the service's policy in their place. The object
  // itself stays the same, so inputs bound to it keep working.
  const policy = reactive<CompliancePolicy>({
    blockPrepaymentUntilVerified: false,
    handwrittenAlterationAction: 'MANUAL_REVIEW_REQUIRED',
    missingSignatureAction: 'MANUAL_REVIEW_REQUIRED',
    requireBuyerSignature: true,
  });

  // An order of its own for page pictures: turning a page must not make the answer of a running
  // upload or review count as outdated.
  const pages = createTurns();
  const page = ref(1);
  const pageLoading = ref(false);
  const picture = useObjectUrl();
  const check = computed(() => workbench.value?.latestCheck ?? undefined);
  const scan = usePendingWrite({
    describe: (error) =>
      safeServerMessage(error, '执行盖章扫描件多模态合规核验失败，请核对文件格式或模型状态。'),
    info: success,
    onSaved: showChecked,
    reread: load,
    send: sendScan,
    step: uploads.step,
  });

  // Watches both, because the dialog can stay open while its contract changes. It runs at once for
  // a dialog that is created open.
  watch([open, contractId], restart, { immediate: true });

  return {
    archiving: archive.busy,
    check,
    comment,
    failure,
    file,
    load,
    loading,
    lock,
    page,
    pageLoading,
    pictureUrl: picture.url,
    policy,
    policyOpen,
    review,
    reviewing: reviews.busy,
    savePolicy,
    savingPolicy: policies.busy,
    success,
    turnTo,
    upload,
    uploading: uploads.busy,
    workbench,
  };

  function restart() {
    // Running steps and page reads are ended before the state is emptied, so that a late answer
    // for the earlier contract cannot fill it again.
    steps.stop();
    scan.discard();
    pages.end();
    // Reset by hand, as showPage clears the flag only for a turn that still counts, and the line
    // above has just ended it.
    pageLoading.value = false;
    picture.clear();
    workbench.value = undefined;
    file.value = undefined;
    comment.value = '';
    policyOpen.value = false;
    page.value = 1;
    if (open() && contractId()) void load();
  }

  function load(): Promise<boolean> {
    return read('读取合同签署扫描件合规工作台失败。', async (isCurrent) => {
      const found = await listComplianceChecksApi(contractId());
      if (!isCurrent()) return;
      workbench.value = found;
      // Overwrites policy edits that were not saved, so after each load that counts the form shows
      // the policy in force.
      Object.assign(policy, found.policy);
      const pageCount = found.latestCheck?.pageCount ?? 0;
      if (pageCount === 0) return picture.clear();
      // Keeps the user's page where possible. Page 5 becomes 3 when the latest check has 3 pages,
      // and a page below 1 becomes 1.
      page.value = Math.min(Math.max(1, page.value), pageCount);
      // Not awaited, so the load ends without the picture, and showPage tells its own failure.
      void showPage();
    });
  }

  async function showPage(): Promise<void> {
    const id = check.value?.id;
    if (!id) return;
    const isCurrent = pages.begin();
    pageLoading.value = true;
    // The old picture goes before the new one is asked for, so it never stands under the new page
    // number, even when the read fails.
    picture.clear();
    try {
      const bytes = await complianceCheckPageApi(contractId(), id, page.value);
      if (isCurrent()) picture.show(bytes, 'image/png');
    } catch (error) {
      if (isCurrent()) failure.value = safeServerMessage(error, '加载扫描件高清页图失败。');
    } finally {
      // Only the latest turn may end the flag; an earlier one that finishes late would otherwise
      // hide that a page is still loading.
      if (isCurrent()) pageLoading.value = false;
    }
  }

  function turnTo(wanted: number) {
    // Without a check the page count is 0, so every turn is refused.
    if (pageLoading.value || wanted < 1 || wanted > (check.value?.pageCount ?? 0)) return;
    page.value = wanted;
    void showPage();
  }

  // The common path of review, archiving and policy saves: send, tell, reload, then report to the
  // owner. The caller gives the step whose busy flag guards it and the words for failure and
  // success.
  async function change<T>(
    step: typeof uploads,
    fallback: string,
    send: () => Promise<T>,
    done: (answer: T) => string,
  ): Promise<void> {
    if (step.busy.value) return;
    success.value = '';
    const make = async (isCurrent: () => boolean) => {
      const answer = await send();
      if (!isCurrent()) return;
      // Has to come before the reload. load begins a newer step in the shared order, after which
      // this step's isCurrent no longer holds.
      success.value = done(answer);
      // A failed reload does not throw but puts its words into failure, so the change still counts
      // as done and is reported below.
      await load();
      // A policy belongs to no single contract, so saving it does not report a change of this one.
      if (step !== policies) onChanged();
    };
    // The reload is also passed for the failure case, where the write may have taken effect
    // although no good answer came.
    await step.run(fallback, make, load);
  }

  async function upload(): Promise<void> {
    if (!file.value) {
      failure.value = '请先选择客户已盖章签署的合同扫描件（PDF / PNG / JPG）。';
      return;
    }
    // Ties the scan to the reference document of the workbench as loaded; without one the key is
    // left out.
    const referenceDocumentId = workbench.value?.authoritativeSnapshot.referenceDocumentId;
    await scan.submit({ file: file.value, ...(referenceDocumentId && { referenceDocumentId }) });
  }

  // The file travels in the form body, and everything else of the identified write is passed
  // beside it as parameters.
  function sendScan({ file: chosen, ...params }: Identified<Scan>) {
    const form = new FormData();
    form.append('file', chosen);
    return uploadComplianceScanApi(contractId(), form, params);
  }

  async function showChecked(answer: ComplianceScanResult): Promise<void> {
    const { checkNo, contractComplianceStatus, seals, verdict } = answer;
    file.value = undefined;
    // Goes to the page of the first seal found, or to page 1 without seals. Set before the reload,
    // which limits it to the page count and shows that page.
    page.value = seals[0]?.pageNo ?? 1;
    success.value = `已完成第 ${checkNo} 次多模态扫描件合规核验：${complianceStatusLabel(verdict)}（合同状态：${complianceStatusLabel(contractComplianceStatus)}）。`;
    await load();
    onChanged();
  }

  async function review(approved: boolean): Promise<void> {
    const id = check.value?.id;
    const text = comment.value.trim();
    if (!id || !workbench.value?.canReview) return;
    // Counted after trimming, so blanks do not help. Approval and rejection both need the comment.
    if (text.length < 2) {
      failure.value = '请填写不少于 2 个字的审批复核意见后再提交。';
      return;
    }
    await change(
      reviews,
      '提交人工复核结论失败。',
      () => reviewComplianceCheckApi(contractId(), id, { approved, comment: text }),
      ({ contractComplianceStatus }) => {
        // Emptied only once the service has answered, so a failed review keeps what the user
        // wrote.
        comment.value = '';
        return approved
          ? `人工复核已批准通过，合同合规状态更新为：${complianceStatusLabel(contractComplianceStatus)}。`
          : '已驳回本次扫描件核验，合同保持阻断状态，请通知负责人重新上传合规扫描件。';
      },
    );
  }

  async function lock(): Promise<void> {
    // Nothing is sent unless the loaded workbench allows archiving, so before the first load this
    // does nothing.
    if (!workbench.value?.canArchive) return;
    await change(
      archive,
      '执行合同正式归档锁定失败。',
      () => archiveContractApi(contractId()),
      ({ contractNo, signedArchivedAt }) =>
        `合同 ${contractNo} 已完成正式签署归档锁定（${formatSalesDateTime(signedArchivedAt)}）。`,
    );
  }

  function savePolicy(): Promise<void> {
    return change(
      policies,
      '更新企业合同合规策略失败。',
      () => saveCompliancePolicyApi({ ...policy }),
      () => {
        // The editor closes only after a successful save; on failure it stays open beside the
        // message.
        policyOpen.value = false;
        return '企业合同扫描件签署合规策略已保存生效。';
      },
    );
  }
}
