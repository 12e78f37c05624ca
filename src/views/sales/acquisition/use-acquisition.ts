import { computed, onMounted, ref, shallowRef } from 'vue';
import { useRoute } from 'vue-router';

import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { getAcquisitionRecordApi } from '@/api/sales/acquisition-records';
import type { AcquisitionMode, AcquisitionRecords } from '@/api/sales/acquisition-records';
import { acquisitionRowActions } from '@/api/sales/acquisition-ui';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import type { PageFeedback } from '@/shared/crm-state';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';
import { useAssignmentMembers, useListLink } from '@/records/sales';
import { useSalesPage } from '@/records/use-sales-page';
import { KnownReason, TOOK_EFFECT } from '@/records/use-page-work';
import type { Reread } from '@/records/use-page-work';

import { useAcquisitionList } from './use-acquisition-list';
import { SAVED_TEXT, useAcquisitionWork } from './use-acquisition-work';

export type Acquisition<M extends AcquisitionMode = AcquisitionMode> = ReturnType<
  typeof useAcquisition<M>
>;

const ACQUISITION_PATHS: Readonly<Record<AcquisitionMode, string>> = {
  imports: '/sales/lead-imports',
  inbound: '/sales/inbound',
  sources: '/sales/inbound-sources',
};
const OUTDATED_TEXT = '权限或状态已变更，请刷新。';

/** What the desktop pages of sources, submissions and imports share: list, open record, dialog. */
export function useAcquisition<M extends AcquisitionMode>(
  mode: M,
  options: {
    dirty?: () => boolean;
    loadPanels: () => Promise<unknown>;
    onReset?: () => void;
    /** A record is shown now; what was typed since goes into it when it is read after a write. */
    onShow?: (record: AcquisitionRecords[M]) => void;
    /** Finds out what became of the open form. Answers what others changed, if anything. */
    reread?: () => Promise<string | undefined> | undefined;
  },
) {
  type R = AcquisitionRecords[M];
  const route = useRoute();
  const { granted, open: openRoute } = useSalesPage(ACQUISITION_PATHS[mode]);
  const members = useAssignmentMembers();

  /** What the drawer is open for */
  const task = ref<'create' | 'edit' | 'view'>();
  const record = shallowRef<R>();
  /** What the dialog is open for, and on which record */
  const action = ref('');
  const subject = shallowRef<R>();
  const reason = ref('');
  /** Of the input in the dialog */
  const fault = ref('');
  const helpTab = ref('general');
  /** Whether the record shows that the step of the dialog was done */
  let isDone: ((fresh: R) => boolean) | undefined;

  const membersWarning = computed(() =>
    members.unavailable.value ? '人员目录暂不可用，不能新建接入或确认导入负责人。' : '',
  );
  const work = useAcquisitionWork({
    dirty: () => options.dirty?.() ?? false,
    list: () => list,
    loadPanels: options.loadPanels,
    onReset: clear,
    open: () => task.value !== undefined,
    reread: () => (action.value ? rereadSubject() : (options.reread?.() ?? rereadRecord())),
  });
  const list = useAcquisitionList(mode, {
    onLoaded: () => void members.load(CRM_TAKEOVER_CONFIG),
    work,
  });
  const feedback = computed((): PageFeedback[] =>
    [
      { key: 'failure', message: work.failure.value, type: 'error' as const },
      { key: 'success', message: work.success.value, type: 'success' as const },
      { key: 'members', message: membersWarning.value, type: 'warning' as const },
      {
        key: 'blocked',
        message: work.blocked.value
          ? '提交结果需刷新确认；系统不会自动重发。请刷新后查看批次或处理回执。'
          : '',
        top: true,
        type: 'warning' as const,
      },
    ].filter(({ message }) => message),
  );

  const link = useListLink({ follow: followLink, keys: ['focus'] });
  onMounted(() => {
    void list.load(1);
    void followLink();
  });

  return {
    action,
    closeAction,
    command,
    create,
    download,
    fault,
    feedback,
    granted,
    helpTab,
    hold,
    list,
    members,
    membersWarning,
    mode,
    openPage: (path: string) =>
      work.guarded(() => {
        work.reset();
        return openRoute(path);
      }),
    reason,
    record,
    show,
    start,
    subject,
    task,
    work,
  };

  function clear() {
    task.value = undefined;
    record.value = undefined;
    clearAction();
    options.onReset?.();
  }

  function clearAction() {
    action.value = '';
    subject.value = undefined;
    reason.value = '';
    fault.value = '';
    isDone = undefined;
  }

  /** Once followed, the link leaves the address, so that it can be followed again. */
  async function followLink() {
    const { focus } = route.query;
    if (typeof focus !== 'string' || !/^[\da-f-]{36}$/i.test(focus)) return;
    void link.leave();
    await show(focus);
  }

  async function create(): Promise<boolean> {
    work.reset();
    work.failure.value = '';
    if (!(await work.panelsReady())) return false;
    task.value = 'create';
    return true;
  }

  async function show(id: string, wanted: 'edit' | 'view' = 'view'): Promise<void> {
    work.reset();
    await work.read(async (isCurrent) => {
      const [fresh, ready] = await Promise.all([
        getAcquisitionRecordApi(mode, id),
        work.panelsReady(),
      ]);
      if (isCurrent() && ready) hold(fresh, wanted);
    });
  }

  function hold(next: R, wanted: 'edit' | 'view' = 'view') {
    record.value = next;
    task.value = wanted;
    options.onShow?.(next);
  }

  /** Only what the service still allows on the record as it is now. */
  function start(id: string, key: string): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      await work.read(async (isCurrent) => {
        const [fresh, ready] = await Promise.all([
          getAcquisitionRecordApi(mode, id),
          work.panelsReady(),
        ]);
        expectOffered(fresh, key);
        if (!isCurrent() || !ready) return;
        subject.value = fresh;
        action.value = key;
      });
    });
  }

  /** Decisions on rows are offered in the open batch, everything else in the list. */
  function expectOffered(fresh: R, key: string) {
    const offered =
      key === 'row'
        ? 'canDecide' in fresh && fresh.canDecide
        : acquisitionRowActions(mode, fresh).some((entry) => entry.key === key);
    if (!offered) throw new KnownReason(OUTDATED_TEXT);
  }

  function closeAction() {
    if (!work.busy.value) clearAction();
  }

  /** A step of the dialog. Afterwards list and open record show what became of it. */
  function command(
    send: (isCurrent: () => boolean) => Promise<unknown>,
    shows: (fresh: R) => boolean,
    opens?: (error: unknown) => boolean,
  ): Promise<boolean> {
    fault.value = '';
    isDone = shows;
    return work.write(
      send,
      async () => {
        const isCurrent = work.isCurrent();
        clearAction();
        const stands = await work.settle(SAVED_TEXT);
        if (stands && isCurrent() && record.value) await work.read(async () => void rereadRecord());
      },
      { opens },
    );
  }

  async function rereadRecord(): Promise<string | undefined> {
    const before = record.value;
    if (!before) return undefined;
    const isCurrent = work.isCurrent();
    const fresh = await getAcquisitionRecordApi(mode, before.id);
    if (!isCurrent() || record.value !== before) return undefined;
    record.value = fresh;
    return fresh.updatedAt === before.updatedAt ? undefined : '';
  }

  async function rereadSubject(): ReturnType<Reread> {
    const before = subject.value;
    if (!before) return undefined;
    const isCurrent = work.isCurrent();
    const fresh = await getAcquisitionRecordApi(mode, before.id);
    if (!isCurrent()) return undefined;
    if (isDone?.(fresh)) return TOOK_EFFECT;
    try {
      expectOffered(fresh, action.value);
    } catch (error) {
      clearAction();
      throw error;
    }
    subject.value = fresh;
    return fresh.updatedAt === before.updatedAt ? undefined : '';
  }

  async function download(fileName: string, read: () => Promise<ArrayBuffer>): Promise<void> {
    if (work.busy.value) return;
    work.failure.value = '';
    await work.whileSaving(async (isHere) => {
      try {
        const bytes = await read();
        if (isHere()) saveDownloadedFile(new Blob([bytes]), fileName);
      } catch (error) {
        if (isHere()) work.report(describeMarketingFailure(error));
      }
    });
  }
}
