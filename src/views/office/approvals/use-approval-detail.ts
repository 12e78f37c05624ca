/*
 * Keeps the application that is open and what can be derived from it. show sets openId, reads the
 * application, its tasks and its handoffs together and stores them as one reading; rights, current
 * task and banner are computed from that. An empty openId means that nothing is open. notice takes
 * precedence in the banner, and show clears it, so a caller sets it only after show has resolved.
 */
import { computed, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { CRM_SILENT_CONFIG } from '@/api/request';
import {
  getApprovalApi,
  listApprovalHandoffsApi,
  listApprovalInstanceTasksApi,
} from '@/api/workflow/approvals';
import type { ApprovalHandoff } from '@/api/workflow/approvals';
import { useStep } from '@/records/use-step';

import { approvalAbilities, approvalRights, currentApprovalTask } from './approval-model';
import { explainApproverChange, explainLockedTask } from './approval-notices';
import type { ApprovalNotice, ApprovalReading } from './approval-notices';

const describe = failingWith('申请详情读取失败或不在权限范围，请关闭后重试。');

export type ApprovalDetail = ReturnType<typeof useApprovalDetail>;

/** The application that is open in the drawer, and what the user may do with it. */
export function useApprovalDetail(context: { onClosed: () => void; selfId: () => string }) {
  const { selfId } = context;
  const openId = ref('');
  const reading = shallowRef<ApprovalReading>();
  /** Why something that the user was about to do is done already. */
  const notice = shallowRef<ApprovalNotice>();
  const { busy: loading, failure, start: read, stop } = useStep({ describe });

  // Before anything is read this runs with no application and no tasks. selfId is a function, so a
  // change of user is picked up too.
  const rights = computed(() =>
    approvalRights(
      reading.value?.instance,
      reading.value?.tasks ?? [],
      selfId(),
      approvalAbilities(),
    ),
  );

  return {
    banner: computed(
      () =>
        notice.value ??
        explainLockedTask(reading.value, selfId(), rights.value, approvalAbilities()) ??
        explainApproverChange(reading.value, selfId()),
    ),
    close,
    currentTask: computed(
      () => reading.value && currentApprovalTask(reading.value.instance, reading.value.tasks),
    ),
    failure,
    loading,
    notice,
    openId,
    reading,
    rights,
    show,
  };

  /** What was read, unless it failed or something else was opened meanwhile. */
  async function show(id: string): Promise<ApprovalReading | undefined> {
    // Reading the same application again keeps the old reading in view; another one must not
    // appear under the new id.
    if (openId.value !== id) reading.value = undefined;
    openId.value = id;
    notice.value = undefined;
    const stands = await read(
      async (isCurrent) => {
        // Application and tasks are both required: if either fails, the whole reading fails.
        const [instance, tasks, handoffs] = await Promise.all([
          getApprovalApi(id),
          listApprovalInstanceTasksApi(id),
          // Without them the application can still be decided.
          listApprovalHandoffsApi(id, CRM_SILENT_CONFIG).catch((): ApprovalHandoff[] => []),
        ]);
        // An answer that arrives after something else was opened or closed is dropped here.
        if (!isCurrent()) return;
        // Guards against pairing an application with the tasks of another, since rights are worked
        // out from both.
        if (instance.id !== id || tasks.some((task) => task.approvalInstanceId !== id)) {
          throw new Error('Another application');
        }
        reading.value = { handoffs, instance, tasks };
      },
      (error) => {
        // A failed refresh also removes the earlier reading, and with it the rights based on it.
        // openId stays, so the drawer can show the failure.
        reading.value = undefined;
        failure.value = describe(error);
      },
    );
    return stands ? reading.value : undefined;
  }

  function close() {
    // A second close does nothing, so onClosed runs once for each opening.
    if (!openId.value) return;
    // Stopped first, so that a read still under way can't fill the drawer after it was emptied.
    stop();
    openId.value = '';
    reading.value = undefined;
    notice.value = undefined;
    context.onClosed();
  }
}
