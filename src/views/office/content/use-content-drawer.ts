/*
 * Holds the open document with its form, and adds to the shared record drawer what documents need:
 * recipients, taken periods, references and the start from a sales report. Opening loads the
 * colleagues and, for reports, the user's own reports; the computed values then judge the form
 * against them as it is typed. Saving is refused while a fault stands, and afterwards the stored
 * answer replaces the record in the drawer. A new draft is also watched through the sent-draft
 * helper, which needs to know the earlier drafts before one is created.
 */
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
  ContentRecord,
  ContentRecordKind,
  ContentReference,
} from '@/api/office/office-content';
import { MOST_REFERENCES, validateContentDraft } from '@/api/office/office-content-rules';
import {
  PERIOD_TAKEN_TEXT,
  releaseFault,
  reportPeriod,
  takesPeriod,
} from '@/api/office/report-rules';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';
import { isDateText } from '@/shared/date-range';
import { copyContent } from '@/shared/same-content';

import { emptyForm, formOf, stateOf } from './content-form';
import type { ContentForm } from './content-form';
import { lostRecipients, recipientOptions } from './recipient-options';
import { sentDraft } from './sent-draft';

const SAVED_TEXT = '草稿已保存；发布或提交请使用专用操作。';
const TAKEN_OVER_TEXT =
  '已载入本人已确认销售报告，尚未保存。源指标的统计期间与口径以报告正文为准，当前待办按北京时间自然日；请核对正文、批阅人员和下一步计划后保存，再自行提交。';
const SOURCE_CHANGED_TEXT = '读取未完成：来源销售报告已变化，请返回销售报告核对后重新载入。';

export type ContentDrawer = ReturnType<typeof useContentDrawer>;

/** The open document, to read, to write or to begin. */
export function useContentDrawer(options: {
  canWrite: () => boolean;
  kind: ContentRecordKind;
  work: PageWork;
}) {
  const { canWrite, kind, work } = options;
  const candidates = shallowRef<readonly ColleagueEntry[]>([]);
  /** The user's own reports: there is one for each period. */
  const reports = shallowRef<readonly ContentRecord[]>([]);
  /** Where the text of a new report comes from */
  const notice = ref('');
  const sent = sentDraft(kind);
  /** What else a new document waits for */
  let source: Promise<unknown> | undefined;

  const drawer = useRecordDrawer<ContentRecord, ContentForm>({
    emptyForm,
    // Finds out whether a draft with the typed content was stored after all; undefined means that
    // no such draft was found.
    findSame: async (typed) => ((await sent.arrived(typed)) ? TOOK_EFFECT : undefined),
    formOf,
    idOf: ({ id }) => id,
    labels: { content: '正文', nextPlan: '下一步计划', title: '标题' },
    // A new document starts the reading of the drafts that are already there. An existing one
    // falls back to viewing if the record or the user's rights forbid editing.
    onOpened(opened) {
      if (opened === 'create') sent.begin();
      else if (!record.value?.canEdit || !canWrite()) mode.value = 'view';
    },
    async prepare() {
      // The source is waited for but its value is not used here; undefined passes at once. For
      // kinds other than reports the empty list stands in for a request.
      const [{ members }, own] = await Promise.all([
        listContentRecipientsApi(kind),
        kind === 'REPORT' ? ownReports() : [],
        source,
      ]);
      candidates.value = members;
      reports.value = own;
    },
    async read(id) {
      const found = await getContentRecordApi(id);
      // An id can belong to a document of another kind, which this page's form and rules don't
      // fit, so it is refused rather than shown.
      if (found.kind !== kind) throw new Error('A document of another kind was answered');
      return found;
    },
    versionOf: stateOf,
    work,
  });
  const { editable, form, mode, record } = drawer;

  const colleagues = computed(() => recipientOptions(candidates.value));
  const lost = computed(() =>
    lostRecipients(form.recipients, colleagues.value, record.value?.recipients),
  );
  const recipients = computed(() => {
    // A chosen colleague whose option is disabled, such as a namesake, counts as lost and is also
    // among the colleagues. Leaving the lost ids out of the second part keeps each of them from
    // standing there twice.
    const ids = lost.value.map(({ value }) => value);
    return [...lost.value, ...colleagues.value.filter(({ value }) => !ids.includes(value))];
  });
  /** Of a report: the days that it is about */
  const period = computed(() =>
    kind === 'REPORT' && isDateText(form.businessDate)
      ? reportPeriod(form.periodType, form.businessDate)
      : undefined,
  );
  // The period's first day takes the place of the typed day, so that any day within a week is
  // compared as that week. Without a valid date the day is empty.
  const periodFault = computed(() => {
    const report = { ...form, businessDate: period.value?.[0] ?? '', id: record.value?.id ?? '' };
    return reports.value.some((other) => takesPeriod(other, report)) ? PERIOD_TAKEN_TEXT : '';
  });
  // The first fault found is the one told: rights, then the form's own rules, then the period,
  // then lost recipients. An empty text lets save go on.
  const fault = computed(() => {
    if (!canWrite()) return '当前账号已没有编写权限。';
    return (
      validateContentDraft(kind, form) ||
      periodFault.value ||
      (lost.value.length > 0 ? '请先移除失效的接收人。' : '')
    );
  });
  /** A draft waits for nobody yet; what will keep it from going out is told all the same. */
  const waitsFor = computed(() => {
    // Judges the chosen colleagues as they are listed now, and says something only while the
    // document can be edited.
    const chosen = candidates.value.filter(({ userId }) => form.recipients.includes(userId));
    return editable.value ? releaseFault(kind, chosen) : '';
  });

  return {
    ...drawer,
    clear,
    fault,
    lost,
    notice,
    period,
    periodFault,
    recipients,
    refer,
    save,
    takeOver,
    waitsFor,
  };

  function clear() {
    drawer.clear();
    notice.value = '';
    candidates.value = [];
  }

  function refer(reference: ContentReference) {
    // The same id under another kind is a different reference and may be added.
    const held = form.references.some(
      ({ id, kind: other }) => id === reference.id && other === reference.kind,
    );
    if (held || form.references.length >= MOST_REFERENCES) return;
    form.references = [...form.references, reference];
  }

  async function save(): Promise<void> {
    // Checked here as well, so a call from anywhere can't get past a fault that is shown.
    if (!editable.value || fault.value) return;
    const stored = record.value;
    // Taken before the write: fields typed anew while it waits don't change what is sent.
    const draft = copyContent({ ...form });
    const saved = await work.write(async () => {
      if (stored) {
        return updateContentRecordApi(stored.id, { ...draft, expectedVersion: stored.version });
      }
      // The earlier drafts must be known before the new one exists. Otherwise it could be listed
      // among them, and a later search for it would pass it over as old.
      await sent.ready();
      return createContentRecordApi(kind, draft);
    });
    if (!saved) return;
    notice.value = '';
    drawer.hold(saved.answer, false);
    await work.settle(SAVED_TEXT);
  }

  /** Begins a staff report with a sales report. Its text counts as typed: nobody has saved it. */
  function takeOver(draftId: string): Promise<void> {
    // The sales report is asked for first and the new form opened meanwhile. Prepare waits for the
    // same request through source, so the form is filled from an answer that has already come or
    // failed.
    return work.guarded(async () => {
      work.reset();
      const asked = getSalesReportHandoffApi(draftId);
      // A failure is swallowed only for this waiting copy, so that the form still opens; the
      // original promise reports it in the read below.
      source = asked.catch(() => undefined);
      await drawer.startNew();
      source = undefined;
      // If no new document was begun, there is no form to fill and the answer is left unused.
      if (mode.value === 'create') await work.read(async () => fillFrom(await asked, draftId));
    });
  }

  function fillFrom(report: SalesReportHandoff, draftId: string): void {
    const { businessDate, content, periodType, sourceDraftId, title } = report;
    // The answer must name the very draft that was asked for and be daily or weekly. The check
    // comes before the form is touched, so a refused report leaves it as it was.
    if (sourceDraftId !== draftId || !['DAILY', 'WEEKLY'].includes(periodType)) {
      throw new KnownReason(SOURCE_CHANGED_TEXT);
    }
    // Replaces these four fields alone; recipients, references and the plan stay as the new form
    // has them.
    Object.assign(form, { businessDate, content: localizeReportText(content), periodType, title });
    notice.value = TAKEN_OVER_TEXT;
  }
}

/** Without them, the service alone knows which periods are taken. */
async function ownReports(): Promise<readonly ContentRecord[]> {
  // An empty status leaves the list open to more than drafts. Only the first 100 are read, and a
  // failure gives an empty list, so the form can be used without this check.
  const mine = { keyword: '', kind: 'REPORT', scope: 'MINE', status: '' } as const;
  const asked = listContentRecordsApi({ ...mine, page: 1, size: 100 }, CRM_TAKEOVER_CONFIG);
  return asked.then(({ items }) => items).catch(() => []);
}
