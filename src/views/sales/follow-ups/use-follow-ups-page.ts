/*
 * Assembles the follow-ups page around one chosen record. The subject list holds the choice, the
 * parts read it through getters, and the page's work ties them together with functions that clear
 * their input and open panels. A change of record goes through select, in the order restart, key,
 * timeline. Links end in follow, which looks for the linked record in the list; saving goes from
 * submit through save and, on success, back into the timeline.
 */
import { computed, ref, shallowRef } from 'vue';

import { plainRecordId } from '@/api/path-segment';
import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import type { FollowUpRecord } from '@/api/sales/follow-up-operations';
import { answeredWrites } from '@/api/failures/writes';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { bumpUiEpoch } from '@/records/page-bridge';
import { useAssignmentMembers } from '@/records/sales';
import { useListLink } from '@/records/desktop/use-list-link';
import { usePageTools } from '@/records/use-page-tools';
import { usePageWork } from '@/records/desktop/use-page-work';

import { useFollowUpForm } from './follow-up-form';
import { canWriteFollowUpSubject, followUpSubjectKey, isSubjectType } from './follow-up-subjects';
import { useFollowUpAnalysis } from './use-follow-up-analysis';
import { useFollowUpCommunications } from './use-follow-up-communications';
import { useFollowUpTimeline } from './use-follow-up-timeline';
import { useFollowUpWrites } from './use-follow-up-writes';
import { useOriginProgress } from './use-origin-progress';
import { useRequirementDocument } from './use-requirement-document';
import { useSubjectList } from './use-subject-list';

export type FollowUpsPage = ReturnType<typeof useFollowUpsPage>;

const PAGE = '/sales/follow-ups';
const LINK_KEYS = ['subjectType', 'subjectId', 'customerDocId'] as const;
const OUT_OF_REACH_TEXT = '链接中的记录不在列表中，可能已变更或不在当前权限范围。';
const question = (step: string): [string] => [`放弃尚未保存的跟进或沟通草稿并${step}？`];

/** One record at a time: what was agreed with it, and a new follow-up. */
export function useFollowUpsPage(loadPanels: () => Promise<unknown>) {
  const page = usePageTools(PAGE);
  const { route, router, single } = page;
  const members = useAssignmentMembers();
  const list = useSubjectList();
  const { chosen, chosenKey } = list;
  const form = useFollowUpForm();
  const maintains = () => page.maintain(PAGE);
  const subjectOpen = computed(() => chosen.value !== undefined);
  const writable = computed(() => canWriteFollowUpSubject(chosen.value, maintains()));

  // Wired with functions because the parts named here are created further down: timeline,
  // requirement, analysis and communications are constants, and reading them before their lines
  // have run would throw.
  const work = usePageWork({
    describeRead: describeCustomerOperationFailure,
    describeWrite: describeCustomerOperationFailure,
    keepsWrites: true,
    list: () => timeline,
    loadPanels,
    parts: () => [
      { clear: form.reset, dirty: form.dirty, open: subjectOpen, reread: () => findWritten() },
      { clear: () => (files.value = undefined) },
      { clear: requirement.close },
      { clear: () => analysis.clear() },
      { clear: () => communications.clear() },
    ],
    questions: { drop: question('切换对象'), leave: question('离开') },
    recordKeys: LINK_KEYS,
  });
  const timeline = useFollowUpTimeline({
    members,
    // The record leaves the list first. select is not awaited, but its restart runs synchronously,
    // so the report comes after it.
    onGone(subject, text) {
      list.drop(subject);
      void select('');
      work.report(text);
    },
    report: work.report,
    subject: () => chosen.value,
  });
  const progress = useOriginProgress(() => chosen.value);
  const communications = useFollowUpCommunications({
    form,
    subject: () => chosen.value,
    writable: () => writable.value,
  });
  const analysis = useFollowUpAnalysis({
    chooseActivity: communications.chooseActivity,
    form,
    subject: () => chosen.value,
    timeline,
    work,
    writable: () => writable.value,
  });

  const linkedDocument = ref({ customerId: '', documentId: '' });
  const requirement = useRequirementDocument({
    linked: () => linkedDocument.value,
    panelsReady: work.panelsReady,
    subject: () => chosen.value,
  });
  const link = useListLink({ follow: () => void follow(), keys: LINK_KEYS });

  /** Whose attachments are open: the record's own, or those of one follow-up */
  const files = shallowRef<'subject' | FollowUpRecord>();
  let writesBefore = 0;

  const { findWritten, save, toggleDeleted } = useFollowUpWrites({
    author: () => members.selfId.value,
    form,
    onSaved: () => analysis.clear(),
    onSourceChanged: (id) => void communications.open(id),
    onSourceGone: communications.release,
    onToggle: () => (files.value = undefined),
    subject: () => chosen.value,
    timeline,
    work,
    writable: () => writable.value,
  });

  useLastingPage();
  onReturn(() => void comeBack());
  void refresh();

  return {
    analysis,
    choose,
    closeFiles,
    communications,
    convert,
    convertible: computed(
      () =>
        writable.value &&
        chosen.value?.subjectType === 'CUSTOMER' &&
        page.maintain('/sales/opportunities'),
    ),
    files,
    form,
    list,
    maintains,
    members,
    openFiles,
    openLead,
    opensLeads: () => page.granted('/sales/leads'),
    progress,
    question,
    refresh,
    refreshTimeline,
    requirement,
    save,
    select,
    submit,
    timeline,
    toggleDeleted,
    work,
    writable,
  };

  /** Reads anew who can be followed up; only a link still names one then. */
  async function refresh(): Promise<void> {
    // Not awaited: the choice is cleared synchronously, and the list can be read right away.
    void select('');
    void members.load();
    if (await readList()) await follow();
  }

  async function readList(how?: { returned: boolean }): Promise<boolean> {
    // When it is false, refresh and comeBack stop there; a failure has been reported by then.
    const stands = await list.load(how);
    if (list.failure.value) work.report(list.failure.value);
    return stands;
  }

  /** The record stays open, as long as it can be read. */
  async function comeBack(): Promise<void> {
    void members.load();
    if (!(await readList({ returned: true }))) return;
    // With the form went what was not confirmed.
    if (!form.dirty.value) work.blocked.value = false;
    // A record that is still chosen after the new reading of the list is read again without
    // select, so typed input is kept. With none chosen, a link in the address gets its turn.
    if (chosen.value) await Promise.all([timeline.load(), progress.load()]);
    else await follow();
  }

  async function follow(): Promise<void> {
    const { customerDocId, subjectId, subjectType } = route.query;
    const id = plainRecordId(single(subjectId)) ?? '';
    // A link without a usable id or type changes nothing, so the present choice stays.
    if (!id || !isSubjectType(subjectType)) return;
    // Set even when the record is already chosen, so a link to another document of the same
    // customer still gets through.
    linkedDocument.value = { customerId: id, documentId: single(customerDocId).trim() };
    const key = followUpSubjectKey({ subjectId: id, subjectType });
    // The record may be younger than the list.
    if (!list.find(key) && !list.loading.value) await readList();
    // Looked up again, since the list may have been read in between.
    const known = list.find(key) !== undefined;
    // An unknown record closes the one that is open, so the report does not stand beside a
    // different record. A record that is already open is not selected again, which would throw
    // away its input.
    if (key !== chosenKey.value) await select(known ? key : '');
    if (!known && !list.failure.value) work.report(OUT_OF_REACH_TEXT);
  }

  function choose(key: string): Promise<void> {
    return work.guarded(async () => {
      if (key === chosenKey.value) return;
      bumpUiEpoch('manual_drawer_close');
      // The reading of the follow-ups is not awaited, so the link is left without that delay.
      void select(key);
      await link.leave();
    });
  }

  /** Whatever was typed or open is gone. Resolves once the record's follow-ups were read. */
  async function select(key: string): Promise<void> {
    // The order matters: restart runs while the old record is still chosen, and timeline.open
    // reads the chosen record, so the key has to be set by then.
    work.restart();
    chosenKey.value = key;
    await timeline.open();
  }

  async function refreshTimeline(): Promise<void> {
    if (work.busy.value) return;
    // After a write without a confirmed outcome, a refresh becomes the check instead of a plain
    // reading.
    if (work.blocked.value) return work.check();
    work.report('');
    work.success.value = '';
    await Promise.all([timeline.load(), progress.load()]);
  }

  async function submit(): Promise<void> {
    const free = () => !work.busy.value && !work.blocked.value;
    // Evaluated again after mayFinish, which may wait for the user's answer while the form or the
    // work changes.
    const ready = () => form.confirmed.value && !form.fault() && free();
    if (!ready() || communications.busy.value) return;
    if (!(await communications.mayFinish()) || !ready()) return;
    // A failed save asks for a new confirmation, except when the attempt was kept: then the same
    // submit can send it again directly.
    if (!(await save()) && !form.attempt.value) form.confirmed.value = false;
  }

  async function openFiles(whose: 'subject' | FollowUpRecord): Promise<void> {
    // Remembered before the files open, so closeFiles can tell whether a write was answered
    // meanwhile.
    writesBefore = answeredWrites.value;
    if (await work.panelsReady()) files.value = whose;
  }

  /** A follow-up tells how many files it has. */
  function closeFiles() {
    const changed = writesBefore !== answeredWrites.value;
    if (changed && files.value !== 'subject') void timeline.load();
    files.value = undefined;
  }

  function convert({ id, subjectId }: FollowUpRecord) {
    const query = { customerId: subjectId, newFromFollowUp: id };
    return router.push({ path: '/sales/opportunities', query });
  }

  function openLead(): Promise<void> {
    // Taken before the question, so the lead that opens is the one chosen at the time of the call.
    const id = chosen.value?.subjectId;
    return work.guarded(
      () => page.openRecord('/sales/leads', id),
      ['放弃尚未提交的跟进内容并前往线索详情？'],
    );
  }
}
