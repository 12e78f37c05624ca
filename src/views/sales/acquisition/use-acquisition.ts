/*
 * Sets up the state behind a desktop page of acquisition: a filtered list, a drawer for the open
 * record and a dialog for its steps. All three run their requests through one shared work object,
 * which guards against leaving, reports failures and blocks when an outcome is unknown. A step
 * goes from the dialog through command to work.write; on success the dialog closes, the list
 * settles and an open drawer is read again. The address may name a record to open, which is
 * followed on mounting and when it changes.
 */
import { computed, onMounted, ref } from 'vue';
import { useRoute } from 'vue-router';

import {
  getAcquisitionRecordApi,
  listAcquisitionRecordsApi,
} from '@/api/sales/acquisition-records';
import type {
  AcquisitionMode,
  AcquisitionPage,
  AcquisitionRecords,
} from '@/api/sales/acquisition-records';
import { acquisitionRowActions } from '@/api/sales/acquisition-rules';
import { describeMarketingFailure } from '@/api/sales/marketing-rules';
import { useAssignmentMembers } from '@/records/sales';
import { useListLink } from '@/records/desktop/use-list-link';
import { OutdatedRow, usePageWork } from '@/records/desktop/use-page-work';
import type { PagePart } from '@/records/desktop/use-page-work';
import { useQueriedList } from '@/records/desktop/use-queried-list';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { usePageTools } from '@/records/use-page-tools';
import type { PageFeedback } from '@/shared/empty-state';
import { asUuid } from '@/shared/random';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

/**
 * With the defaults it covers any mode, for components that serve more than one page.
 */
export type Acquisition<
  M extends AcquisitionMode = AcquisitionMode,
  F extends object = object,
> = ReturnType<typeof useAcquisition<M, F>>;

/**
 * Selects the page whose permissions and navigation usePageTools provides.
 */
const ACQUISITION_PATHS: Readonly<Record<AcquisitionMode, string>> = {
  imports: '/sales/lead-imports',
  inbound: '/sales/inbound',
  sources: '/sales/inbound-sources',
};
const OUTDATED_TEXT = '权限或状态已变更，请刷新。';
export const SAVED_TEXT = '操作已保存，请按最新资料继续。';

const emptyFilters = () => ({ keyword: '', sourceId: '', status: '' });

/** What the desktop pages of sources, submissions and imports share: list, open record, dialog. */
export function useAcquisition<M extends AcquisitionMode, F extends object = object>(
  mode: M,
  options: {
    /** What can be typed into the drawer */
    form?: Pick<
      Parameters<typeof useRecordDrawer<AcquisitionRecords[M], F>>[0],
      'emptyForm' | 'findSame' | 'formOf' | 'labels' | 'onOpened'
    >;
    /**
     * Required from each page, unlike the form and the further parts.
     */
    loadPanels: () => Promise<unknown>;
    /** What else opens over the list */
    parts?: () => readonly PagePart[];
  },
) {
  type R = AcquisitionRecords[M];
  const route = useRoute();
  const { granted, open: openRoute } = usePageTools(ACQUISITION_PATHS[mode]);
  const members = useAssignmentMembers();
  const canCreate = ref(false);
  /** Whether the record shows that the step of the dialog was done */
  let isDone: ((fresh: R) => boolean | Promise<boolean>) | undefined;

  const membersWarning = computed(() =>
    members.unavailable.value ? '人员目录暂不可用，不能新建接入或确认导入负责人。' : '',
  );
  const work = usePageWork({
    describeRead: describeMarketingFailure,
    describeWrite: describeMarketingFailure,
    // Passed as functions, here and for the parts, because list, drawer and action are declared
    // further down and need work themselves. Called during this setup step, they would fail.
    list: () => list,
    loadPanels: options.loadPanels,
    openText: '本次提交结果需刷新确认，请勿重复提交。',
    parts: () => [action, drawer, ...(options.parts?.() ?? [])],
  });
  const list = useQueriedList({
    emptyFilters,
    // Names of members are requested along with the records but not awaited, so a slow or failing
    // directory does not hold up the list.
    fetch({ sourceId, status, ...query }): Promise<AcquisitionPage<R>> {
      void members.load();
      return listAcquisitionRecordsApi(mode, {
        ...query,
        ...(mode === 'imports' && { state: status }),
        ...(mode === 'inbound' && { status, ...(sourceId && { sourceId }) }),
      });
    },
    // Without a current answer nothing says that creating is allowed, so the permission is
    // withdrawn.
    onFailed: () => (canCreate.value = false),
    onLoaded: (answer) => (canCreate.value = answer.canCreate === true),
    work,
  });
  // Drawer and dialog share how a record is read, identified and compared, so both judge by the
  // same version, the time of the last update.
  const subject = {
    idOf: ({ id }: R) => id,
    read: (id: string) => getAcquisitionRecordApi(mode, id),
    refusal: OUTDATED_TEXT,
    versionOf: ({ updatedAt }: R) => updatedAt,
    work,
  };
  const drawer = useRecordDrawer<R, F>({
    ...options.form,
    ...subject,
    // Viewing is always allowed. Editing is refused only where the record has a "manage" flag that
    // is off; a record without that flag passes.
    allows: (record, edit) => !edit || !('manage' in record) || record.manage,
  });
  const action = useRecordAction<R, string>({
    ...subject,
    drawer,
    // Without a fresh record, or before any step was sent, nothing counts as done.
    isDone: (_key, fresh) => fresh !== undefined && isDone !== undefined && isDone(fresh),
    // Decisions on rows are offered in the open batch, everything else in the list.
    offered: (record) => [
      ...acquisitionRowActions(mode, record),
      ...('canDecide' in record && record.canDecide ? [{ key: 'row' }] : []),
    ],
    // Runs on the record as just read, before the step begins; throwing here turns the step down
    // as outdated.
    onStart(key, fresh) {
      if (key === 'state' && isSwitched(fresh)) throw new OutdatedRow(OUTDATED_TEXT);
    },
  });
  const notices = computed((): PageFeedback[] => [
    { key: 'members', message: membersWarning.value, type: 'warning' },
    {
      key: 'blocked',
      message: work.blocked.value
        ? '提交结果需刷新确认；系统不会自动重发。请刷新后查看批次或处理回执。'
        : '',
      top: true,
      type: 'warning',
    },
  ]);

  const link = useListLink({ follow: followLink, keys: ['focus'] });
  // Started during setup, while the link in the address waits for mounting, since it opens the
  // drawer.
  void list.load(1);
  onMounted(followLink);

  return {
    action,
    canCreate,
    command,
    download,
    drawer,
    granted,
    list,
    members,
    membersWarning,
    mode,
    notices,
    // Guarded, so unsaved input is asked about first; only then is the work reset and the other
    // page opened.
    openPage: (path: string, query: Record<string, string> = {}) =>
      work.guarded(() => {
        work.reset();
        return openRoute({ path, query });
      }),
    work,
  };

  /** A colleague was faster: what was chosen as "停用" would switch the source on again. */
  function isSwitched(fresh: R): boolean {
    // The open record goes before the row of the list. If it shows enabled and the fresh one is
    // not, the step was chosen on an outdated view. If neither is at hand there is nothing to
    // compare, and the step goes on.
    const shown = drawer.record.value ?? list.items.value.find(({ id }) => id === fresh.id);
    return (
      'enabled' in fresh &&
      shown !== undefined &&
      'enabled' in shown &&
      shown.enabled !== fresh.enabled
    );
  }

  /** Once followed, the link leaves the address, so that it can be followed again. */
  function followLink() {
    // Anything that is not a UUID is ignored and stays in the address.
    const focus = asUuid(route.query.focus);
    if (!focus) return;
    void link.leave();
    void drawer.show(focus, false);
  }

  /** A step of the dialog. Afterwards list and open record show what became of it. */
  async function command(
    send: (isCurrent: () => boolean) => Promise<unknown>,
    shows: (fresh: R) => boolean | Promise<boolean>,
  ): Promise<void> {
    // Stored before sending, because the check of a lost answer asks isDone whether the step took
    // effect. It stays until the next command replaces it.
    isDone = shows;
    // If the write did not succeed, the dialog stays open with what was typed.
    if (!(await work.write(send))) return;
    action.clear();
    // The drawer is read again only if the list has settled and the drawer is still open.
    if ((await work.settle(SAVED_TEXT)) && drawer.open.value) await drawer.goOn();
  }

  // Fetches a file and hands it to the browser under the given name. It counts as saving while it
  // runs, so a second click meanwhile does nothing.
  async function download(fileName: string, read: () => Promise<ArrayBuffer>): Promise<void> {
    if (work.busy.value) return;
    // Clears the message of an earlier attempt.
    work.report('');
    await work.whileSaving(async (isHere) => {
      try {
        const bytes = await read();
        // If the user has moved on meanwhile, the file is dropped, and a failure below goes
        // unreported.
        if (isHere()) saveDownloadedFile(new Blob([bytes]), fileName);
      } catch (error) {
        // Reported as a failed read: a download changes nothing, so no outcome is left to check.
        if (isHere()) work.reportRead(error);
      }
    });
  }
}
