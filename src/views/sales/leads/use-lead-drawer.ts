import { computed, reactive, ref, shallowRef } from 'vue';

import { fetchRecordPeopleApi } from '@/api/record-people';
import type { OwnerHistoryEntry } from '@/api/sales/customer-operations';
import { validateLeadFields } from '@/api/sales/lead-rules';
import { getLeadOwnerHistoryApi, getLeadRecordApi } from '@/api/sales/leads';
import type { LeadFields, LeadRecord } from '@/api/sales/leads';
import { keepTyped } from '@/records/keep-typed';
import type { AssignmentMembers } from '@/records/sales';

import type { LeadNames } from './use-lead-names';
import type { LeadWork } from './use-lead-work';

export type LeadDrawer = ReturnType<typeof useLeadDrawer>;

const emptyLeadFields = (): LeadFields => ({
  companyName: '',
  contactName: '',
  intention: '',
  name: '',
  sourceNote: '',
});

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
  const open = ref(false);
  const mode = ref<'create' | 'edit' | 'view'>('view');
  const record = shallowRef<LeadRecord>();
  const form = reactive(emptyLeadFields());
  const saved = shallowRef(emptyLeadFields());
  /** Whom a new lead goes to. */
  const owner = ref<'self' | 'unassigned'>('self');
  const history = shallowRef<readonly OwnerHistoryEntry[]>([]);
  const historyWarning = ref('');

  const formError = computed(() => validateLeadFields(form));
  const dirty = computed(() => {
    if (!open.value || mode.value === 'view') return false;
    const typed = Object.entries(saved.value).some(
      ([key, value]) => form[key as keyof LeadFields] !== value,
    );
    return typed || (mode.value === 'create' && owner.value !== 'self');
  });

  return {
    clear,
    create,
    dirty,
    form,
    formError,
    history,
    historyWarning,
    mode,
    open,
    owner,
    record,
    reread,
    settle,
    show,
  };

  function clear() {
    open.value = false;
    drop();
  }

  function drop() {
    mode.value = 'view';
    record.value = undefined;
    history.value = [];
    historyWarning.value = '';
    owner.value = 'self';
    fill(emptyLeadFields());
  }

  function create() {
    work.reset();
    work.failure.value = '';
    mode.value = 'create';
    open.value = true;
  }

  /** The typed text is saved, and stays in view until the list and the lead are read again. */
  function settle() {
    saved.value = { ...form };
    owner.value = 'self';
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
    open.value = !hidden;
    if (shown) {
      hold(shown, edit);
      history.value = shownHistory;
    }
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
        if (!hidden) void readHistory(fresh, isCurrent);
      } catch (error) {
        if (isCurrent()) drop();
        throw error;
      }
    });
    return read ? record.value : undefined;
  }

  function hold(next: LeadRecord, edit: boolean) {
    record.value = next;
    mode.value = edit && writes() && next.actions.edit ? 'edit' : 'view';
    fill(fieldsOf(next));
  }

  /** The lead as it is now, below what was typed. */
  async function reread(): Promise<string | undefined> {
    const before = record.value;
    if (!before) return undefined;
    const fresh = await getLeadRecordApi(before.lead.id);
    if (record.value !== before || fresh.lead.updatedAt === before.lead.updatedAt) return undefined;
    const latest = fieldsOf(fresh);
    const changed = keepTyped({ base: saved.value, form, labels: FIELD_LABELS, latest });
    record.value = fresh;
    saved.value = latest;
    return changed;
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

  function fill(fields: LeadFields) {
    Object.assign(form, fields);
    saved.value = fields;
  }
}

function fieldsOf({ control, lead }: LeadRecord): LeadFields {
  const { companyName = '', contactName = '', intention = '', sourceNote = '' } = control;
  return { companyName, contactName, intention, name: lead.name, sourceNote };
}
