import { computed, ref, shallowRef } from 'vue';

import { createCommunicationFollowUpApi } from '@/api/channels/communications';
import { plainRecordId } from '@/api/path-segment';
import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import {
  createFollowUpApi,
  listFollowUpsApi,
  setFollowUpDeletedApi,
} from '@/api/sales/follow-up-operations';
import type { FollowUpLifecycleEntry, FollowUpRecord } from '@/api/sales/follow-up-operations';
import { definiteFailureStatus } from '@/api/write-outcome';
import { answeredWrites } from '@/api/writes';
import { ask } from '@/components/desktop/confirm';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { bumpUiEpoch } from '@/records/page-bridge';
import { useAssignmentMembers } from '@/records/sales';
import { useListLink } from '@/records/use-list-link';
import { usePageTools } from '@/records/use-page-tools';
import { TOOK_EFFECT, usePageWork } from '@/records/use-page-work';
import type { Reread } from '@/records/use-page-work';
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

import { useFollowUpForm } from './follow-up-form';
import type { FollowUpAttempt } from './follow-up-form';
import { canWriteFollowUpSubject, followUpSubjectKey, isSubjectType } from './follow-up-subjects';
import { useFollowUpAnalysis } from './use-follow-up-analysis';
import { useFollowUpCommunications } from './use-follow-up-communications';
import { useFollowUpTimeline } from './use-follow-up-timeline';
import { useOriginProgress } from './use-origin-progress';
import { useRequirementDocument } from './use-requirement-document';
import { useSubjectList } from './use-subject-list';

export type FollowUpsPage = ReturnType<typeof useFollowUpsPage>;

const PAGE = '/sales/follow-ups';
const LINK_KEYS = ['subjectType', 'subjectId', 'customerDocId'] as const;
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

  const work = usePageWork({
    describeRead: describeCustomerOperationFailure,
    describeWrite: describeCustomerOperationFailure,
    keepsWrites: true,
    list: () => timeline,
    loadPanels,
    parts: () => [
      { clear: form.reset, dirty: form.dirty, open: subjectOpen, reread: findWritten },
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
    void select('');
    void members.load();
    if (await readList()) await follow();
  }

  async function readList(how?: { returned: boolean }): Promise<boolean> {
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
    if (chosen.value) await Promise.all([timeline.load(), progress.load()]);
    else await follow();
  }

  async function follow(): Promise<void> {
    const { customerDocId, subjectId, subjectType } = route.query;
    const id = plainRecordId(single(subjectId)) ?? '';
    if (!id || !isSubjectType(subjectType)) return;
    linkedDocument.value = { customerId: id, documentId: single(customerDocId).trim() };
    const key = followUpSubjectKey({ subjectId: id, subjectType });
    // The record may be younger than the list.
    if (!list.find(key) && !list.loading.value) await readList();
    if (key !== chosenKey.value) await select(list.find(key) ? key : '');
  }

  function choose(key: string): Promise<void> {
    return work.guarded(async () => {
      if (key === chosenKey.value) return;
      bumpUiEpoch('manual_drawer_close');
      void select(key);
      await link.leave();
    });
  }

  /** Whatever was typed or open is gone. Resolves once the record's follow-ups were read. */
  async function select(key: string): Promise<void> {
    work.restart();
    chosenKey.value = key;
    await timeline.open();
  }

  async function refreshTimeline(): Promise<void> {
    if (work.busy.value) return;
    if (work.blocked.value) return work.check();
    work.report('');
    work.success.value = '';
    await Promise.all([timeline.load(), progress.load()]);
  }

  async function submit(): Promise<void> {
    const free = () => !work.busy.value && !work.blocked.value;
    const ready = () => form.confirmed.value && !form.fault() && free();
    if (!ready() || communications.busy.value) return;
    if (!(await communications.mayFinish()) || !ready()) return;
    if (!(await save()) && !form.attempt.value) form.confirmed.value = false;
  }

  /**
   * After an open outcome nothing more is written until somebody has looked. A follow-up from a
   * communication is known by it, and can be sent again.
   */
  async function save(): Promise<FollowUpRecord | undefined> {
    const subject = chosen.value;
    const author = members.selfId.value;
    if (!subject || !writable.value || !author) return undefined;
    const attempt = form.attempt.value ?? {
      followUp: form.draft(subject, author),
      source: form.source.value,
    };
    let open = false;
    const saved = await work.write(
      () =>
        send(attempt).catch((error: unknown) => {
          open = definiteFailureStatus(error) === undefined;
          throw error;
        }),
      async () => {
        form.reset();
        analysis.clear();
        await timeline.load();
        // Also beside a failure to read it again.
        work.success.value = '跟进记录已建立。';
      },
    );
    if (saved) return saved.answer;
    form.attempt.value = open && attempt.source ? attempt : undefined;
    if (form.attempt.value) advise('提交未获确认，请核对并重试原提交，不会重复建立。');
    else if (open) {
      work.blocked.value = true;
      advise('提交未获确认，请先刷新动态核对，再决定重新建立。');
    }
    return undefined;
  }

  /** Whether the follow-up that is being written is among those of its record. */
  async function findWritten(): ReturnType<Reread> {
    const subject = chosen.value;
    const author = members.selfId.value;
    if (!subject || !author || !form.dirty.value) return undefined;
    const { content, occurredAt } = form.draft(subject, author);
    const written = (await listFollowUpsApi(subject)).some(
      (record) =>
        record.content === content &&
        record.ownerUserId === author &&
        Date.parse(record.occurredAt) === Date.parse(occurredAt),
    );
    return written ? TOOK_EFFECT : undefined;
  }

  function send({ followUp, source }: FollowUpAttempt): Promise<FollowUpRecord> {
    return source
      ? createCommunicationFollowUpApi(source.id, source.revision, followUp)
      : createFollowUpApi(followUp);
  }

  /** True when it was done. */
  async function toggleDeleted(entry: FollowUpLifecycleEntry | undefined): Promise<boolean> {
    if (!entry) return false;
    const { canDelete, canRestore, deleted, record } = entry;
    const revision = record.lifecycleRevision;
    const held = work.busy.value || work.blocked.value;
    if (held || revision === undefined || !(deleted ? canRestore : canDelete)) return false;
    const isCurrent = work.isCurrent();
    const agreed = deleted
      ? await ask('恢复这条跟进记录？', '将保留原发生时间，恢复后可重新核对分析。', {
          centered: true,
        })
      : await ask(
          '将这条跟进记录移入回收区？',
          '普通动态和附件入口将隐藏此记录；在仍有读取权限时，可由本次删除人恢复。',
          { centered: true, danger: true },
        );
    if (!agreed || !isCurrent() || work.busy.value) return false;
    files.value = undefined;
    const saved = await work.write(
      () => setFollowUpDeletedApi(record.id, revision, !deleted),
      () => work.settle(deleted ? '跟进记录已恢复。' : '跟进记录已移入回收区。'),
    );
    const unsent = work.failure.value === REQUEST_FAILURE_TEXTS.networkUnreachable;
    if (!saved && work.failure.value && !unsent) {
      timeline.forgetLifecycle();
      advise('请先刷新动态核对当前状态，不要重复提交。');
    }
    return saved !== undefined;
  }

  function advise(advice: string) {
    work.report(`${work.failure.value} ${advice}`);
  }

  async function openFiles(whose: 'subject' | FollowUpRecord): Promise<void> {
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
    const id = chosen.value?.subjectId;
    return work.guarded(
      () => page.openRecord('/sales/leads', id),
      ['放弃尚未提交的跟进内容并前往线索详情？'],
    );
  }
}
