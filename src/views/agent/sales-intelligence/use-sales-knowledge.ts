/*
 * Joins the list, the drawer, drafting, handing in and reviewing of knowledge entries under one
 * `work`. Drafts go out through `saving`, while handing in and reviewing share `reviewing` and the
 * local `send`. Each write names the revision that it was based on. When an answer is lost, the
 * next rereading finds out what happened: a draft is looked for by its id, a review through
 * `reviewing.tookEffect`. `note` belongs to the open entry and counts as unsaved text.
 */
import { computed, ref } from 'vue';

import {
  getSalesKnowledgeApi,
  reviewSalesKnowledgeApi,
  saveSalesKnowledgeDraftApi,
} from '@/api/agent/intelligence';
import type {
  SalesKnowledge,
  SalesKnowledgeDraft,
  SalesKnowledgeReview,
  SalesKnowledgeReviewAction,
} from '@/api/agent/intelligence';
import { knowledgeFaults } from '@/api/agent/intelligence-rules';
import { failingWith } from '@/api/failures/failure-text';
import { useScopedConfirmation } from '@/components/desktop/use-scoped-confirmation';
import { definiteFailureStatus, openOr } from '@/api/failures/write-outcome';
import { usePageWork, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { Reread } from '@/records/desktop/use-page-work';
import { usePageWrite } from '@/records/writes/use-page-write';
import { useRecordAction } from '@/records/desktop/use-record-action';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { useRecordLink } from '@/records/desktop/use-record-link';
import { usePageTools } from '@/records/use-page-tools';
import { createUuid } from '@/shared/random';
import { addDays, shanghaiDayOf, shanghaiLocalToIso, shanghaiToday } from '@/shared/shanghai-time';

import { useKnowledgeList } from './use-knowledge-list';

export type SalesKnowledgeWork = ReturnType<typeof useSalesKnowledge>;

export interface KnowledgeForm {
  content: string;
  deidentified: boolean;
  /** The last day on which it holds */
  expiresOn: string;
  kind: SalesKnowledge['kind'];
  scope: SalesKnowledge['scope'];
  title: string;
}

const QUESTIONS = {
  PUBLISH: '确认已核对来源、脱敏和有效期并发布',
  REVOKE: '撤销已发布知识',
};
const LABELS = { content: '正文', expiresOn: '有效期', title: '标题' };

const emptyForm = (): KnowledgeForm => ({
  content: '',
  deidentified: false,
  expiresOn: addDays(shanghaiToday(), 30),
  kind: 'EXPERIENCE',
  scope: 'PRIVATE',
  title: '',
});

/** Sales methods and field experience: written by anybody, checked before analyses cite them. */
export function useSalesKnowledge(options: {
  /** The user may write and hand in. */
  author: () => boolean;
  loadPanels: () => Promise<unknown>;
}) {
  const { author, loadPanels } = options;
  const list = useKnowledgeList();
  /** What a reviewer says of the entry that is open */
  const note = ref('');
  const { confirm } = useScopedConfirmation();

  const work = usePageWork({
    describeRead: failingWith('知识正文未能读取，可能已到期或权限已变化，请刷新核对。'),
    // Both kinds of write fail through here; whether the drawer is being edited tells which one it
    // was and which advice fits.
    describeWrite: (error) =>
      drawer.editable.value
        ? openOr('草稿保存结果待核对，请勿改动后重复提交；原编号将保留。', '草稿未保存。')(error)
        : openOr('审核操作未能确认，请刷新核对原记录及版本。', '审核操作未完成。')(error),
    list: () => list,
    loadPanels,
    noun: '知识',
    // The drawer takes part with the `reread` from below in place of its own, so that a refresh
    // also settles an open review.
    parts: () => [
      submission,
      { ...drawer, reread },
      { clear: () => (note.value = ''), dirty: noted },
    ],
    recordKeys: ['knowledgeId'],
  });
  const saving = usePageWrite<SalesKnowledgeDraft & { id: string }>({
    send: ({ id, ...draft }) => saveSalesKnowledgeDraftApi(id, draft),
    work,
  });
  const reviewing = usePageWrite<SalesKnowledgeReview & { id: string }>({
    send: ({ action, expectedRevision, id, note: told, requestId }) =>
      reviewSalesKnowledgeApi(id, requestId, expectedRevision, action, told),
    work,
  });
  /** Of an entry that the service does not know yet */
  let newId = '';
  /** The entry as it was when its last review went out */
  let reviewed: SalesKnowledge | undefined;
  const drawer = useRecordDrawer<SalesKnowledge, KnowledgeForm>({
    // Anybody may open an entry to read it; only opening it for editing depends on the right.
    allows: (entry, edit) => !edit || mayEdit(entry),
    emptyForm,
    findSame: () => saving.reread(isStored),
    // The tick for removed personal data starts empty on each opening, so the author has to
    // confirm it for the text as it is now. It is listed under `unstored` because no entry carries
    // it.
    formOf: ({ content = '', expiresAt, kind, scope, title }) => ({
      content,
      deidentified: false,
      expiresOn: shanghaiDayOf(expiresAt),
      kind,
      scope,
      title,
    }),
    idOf: ({ id }) => id,
    labels: LABELS,
    // The id is made at opening and not at saving, so a repeated save of the same new entry
    // carries the same id and can be found again.
    onOpened: () => (newId = createUuid()),
    read: getSalesKnowledgeApi,
    unstored: ['deidentified'],
    versionOf: ({ revision }) => String(revision),
    work,
  });
  const { form, record } = drawer;
  const submission = useRecordAction<SalesKnowledge, 'SUBMIT'>({
    drawer,
    idOf: ({ id }) => id,
    isDone: reviewing.tookEffect,
    // An entry that cannot be handed in gets no action at all.
    offered: (entry) => (mayHandIn(entry) ? [{ key: 'SUBMIT' }] : []),
    read: getSalesKnowledgeApi,
    versionOf: ({ revision }) => String(revision),
    work,
  });
  const noted = computed(() => note.value.trim() !== '');
  useRecordLink({
    key: 'knowledgeId',
    open: drawer.open,
    page: usePageTools('/agent/sales-intelligence'),
    show: (id) => drawer.show(id, false),
  });

  return {
    drawer,
    fault,
    faults,
    handIn,
    list,
    mayEdit,
    mayHandIn,
    note,
    review,
    save,
    submission,
    work,
  };

  function mayEdit({ canEdit }: SalesKnowledge): boolean {
    return canEdit && author();
  }

  function mayHandIn(entry: SalesKnowledge): boolean {
    // A private entry stays with its author and is not handed in.
    return entry.scope === 'TEAM' && mayEdit(entry);
  }

  /** On an entry that has changed since, an open review can only be answered. */
  async function reread(): ReturnType<Reread> {
    // Goes first, because the comparison below needs the revision that was just read.
    const changed = await drawer.reread();
    const { id, revision } = record.value ?? {};
    // Reviewed at revision 4 and now at 5, the same entry has moved, so the review is asked about.
    // Still at 4, the question is skipped. With no review and no record both sides are undefined,
    // which does not count as moved.
    const hasMoved = reviewed?.id === id && reviewed?.revision !== revision;
    return hasMoved && (await reviewing.tookEffect()) ? TOOK_EFFECT : changed;
  }

  function faults(): Partial<Record<keyof KnowledgeForm, string>> {
    // The rules check an instant called `expiresAt`, but the form has only a day, so that fault is
    // handed on under `expiresOn`.
    const { expiresAt, ...found } = knowledgeFaults({ ...form, expiresAt: end() }, Date.now());
    return { ...found, ...(expiresAt && { expiresOn: expiresAt }) };
  }

  function end(): string {
    // The chosen day still counts in full: the entry ends at its last second in Shanghai. A day
    // that cannot be converted gives an empty string.
    return shanghaiLocalToIso(`${form.expiresOn}T23:59:59`) ?? '';
  }

  function fault(): string {
    return Object.values(faults())[0] ?? '';
  }

  async function save(): Promise<void> {
    if (fault()) return;
    const { expiresOn, ...fields } = form;
    // A new entry goes out with the prepared id and revision 0, a stored one with its own id and
    // revision.
    const { id = newId, revision: expectedRevision = 0 } = record.value ?? {};
    await drawer.save(
      () => saving.send({ ...fields, expectedRevision, expiresAt: end(), id }),
      '已保存私有草稿；企业范围仍需提交和审核后才可检索。',
    );
  }

  async function handIn(): Promise<void> {
    const { value: entry } = submission.record;
    if (entry) await send(entry, 'SUBMIT', '作者确认已核对并提交');
  }

  /** By somebody who has read the entry */
  async function review(action: 'PUBLISH' | 'REVOKE'): Promise<void> {
    const { value: entry } = record;
    // Without a note nothing is asked or sent.
    if (!entry || !noted.value || work.busy.value) return;
    const question = `${QUESTIONS[action]}：${entry.title}？`;
    const agreed = await confirm(question, { danger: action === 'REVOKE' });
    // Compares the object itself: if the entry was read again or another one opened during the
    // question, the consent was given to something else.
    if (agreed && record.value === entry) await send(entry, action, note.value.trim());
  }

  async function send(
    entry: SalesKnowledge,
    action: SalesKnowledgeReviewAction,
    told: string,
  ): Promise<void> {
    const { id, revision: expectedRevision } = entry;
    // Set before sending, so that `reread` has the old revision to compare with even when the
    // answer is lost.
    reviewed = entry;
    await work.complete(
      () => reviewing.send({ action, expectedRevision, id, note: told }),
      '审核状态已更新。',
    );
  }
}

/** A new entry is known by the id that it was sent with. */
async function isStored({ id }: { id: string }): Promise<boolean> {
  try {
    return (await getSalesKnowledgeApi(id)).id === id;
  } catch (error) {
    // Only a definite 404 says that the draft was not stored; any other failure leaves that open
    // and is thrown on.
    if (definiteFailureStatus(error) === 404) return false;
    throw error;
  }
}
