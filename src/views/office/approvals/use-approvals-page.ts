/*
 * Joins lists, drawer, decision, handoff and the form for new applications into one page. The
 * parts don't know each other: after a write they call back, and this code reads the lists and the
 * open application again. Notices on changed tasks are set here, after that reading, because show
 * clears them. Links in the query open an application or the tenant's tasks, on arrival as well as
 * on return to the page.
 */
import { computed, onDeactivated, watch } from 'vue';

import { message } from '@/components/controls';
import { askToDrop } from '@/components/desktop/confirm';
import { askBeforeUnload } from '@/framework/before-unload';
import { beforeTabCloses, onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { useUserStore } from '@/framework/stores';
import { hasAdminRole } from '@/framework/access/admin-role';
import { onBackFromLink } from '@/records/desktop/on-back-from-link';
import { usePageTools } from '@/records/use-page-tools';
import { asUuid } from '@/shared/random';

import {
  approvalAbilities,
  approvalRecordLink,
  APPROVALS_PATH,
  currentApprovalTask,
} from './approval-model';
import { explainHandledTask } from './approval-notices';
import { useApprovalDecision } from './use-approval-decision';
import { useApprovalDetail } from './use-approval-detail';
import { useApprovalHandoff } from './use-approval-handoff';
import { useApprovalLists } from './use-approval-lists';
import { useOfficeRequest } from './use-office-request';

/** Everything on the desktop page of applications and tasks. */
export function useApprovalsPage() {
  const user = useUserStore();
  const { dropQuery, granted, open, route, router } = usePageTools(APPROVALS_PATH);
  // Made a string so that it can be compared with the ids in applications and tasks; it is empty
  // while no user is known.
  const selfId = computed(() => String(user.userInfo?.userId ?? ''));
  const self = () => selfId.value;

  const lists = useApprovalLists({
    administrator: () => hasAdminRole(user.userInfo?.roles),
    selfId: self,
  });
  const detail = useApprovalDetail({
    // The same link opens it again.
    onClosed: () => void dropQuery(['instanceId']),
    selfId: self,
  });
  const decision = useApprovalDecision({
    detail,
    async reread(id, refusedTaskId) {
      const [reading] = await Promise.all([detail.show(id), lists.load()]);
      // No notice if the reading failed, no task was refused, or the user has opened something
      // else by now.
      if (!reading || !refusedTaskId || detail.openId.value !== id) return;
      const current = currentApprovalTask(reading.instance, reading.tasks);
      // The refused task is still the current one, so it wasn't handled by somebody else and the
      // failure had another cause.
      if (current?.id === refusedTaskId) return;
      detail.notice.value = explainHandledTask(reading, refusedTaskId, selfId.value);
    },
  });
  const handoff = useApprovalHandoff({
    onDone(text) {
      message.success(text);
      void lists.load();
      if (detail.openId.value) void detail.show(detail.openId.value);
    },
    async onStale(task) {
      void lists.load();
      // A handoff can start from a list with the drawer closed; then the task's application is
      // opened to explain what happened.
      const id = detail.openId.value || task.approvalInstanceId;
      const reading = await detail.show(id);
      // Opening or closing something during the read would put the notice on the wrong
      // application.
      if (detail.openId.value === id) {
        detail.notice.value = explainHandledTask(reading, task.id, selfId.value);
      }
    },
    selfId: self,
  });
  const request = useOfficeRequest({
    isListed: lists.holds,
    async onAnswered({ id }) {
      lists.tab.value = 'mine';
      // Cleared here as well, because the lists do so only when the tab changes, and a filter left
      // on this tab could hide the new application.
      lists.keyword.value = '';
      lists.status.value = '';
      await Promise.all([lists.load(), detail.show(id)]);
    },
    onDoubt: lists.load,
  });

  /** To what the open application is about, for those who may see it */
  const recordLink = computed(() => {
    const { instance } = detail.reading.value ?? {};
    const link = instance && approvalRecordLink(instance);
    // No link is offered to a page that the user has no access to.
    return link && granted(link.location.path) ? link : undefined;
  });

  watch([() => route.query.instanceId, () => route.query.scope], openLinked, { immediate: true });
  void lists.load();

  // Typed text waits in the page; its dialogs would lie over the next one.
  useLastingPage();
  // Asks only if text would be lost; with none the first part is true and the tab closes at once.
  beforeTabCloses(() => !holdsText() || askToDrop('放弃尚未提交的申请或审批意见？'));
  askBeforeUnload(holdsText);
  onDeactivated(closeAll);
  onBackFromLink(['instanceId'], closeAll);
  onReturn(() => {
    void lists.renew();
    // The query may be the same as before, and then the watch above stays silent.
    openLinked();
  });
  onWindowReturn(() => void lists.renew());

  return {
    abilities: computed(approvalAbilities),
    closeAll,
    decision,
    detail,
    handoff,
    lists,
    open: computed(() => detail.openId.value !== '' || handoff.open.value || request.open.value),
    openRecord,
    recordLink,
    request,
    selfId,
  };

  /** Also in a dialog that was closed: it comes back with it. */
  function holdsText(): boolean {
    // Reads the forms rather than whether a dialog is open. The handoff's reason is not among
    // them.
    const { businessId, summary, title } = request.form;
    return [businessId, decision.form.comment, summary, title].some((text) => text.trim() !== '');
  }

  /** Back from there leads to the application again. */
  async function openRecord(): Promise<void> {
    const link = recordLink.value;
    if (!link) return;
    // The id goes into the current history entry before leaving, so going back finds it in the
    // address and opens the drawer again.
    await router.replace({ query: { ...route.query, instanceId: detail.openId.value } });
    await open(link.location);
  }

  function closeAll() {
    // Before the drawer, because a failed decision rereads only while openId is set. The drawer's
    // own read is then stopped by its close, but the lists still load.
    decision.close();
    handoff.close();
    request.close();
    detail.close();
  }

  function openLinked() {
    const id = asUuid(route.query.instanceId);
    if (id) void detail.show(id);
    if (route.query.scope !== 'tenant') return;
    // On a first visit the tenant's tasks are not read yet, so the tab is only noted and opens
    // once it is offered.
    lists.show('handoff');
    // Removed once used, or each later return to the page would force this tab again.
    void dropQuery(['scope']);
  }
}
