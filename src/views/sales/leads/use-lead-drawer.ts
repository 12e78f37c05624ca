import { computed, ref, shallowRef } from 'vue';

import { fetchRecordPeopleApi } from '@/api/record-people';
import type { OwnerHistoryEntry } from '@/api/sales/customer-operations';
import { leadFieldsOf, validateLeadFields } from '@/api/sales/lead-rules';
import { findLeadDuplicatesApi, getLeadOwnerHistoryApi, getLeadRecordApi } from '@/api/sales/leads';
import type { LeadFields, LeadRecord } from '@/api/sales/leads';
import type { AssignmentMembers } from '@/records/sales';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

import { OUTDATED_TEXT } from './lead-actions';
import type { LeadNames } from './use-lead-names';
import type { LeadWork } from './use-lead-work';

export type LeadDrawer = ReturnType<typeof useLeadDrawer>;

const FIELD_LABELS: Record<keyof LeadFields, string> = {
  companyName: '企业名称',
  contactName: '联系人姓名',
  intention: '需求摘要',
  name: '线索名称',
  sourceNote: '来源说明',
};

const HISTORY_WARNING = '归属历史未完整加载；不影响有权的详情查询。';

/** One lead: read, edited, or filled in anew. */
export function useLeadDrawer(options: {
  members: AssignmentMembers;
  names: LeadNames;
  work: LeadWork;
  writes: () => boolean;
}) {
  const { members, names, work, writes } = options;
  const subject = {
    idOf: ({ lead }: LeadRecord) => lead.id,
    read: getLeadRecordApi,
    versionOf: ({ lead }: LeadRecord) => lead.updatedAt,
    work,
  };
  const drawer = useRecordDrawer<LeadRecord, LeadFields>({
    ...subject,
    allows: ({ actions }, edit) => !edit || (writes() && actions.edit === true),
    emptyForm: leadFieldsOf,
    findSame,
    formOf: leadFieldsOf,
    labels: FIELD_LABELS,
  });
  const { form, open, record } = drawer;
  const history = shallowRef<readonly OwnerHistoryEntry[]>([]);
  const historyWarning = ref('');
  /** Reads the lead once more that could not be read. */
  const retry = shallowRef<() => unknown>();

  const formError = computed(() => validateLeadFields(form));

  return {
    ...drawer,
    clear,
    formError,
    history,
    historyWarning,
    retry,
    settle,
    show,
    /** For the dialogs over it */
    subject: { ...subject, drawer, refusal: OUTDATED_TEXT },
  };

  function clear() {
    drawer.clear();
    history.value = [];
    historyWarning.value = '';
    retry.value = undefined;
  }

  /** The typed text is saved, and stays in view until the list and the lead are read again. */
  function settle() {
    drawer.fill({ ...form });
  }

  /**
   * Reads the lead, for a dialog also without the drawer. A lead that is shown already stays in
   * view meanwhile.
   */
  async function show(
    leadId: string,
    { edit = false, hidden = false } = {},
  ): Promise<LeadRecord | undefined> {
    const shown = open.value && record.value?.lead.id === leadId ? record.value : undefined;
    const shownHistory = history.value;
    work.reset();
    if (shown) {
      hold(shown, edit);
      history.value = shownHistory;
    }
    open.value = !hidden;
    const read = await work.read(async (isCurrent) => {
      try {
        const [fresh, panelsReady] = await Promise.all([
          getLeadRecordApi(leadId),
          work.panelsReady(),
        ]);
        if (!isCurrent()) return;
        if (!panelsReady) return clear();
        if (fresh.lead.id !== leadId) throw new Error('Another lead was answered');
        hold(fresh, edit);
        open.value = !hidden;
        if (!hidden) void readHistory(fresh, isCurrent);
      } catch (error) {
        if (isCurrent()) {
          clear();
          // The reason stands in it.
          open.value = !hidden;
          retry.value = () => show(leadId, { edit, hidden });
        }
        throw error;
      }
    });
    return read ? record.value : undefined;
  }

  function hold(next: LeadRecord, edit: boolean) {
    drawer.hold(next, Boolean(edit && writes() && next.actions.edit));
  }

  async function readHistory({ control, lead }: LeadRecord, isCurrent: () => boolean) {
    // Only to name who deleted the lead.
    if (control.deletedBy) void members.load();
    const [entries, people] = await Promise.allSettled([
      getLeadOwnerHistoryApi(lead.id),
      fetchRecordPeopleApi('LEAD', [lead.id], false, true),
    ]);
    if (!isCurrent()) return;
    if (entries.status === 'fulfilled') history.value = entries.value;
    if (people.status === 'fulfilled') names.add(people.value);
    const whole = entries.status === 'fulfilled' && people.status === 'fulfilled';
    historyWarning.value = whole ? '' : HISTORY_WARNING;
  }
}

/** New leads have no request id: whether one arrived shows among those of its name. */
async function findSame({ name }: LeadFields): Promise<string | undefined> {
  const { length } = await findLeadDuplicatesApi(name.trim());
  return length > 0 ? `可见范围内已有 ${length} 条同名线索，请先核对是否已经建立。` : undefined;
}
