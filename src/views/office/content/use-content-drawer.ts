import { computed, ref, shallowRef } from 'vue';

import { localizeReportText } from '@/api/agent/report-text';
import { getSalesReportHandoffApi } from '@/api/agent/sales-reports';
import type { SalesReportHandoff } from '@/api/agent/sales-reports';
import {
  createContentRecordApi,
  getContentRecordApi,
  listContentRecipientsApi,
  listContentRecordsApi,
  updateContentRecordApi,
} from '@/api/office/office-content';
import type {
  ColleagueEntry,
  ContentDraft,
  ContentRecord,
  ContentRecordKind,
  ContentReference,
} from '@/api/office/office-content';
import { MOST_REFERENCES, validateContentDraft } from '@/api/office/office-content-ui';
import { KnownReason, TOOK_EFFECT } from '@/records/use-page-work';
import type { PageWork, Reread } from '@/records/use-page-work';
import { useRecordDrawer } from '@/records/use-record-drawer';
import { toLocalInputValue } from '@/shared/device-time';
import { copyContent, sameContent } from '@/shared/same-content';

import { lostRecipients, recipientOptions } from './recipient-options';

const SAVED_TEXT = '草稿已保存；发布或提交请使用专用操作。';
const TAKEN_OVER_TEXT =
  '已载入本人已确认销售报告，尚未保存。源指标的统计期间与口径以报告正文为准，当前待办按北京时间自然日；请核对正文、批阅人员和下一步计划后保存，再自行提交。';
const SOURCE_CHANGED_TEXT = '读取未完成：来源销售报告已变化，请返回销售报告核对后重新载入。';

export type ContentForm = Omit<ContentDraft, 'expectedVersion'>;
export type ContentDrawer = ReturnType<typeof useContentDrawer>;

const emptyForm = (): ContentForm => ({
  businessDate: toLocalInputValue(new Date().toISOString()).slice(0, 10),
  content: '',
  nextPlan: '',
  periodType: 'DAILY',
  recipients: [],
  references: [],
  title: '',
});

/** The open document, to read, to write or to begin. */
export function useContentDrawer(options: {
  canWrite: () => boolean;
  kind: ContentRecordKind;
  work: PageWork;
}) {
  const { canWrite, kind, work } = options;
  const candidates = shallowRef<readonly ColleagueEntry[]>([]);
  /** Where the text of a new report comes from */
  const notice = ref('');
  let draftsBefore: Promise<readonly string[]> | undefined;
  let source: Promise<SalesReportHandoff> | undefined;

  const drawer = useRecordDrawer<ContentRecord, ContentForm>({
    emptyForm,
    findSame,
    formOf,
    idOf: ({ id }) => id,
    labels: { content: '正文', nextPlan: '下一步计划', title: '标题' },
    onOpened(opened) {
      if (opened === 'create')
        draftsBefore = ownDrafts('')
          .then(idsOf)
          .catch(() => []);
      else if (!record.value?.canEdit || !canWrite()) mode.value = 'view';
    },
    async prepare() {
      const [{ members }] = await Promise.all([
        listContentRecipientsApi(kind),
        source?.catch(() => undefined),
      ]);
      candidates.value = members;
    },
    async read(id) {
      const found = await getContentRecordApi(id);
      if (found.kind !== kind) throw new Error('A document of another kind was answered');
      return found;
    },
    versionOf: ({ version }) => String(version),
    work,
  });
  const { editable, form, mode, record } = drawer;

  const colleagues = computed(() => recipientOptions(candidates.value));
  const lost = computed(() => lostRecipients(form.recipients, colleagues.value));
  const recipients = computed(() => {
    const ids = lost.value.map(({ value }) => value);
    return [...lost.value, ...colleagues.value.filter(({ value }) => !ids.includes(value))];
  });
  const fault = computed(
    () =>
      validateContentDraft(kind, form) || (lost.value.length > 0 ? '请先移除失效的接收人。' : ''),
  );

  return { ...drawer, clear, fault, lost, notice, recipients, refer, save, takeOver };

  function clear() {
    drawer.clear();
    notice.value = '';
    candidates.value = [];
    draftsBefore = undefined;
  }

  function refer(reference: ContentReference) {
    const held = form.references.some(
      ({ id, kind: other }) => id === reference.id && other === reference.kind,
    );
    if (held || form.references.length >= MOST_REFERENCES) return;
    form.references = [...form.references, reference];
  }

  async function save(): Promise<void> {
    if (!editable.value || !canWrite() || fault.value) return;
    const stored = record.value;
    const draft = copyContent({ ...form });
    const saved = await work.write(async () => {
      if (stored) {
        return updateContentRecordApi(stored.id, { ...draft, expectedVersion: stored.version });
      }
      await draftsBefore;
      return createContentRecordApi(kind, draft);
    });
    if (!saved) return;
    notice.value = '';
    drawer.hold(saved.answer, false);
    await work.settle(SAVED_TEXT);
  }

  /** Begins a staff report with a sales report. Its text counts as typed: nobody has saved it. */
  function takeOver(draftId: string): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      const asked = getSalesReportHandoffApi(draftId);
      source = asked;
      await drawer.startNew();
      source = undefined;
      if (mode.value === 'create') await work.read(async () => fillFrom(await asked, draftId));
    });
  }

  function fillFrom(report: SalesReportHandoff, draftId: string): void {
    const { businessDate, content, periodType, sourceDraftId, title } = report;
    if (sourceDraftId !== draftId || !['DAILY', 'WEEKLY'].includes(periodType)) {
      throw new KnownReason(SOURCE_CHANGED_TEXT);
    }
    Object.assign(form, { businessDate, content: localizeReportText(content), periodType, title });
    notice.value = TAKEN_OVER_TEXT;
  }

  async function ownDrafts(title: string): Promise<readonly ContentRecord[]> {
    const mine = { keyword: title.trim(), kind, scope: 'MINE', status: 'DRAFT' } as const;
    return (await listContentRecordsApi({ ...mine, page: 1, size: 20 })).items;
  }

  /** A new draft carries no request id: one like it that was not there before is the one. */
  async function findSame(typed: ContentForm): ReturnType<Reread> {
    const [before = [], found] = await Promise.all([draftsBefore, ownDrafts(typed.title)]);
    const arrived = found.some((draft) => !before.includes(draft.id) && saysTheSame(draft, typed));
    return arrived ? TOOK_EFFECT : undefined;
  }
}

const idsOf = (records: readonly ContentRecord[]) => records.map(({ id }) => id);

function formOf(record: ContentRecord): ContentForm {
  const { businessDate, content, nextPlan, periodType, recipients, references, title } = record;
  return {
    businessDate: businessDate || emptyForm().businessDate,
    content,
    nextPlan: nextPlan ?? '',
    periodType: periodType ?? 'DAILY',
    recipients: recipients.map(({ userId }) => userId),
    references: copyContent(references),
    title,
  };
}

/** The service may put the first day of a report's period in place of the day that was sent. */
function saysTheSame(stored: ContentRecord, typed: ContentForm): boolean {
  const { businessDate, ...rest } = typed;
  const { businessDate: first, ...said } = formOf(stored);
  const last = stored.periodEnd || first;
  const trimmed = ({ title, ...fields }: typeof rest) => ({ ...fields, title: title.trim() });
  return first <= businessDate && businessDate <= last && sameContent(trimmed(said), trimmed(rest));
}
