/*
 * Joins the parts of the leads page and settles what happens between them: the first reads,
 * following a focused lead, refreshing, row actions and notices. All parts share one work object
 * with the busy, blocked, failure and success state. They are built in order of need: work, then
 * list and drawer, then the writer over both, then the form, action and conversion that write
 * through it. Each list that loads runs dropMissing, which clears an open lead that no longer
 * belongs there.
 */
import { computed, ref, watch } from 'vue';

import type { LeadRowAction } from '@/api/sales/lead-rules';
import type { LeadRecord } from '@/api/sales/leads';
import { canAccessPath } from '@/framework/access/crm-visibility';
import { onReturn } from '@/framework/kept-page';
import type { PageFeedback } from '@/shared/empty-state';
import { useAssignmentMembers } from '@/records/sales';
import { usePageTools } from '@/records/use-page-tools';
import { useRecordFocus } from '@/records/desktop/use-record-focus';

import { visibleLeadActions } from './lead-actions';
import { useLeadAction } from './use-lead-action';
import { useLeadBulkDelete } from './use-lead-bulk-delete';
import { useLeadConversion } from './use-lead-conversion';
import { useLeadDrawer } from './use-lead-drawer';
import { useLeadFiles } from './use-lead-files';
import { useLeadForm } from './use-lead-form';
import { useLeadList } from './use-lead-list';
import { useLeadNames } from './use-lead-names';
import { useLeadWork } from './use-lead-work';
import { useLeadWrite } from './use-lead-write';

export type LeadsPage = ReturnType<typeof useLeadsPage>;

const PAGE_PATH = '/sales/leads';

/** Everything on the leads page: the list, the open lead, and what can be done with both. */
export function useLeadsPage(loadPanels: () => Promise<unknown>) {
  const { granted, maintain, onThisPage, open } = usePageTools(PAGE_PATH);
  const { clearFocus, focusId } = useRecordFocus();
  const members = useAssignmentMembers();
  const names = useLeadNames(members);
  // A function rather than a value, so each caller reads the id as it stands at that moment.
  const selfId = () => members.selfId.value;
  const writes = () => maintain(PAGE_PATH);
  const helpTab = ref('general');

  const work = useLeadWork({
    // list and the parts below are declared after work, so they are passed as functions; calling
    // either before this set-up is done would throw.
    list: () => list,
    loadPanels,
    parts: () => [action, conversion, drawer, form],
  });
  const list = useLeadList({ names, onLoaded: dropMissing, selfId, work });
  const drawer = useLeadDrawer({ members, names, work, writes });
  const writer = useLeadWrite({ closeDialogs, drawer, focusId: () => focusId.value, list, work });
  // The right to maintain the page and the last list answer must both agree. Before the first
  // answer rights is undefined, which gives false.
  const mayCreate = () => writes() && list.rights.value?.canCreate === true;
  const form = useLeadForm({ drawer, mayCreate, selfId, work, writer });
  const action = useLeadAction({ drawer, members, work, writer });
  const conversion = useLeadConversion({ drawer, work, writer });
  const bulk = useLeadBulkDelete({ list, work, writes });
  const files = useLeadFiles(work);

  const notices = computed((): PageFeedback[] => [
    {
      key: 'names',
      message: names.failed.value
        ? '部分人员姓名暂不可用；目录恢复后刷新姓名，线索权限仍由服务端核验。'
        : '',
      type: 'warning',
    },
    { key: 'files', message: list.failed.value ? '' : files.failure.value, type: 'warning' },
    {
      key: 'blocked',
      // A failed list tells by itself what to do.
      message:
        work.blocked.value && !list.failed.value
          ? '提交结果或权限未确认，请刷新范围后再维护；不会自动重试。'
          : '',
      top: true,
      type: 'warning',
    },
  ]);

  // None of these three waits for another. A focused lead may open before the list has come, and
  // dropMissing spares it because its id equals focusId.
  void list.start();
  void files.start();
  void showFocused();
  // A focus that changes while the user is on another page is passed over here; onReturn below
  // shows it when they come back.
  watch(focusId, () => onThisPage() && work.guarded(showFocused));
  // The link that was followed last may be followed again, or its lead was left open.
  onReturn(() => void showFocused());
  // The bulk part is not read with the page but each time its help tab is picked.
  watch(helpTab, (tab) => tab === 'bulk' && bulk.read());

  return {
    act,
    action,
    bulk,
    close,
    conversion,
    drawer,
    files,
    form,
    granted,
    helpTab,
    list,
    mayCreate,
    members,
    names,
    notices,
    openPage,
    refresh,
    renew,
    visibleActions,
    work,
    writer,
    writes,
  };

  async function showFocused() {
    if (focusId.value) await drawer.show(focusId.value);
  }

  /** A lead that was closed by hand does not open again when the user comes back to the page. */
  async function close(): Promise<void> {
    await work.close();
    // The drawer may still be open after work.close, and then the focus has to stay with the lead
    // that is in view.
    if (!drawer.open.value && focusId.value) await clearFocus();
  }

  // The writer receives this before the three parts exist. It calls it only when a write settles,
  // and by then they are set.
  function closeDialogs() {
    action.clear();
    form.clear();
    conversion.close();
  }

  /** A lead that a link opened need not be on the page of the list. */
  function dropMissing() {
    const leadId = drawer.record.value?.lead.id;
    // A lead stays open while it is listed or is the focused one; without an open lead there is
    // nothing to drop.
    if (!leadId || list.has(leadId) || focusId.value === leadId) return;
    // What a colleague has done meanwhile takes nothing that was typed.
    if (action.open.value || conversion.open.value || drawer.dirty.value) return;
    work.reset();
    work.success.value = '该线索已离开当前查询或可访问范围，详情已清除。';
  }

  function refresh(): Promise<void> {
    // Taken before the list is read, because dropMissing may clear the drawer during that read.
    const leadId = drawer.record.value?.lead.id;
    return work.guarded(async () => {
      // The file rights are asked for again only if their last read failed, and the list does not
      // wait for them.
      if (files.failure.value) void files.start();
      if (!leadId) work.reset();
      const stands = await list.load();
      // The lead is read again only when the list stands and still has it, or when a link focused
      // it. One that dropped out of both is not reopened.
      if (stands && leadId && (list.has(leadId) || focusId.value === leadId)) {
        await drawer.show(leadId);
      }
    });
  }

  /** After a change beside the form, which keeps what is typed into it. */
  function renew(): Promise<unknown> {
    // A rejected read ends here as undefined, so callers can await this without a catch of their
    // own.
    return drawer.reread().catch(() => undefined);
  }

  function visibleActions(record: LeadRecord): LeadRowAction[] {
    return visibleLeadActions(record, {
      customers: canAccessPath('/sales/customers'),
      followUps: canAccessPath('/sales/follow-ups'),
      writes: writes(),
    });
  }

  // Two keys leave for other pages, convert starts the conversion, and every other key goes to the
  // action part. All of it runs inside work.guarded.
  function act(record: LeadRecord, key: LeadRowAction['key']): Promise<void> {
    const { convertedCustomerId, id } = record.lead;
    return work.guarded(() => {
      if (key === 'followup') {
        return openPage('/sales/follow-ups', { subjectId: id, subjectType: 'LEAD' });
      }
      if (key === 'customer') {
        return openPage('/sales/customers', { entityId: convertedCustomerId ?? '' });
      }
      return key === 'convert' ? conversion.start(record) : action.start(record, key);
    });
  }

  // Has no guard of its own; act calls it from within work.guarded. The page is reset before the
  // new route opens.
  function openPage(path: string, query: Record<string, string> = {}): Promise<void> {
    work.reset();
    return open({ path, query });
  }
}
