/*
 * Runs the decision on a sign-up: reject it, tie it to a customer or lead, or make a lead of it.
 * Starting an action clears the last choice and searches for candidates; `choose` takes one,
 * `ready` says whether all is in place, and `submit` sends it. If the outcome stays open,
 * `pendingId` remembers the sign-up until `check` has read it again. Both searches write to the
 * same `fault`, which blocks sending.
 */
import { computed, ref, shallowRef } from 'vue';

import { getCustomerAccessApi, listAccountsApi } from '@/api/sales/customer-operations';
import { resolveSubmissionRecordApi } from '@/api/sales/marketing';
import type {
  CampaignSubmissionRecord,
  SubmissionResolutionAction,
  SubmissionResolveBody,
} from '@/api/sales/marketing';
import { SUBMISSION_RESOLUTION_LABELS, validateMarketingReason } from '@/api/sales/marketing-rules';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';
import type { RecordDrawer } from '@/records/desktop/use-record-drawer';
import { findLeadTargets } from '@/records/sales';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useStep } from '@/records/use-step';

import { readSignUp } from './campaign-answers';

interface Candidate {
  label: string;
  value: string;
}

const SETTLED = '留资已处理或当前无维护权限，请刷新。';
const ACTIONS = Object.keys(SUBMISSION_RESOLUTION_LABELS) as SubmissionResolutionAction[];
/**
 * The keys of the label table are the actions, so one added there is offered here as well.
 */
const DECISIONS = ACTIONS.map((key) => ({ key }));

/** What becomes of a sign-up, once and for good. */
export function useSignUpDecision(options: {
  campaignId: () => string;
  drawer: RecordDrawer<CampaignSubmissionRecord>;
  work: PageWork;
}) {
  const { campaignId, drawer, work } = options;
  const step = useRecordAction<CampaignSubmissionRecord, SubmissionResolutionAction>({
    drawer,
    idOf: ({ submission }) => submission.id,
    // What was sent without an answer is looked up by `check`.
    isDone: () => false,
    // One flag covers every action: either all are offered or none.
    offered: ({ canResolve }) => (canResolve ? DECISIONS : []),
    onStart(wanted, { submission }) {
      clearChoice();
      // What was said of the last one does not stand in this one's dialog.
      work.success.value = '';
      // Not awaited, so the dialog opens at once and the candidates follow.
      void find(submission.fullName, wanted);
    },
    read: (id) => readSignUp(id, campaignId()),
    refusal: SETTLED,
    versionOf: ({ submission }) => submission.updatedAt,
    work,
  });
  const { action, reason, record: subject } = step;
  const target = ref('');
  // Replaced as a whole and never changed in place, as a shallow ref would not notice that.
  const candidates = shallowRef<readonly Candidate[]>([]);
  /** The sign-up whose decision is open */
  const pendingId = ref('');
  const resolution = usePageWrite({
    send: ({ id, ...body }: SubmissionResolveBody & { id: string }) =>
      resolveSubmissionRecordApi(id, body),
    work,
  });

  const fault = ref('');
  const search = useStep({
    describe: () => '有权候选读取失败，请关闭后重新查询；不会自动建立对象。',
    failure: fault,
  });
  const access = useStep({ describe: () => '客户权限无法确认，请重新选择。', failure: fault });
  // Matters for customers only: true once the service has confirmed that the chosen one may be
  // changed.
  const confirmed = ref(false);
  const searching = computed(() => search.busy.value || access.busy.value);

  const ready = computed(() => {
    // A customer needs the confirmed right, a lead must be among the candidates found, and the
    // other actions need no target. For LINK_LEAD an empty target matches no candidate, so it is
    // not ready.
    const linked =
      action.value === 'LINK_CUSTOMER'
        ? confirmed.value
        : action.value !== 'LINK_LEAD' ||
          candidates.value.some(({ value }) => value === target.value);
    // Despite its name, `open` is true while something stands in the way: a blocked page, a
    // running search or a fault.
    const open = work.blocked.value || searching.value || fault.value !== '';
    return (
      linked &&
      !open &&
      subject.value?.canResolve === true &&
      !validateMarketingReason(reason.value)
    );
  });

  return {
    ...step,
    candidates,
    check,
    choose,
    clear,
    fault,
    // Gives up the check of an open outcome without reading anything.
    forget: () => (pendingId.value = ''),
    pendingId,
    ready,
    searching,
    submit,
    target,
  };

  function clear() {
    step.clear();
    clearChoice();
  }

  // Both searches are stopped first, so that a late answer does not fill the emptied choice again.
  function clearChoice() {
    search.stop();
    access.stop();
    fault.value = '';
    target.value = '';
    confirmed.value = false;
    candidates.value = [];
  }

  // Rejecting needs no candidates. LINK_CUSTOMER lists customers; every other action, creating a
  // lead included, looks for leads by the person's name.
  async function find(fullName: string, wanted: SubmissionResolutionAction) {
    if (wanted === 'REJECT') return;
    await search.start(async (isCurrent) => {
      const found =
        wanted === 'LINK_CUSTOMER'
          ? await findCustomers()
          : (await findLeadTargets(fullName)).targets;
      // An answer that arrives after the dialog has changed must not offer its candidates there.
      if (isCurrent()) candidates.value = found;
    });
  }

  /** A customer must be one that the user may change. */
  async function choose(id: string): Promise<void> {
    target.value = id;
    // Withdrawn before the request, so the right to the previous customer does not carry over to
    // the new one while the answer is awaited.
    confirmed.value = false;
    fault.value = '';
    if (action.value !== 'LINK_CUSTOMER' || !id) return;
    await access.start(async (isCurrent) => {
      const { canEdit, customerId } = await getCustomerAccessApi(id);
      if (!isCurrent()) return;
      // The answer must be about the customer that was chosen, besides allowing the change.
      confirmed.value = customerId === id && canEdit;
      if (!confirmed.value) fault.value = '该客户只有读取权限，不能修改来源关联。';
    });
  }

  async function submit(): Promise<void> {
    const submission = subject.value?.submission;
    const wanted = action.value;
    // `ready` is tested again here, so a disabled button is not the only thing that holds back an
    // incomplete decision.
    if (!submission || !wanted || !ready.value) return;
    const { id, updatedAt: expectedUpdatedAt } = submission;
    await work.write(
      (isCurrent) =>
        resolution
          .send({
            action: wanted,
            expectedUpdatedAt,
            id,
            reason: reason.value.trim(),
            ...(wanted === 'LINK_LEAD' && { leadId: target.value }),
            ...(wanted === 'LINK_CUSTOMER' && { customerId: target.value }),
          })
          .catch((error: unknown) => {
            // Without a definite status nobody knows whether the decision was stored, so the id is
            // kept for `check`. The error is thrown on in either case, because `work.write` has to
            // see it too.
            if (isCurrent() && definiteFailureStatus(error) === undefined) pendingId.value = id;
            throw error;
          }),
      async (receipt) => {
        work.reset();
        // A receipt that names another sign-up or campaign does not confirm this decision's
        // result, so it ends in a request to check.
        if (receipt?.submissionId !== id || receipt.campaignId !== campaignId()) {
          work.report('已确认处理，请刷新核对结果。');
        } else if (
          !(await work.settle('留资处理已确认，原记录已保留，可按全部状态查看处理结果。'))
        ) {
          work.success.value = '已确认处理，请刷新查看结果；不要重复提交。';
        }
      },
    );
  }

  /** After an open outcome: what was decided, or the same dialog with all that was typed. */
  async function check(): Promise<void> {
    // Nothing to look up without an open outcome, and no second reading beside a running one.
    if (!pendingId.value || work.busy.value) return;
    await work.read(async (isCurrent) => {
      const [fresh, arrived] = await Promise.all([
        readSignUp(pendingId.value, campaignId()),
        work.panelsReady(),
      ]);
      // Leaves `pendingId` and the block as they are, so the check can be repeated.
      if (!isCurrent() || !arrived) return;
      pendingId.value = '';
      work.blocked.value = false;
      // Any status but PENDING means it has been settled, by this decision or a colleague's, so
      // the stored result is shown instead of the dialog.
      if (fresh.submission.status !== 'PENDING') {
        work.reset();
        drawer.hold(fresh, false);
        // The list behind it still offers what has been done.
        await work.settle('原留资已处理，以下显示原结果。');
        return;
      }
      work.tell('原留资仍待处理。请核对后重新选择操作；不会自动重发。');
      // An open dialog gets the fresh record, whose `updatedAt` the next `submit` sends; reason
      // and target are left alone. Without an action the drawer shows it.
      if (action.value) subject.value = fresh;
      else drawer.hold(fresh, false);
    });
  }
}

/**
 * Offers active customers only. Read-only ones are among them and are turned down in `choose`.
 */
async function findCustomers(): Promise<Candidate[]> {
  const found = await listAccountsApi();
  return found
    .filter(({ status }) => status === 'ACTIVE')
    .map(({ id, name }) => ({ label: name, value: id }));
}
