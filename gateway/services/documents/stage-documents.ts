/*
 * Generates the documents of an opportunity's stage and serves them. A POST gathers facts,
 * follow-ups and quotation rounds, turns them into a text document and, on request, a companion
 * workbook, and archives both through the document book. The list named written adds stage and
 * version to these files; it feeds the listing and the next version number, so it has to stay
 * newest first. It belongs to one registration and starts empty. Preview and download ask the
 * document book directly.
 */
import type {
  DocumentPreviewResult,
  DocumentSection,
  SheetPreview,
} from '../../../src/api/document-preview';
import type { FollowUpRecord } from '../../../src/api/sales/follow-up-operations';
import type {
  GeneratedStageDocument,
  StageDocument,
  StageDocumentFile,
  StageDocumentRequest,
} from '../../../src/api/sales/sales-documents';
import type { OpportunityStage } from '../../../src/api/sales/opportunity-records';
import { activityTypeLabel } from '../../../src/records/sales/follow-up-labels';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { groupedAmount } from '../../core/money';
import type { Gateway } from '../../core/types';
import { sheetPreviewOf, type Sheet } from '../../core/workbook';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { opportunityBook, type StoredOpportunity } from '../opportunities/opportunity-book';
import { documentBook, type WrittenDocument } from './document-book';
import { downloadOf, officeFiles, previewOf, refusal } from './office-files';
import { quotationBook } from './quotation-book';

const path = '/crm-api/v1/opportunities/:id/stage-documents';

const stageNames: Readonly<Record<OpportunityStage, string>> = {
  PROSPECTING: '初步接洽',
  QUALIFICATION: '需求确认',
  PROPOSAL: '方案报价',
  NEGOTIATION: '商务谈判',
  WON: '已赢单',
  LOST: '已失单',
};
/**
 * Default titles, and also the list of accepted stages: a stageCode that is no key here is
 * refused.
 */
const titles: Readonly<Record<OpportunityStage, string>> = {
  PROSPECTING: '客户初访纪要',
  QUALIFICATION: '客户需求确认书',
  PROPOSAL: '定制解决方案书',
  NEGOTIATION: '商务谈判备忘录',
  WON: '项目交付交接单',
  LOST: '赢输单复盘报告',
};
/** Sent to the customer: what colleagues noted and expect is no part of them, at most when they talked. */
const shownToCustomer: ReadonlySet<OpportunityStage> = new Set([
  'QUALIFICATION',
  'PROPOSAL',
  'NEGOTIATION',
]);

/**
 * Ties an archived file to its stage and version. A text and its companion workbook are two
 * entries with the same version.
 */
interface WrittenStage {
  file: WrittenDocument;
  stageCode: OpportunityStage;
  versionNo: number;
}

export function registerStageDocuments(gateway: Gateway): void {
  const book = gateway.part(documentBook);
  const { customers } = gateway.part(customerBook);
  const files = gateway.part(officeFiles);
  const followUps = gateway.part(followUpBook);
  const opportunities = gateway.part(opportunityBook);
  const quotations = gateway.part(quotationBook);
  /** Newest first */
  const written: WrittenStage[] = [];

  // Picks the fields by name, so that others of the stored document, such as opportunityId and
  // passed, stay out of the answer.
  const entryOf = ({
    fileFormat,
    filename,
    id,
    recordFileId,
  }: WrittenDocument): StageDocumentFile => ({ fileFormat, filename, id, recordFileId });

  gateway.get<never, StageDocument[]>(path, ({ params, user }) => {
    const { id } = opportunities.readable(params.id, user);
    return written
      .filter(({ file }) => file.opportunityId === id)
      .map(({ file, stageCode, versionNo }) => ({
        compliancePassed: file.passed,
        fileFormat: file.fileFormat,
        filename: file.filename,
        id: file.id,
        stageCode,
        stageName: stageNames[stageCode],
        versionNo,
      }));
  });

  gateway.post<StageDocumentRequest, GeneratedStageDocument>(
    path,
    async ({ body, params, user }) => {
      const stored = book.worksOn(params.id, user);
      const { stageCode } = body;
      // The type of the body is not enforced at run time. Object.hasOwn also refuses inherited
      // names such as "toString", which the in operator would accept.
      if (!Object.hasOwn(titles, stageCode)) throw refusal('请选择商机阶段。');
      // Versions count separately for each opportunity and stage: a second PROPOSAL is V2, while
      // the first WON document of the same opportunity is V1.
      const versionNo = 1 + latestOf(stored.id, stageCode);
      // A missing or blank note becomes an empty string, which the later fallbacks and the section
      // list treat as no note.
      const note = body.generationNote?.trim() ?? '';
      const title = body.documentTitle?.trim() || titles[stageCode];
      const facts = factsOf(stored, stageCode);
      const nameOf = (name: string) => `${stored.name}-${name}-V${versionNo}`;
      const reason = `生成${stageNames[stageCode]}阶段文档`;
      // The prepared values follow the spread of the body, so the trimmed note replaces the raw
      // one. Quotation rounds go into negotiation documents only, and stages shown to the customer
      // get no follow-up texts.
      const sections = sectionsOf(title, facts, {
        ...body,
        note,
        rounds: stageCode === 'NEGOTIATION' ? sheetPreviewOf(roundsOf(stored)) : undefined,
        talks: shownToCustomer.has(stageCode) ? [] : talksOf(stored).map(told),
      });
      const text = files.text({ facts: { title }, name: nameOf(title) }, sections);
      const docx = await book.archive(text, stored, user, reason);
      const made = [docx];
      let xlsx: undefined | WrittenDocument;
      if (body.includeXlsx) {
        const sheet = companionOf(stored, stageCode, facts, note);
        const draft = { facts: { title: sheet.name }, name: nameOf(sheet.name) };
        xlsx = await book.archive(files.workbook(draft, [sheet]), stored, user, reason);
        made.push(xlsx);
      }
      // Reached only after archiving has succeeded, so a failure uses up no version number. A
      // single unshift keeps the text ahead of its workbook and both ahead of older versions.
      written.unshift(...made.map((file) => ({ file, stageCode, versionNo })));
      return {
        companionXlsx: xlsx ? entryOf(xlsx) : null,
        docx: entryOf(docx),
        stageName: stageNames[stageCode],
        versionNo,
        wonProjectSuggestion:
          stageCode === 'WON'
            ? {
                handoverSummary: note || '按合同约定启动交付与验收。',
                suggestedProjectName: `${stored.name}交付`,
              }
            : null,
      };
    },
    { buttons: ['CRM_OPPORTUNITY_WRITE'] },
  );

  gateway.get<never, DocumentPreviewResult>(`${path}/:documentId/preview`, ({ params, user }) =>
    previewOf(book.readable(params.id, params.documentId, user)),
  );

  gateway.get(`${path}/:documentId/download`, ({ params, user }) =>
    downloadOf(book.readable(params.id, params.documentId, user)),
  );

  // New entries stand at the front, so the first match carries the highest version. Zero stands
  // for none yet and makes the first document V1.
  function latestOf(opportunityId: string, stage: OpportunityStage): number {
    const same = written.find(
      ({ file, stageCode }) => file.opportunityId === opportunityId && stageCode === stage,
    );
    return same?.versionNo ?? 0;
  }

  // The customer has to stay the first fact in both branches, because companionOf takes the name
  // for its banner from there. Amount and expected closing date appear only in stages that are not
  // shown to the customer.
  function factsOf(stored: StoredOpportunity, stage: OpportunityStage): [string, string][] {
    const customer: [string, string] = ['客户', customers.get(stored.customerId)?.name ?? ''];
    if (!shownToCustomer.has(stage)) {
      return [
        customer,
        ['商机', stored.name],
        ['预计金额', `${groupedAmount(stored.expectedAmountText)} ${stored.currency}`],
        ['预计成交日期', stored.expectedCloseDate],
      ];
    }
    // Notes are dropped here because they are no contact with the customer.
    const contacts = talksOf(stored).filter(({ activityType }) => activityType !== 'NOTE');
    // Only the negotiation memo lists contacts, and without any the row is left out instead of
    // standing empty. The other stages shown to the customer have just customer and project.
    const telling = stage === 'NEGOTIATION' && contacts.length > 0;
    return [
      customer,
      ['项目', stored.name],
      ...(telling
        ? [['沟通记录', contacts.map(whenContacted).join('\n')] as [string, string]]
        : []),
    ];
  }

  // Deleted follow-ups and those not open to the team enter no stage document, not even an
  // internal one.
  function talksOf({ id }: StoredOpportunity): FollowUpRecord[] {
    return followUps
      .of({ subjectId: id, subjectType: 'OPPORTUNITY' })
      .filter(({ deletedAt, visibility }) => !deletedAt && visibility === 'TEAM');
  }

  // Serves both as a table within the negotiation memo and as its companion workbook. Voided
  // rounds are left out, so the versions may have gaps, such as V1 followed by V3.
  function roundsOf({ id, name }: StoredOpportunity): Sheet {
    return {
      banners: [`${name} 多轮报价对比`],
      headers: ['轮次', '报价编号', '原价合计（元）', '优惠减免（元）', '含税总额（元）'],
      name: '多轮报价对比',
      rows: quotations
        .of(id)
        .filter(({ snapshotStatus }) => snapshotStatus !== 'VOIDED')
        .map((round) => [
          `V${round.versionNo}`,
          round.quotationNumber,
          { money: true, value: round.originalAmount },
          { money: true, value: round.discountAmount },
          { money: true, value: round.totalAmount },
        ]),
    };
  }

  function companionOf(
    stored: StoredOpportunity,
    stage: OpportunityStage,
    facts: readonly [string, string][],
    note: string,
  ): Sheet {
    // The negotiation workbook is the comparison of rounds itself; facts and note go into the
    // companions of the other stages.
    if (stage === 'NEGOTIATION') return roundsOf(stored);
    const demand = stage === 'QUALIFICATION';
    const title = demand ? '需求确认清单' : `${stageNames[stage]}评估矩阵`;
    // The note follows the facts as a last row, and the fourth column stays blank under its
    // heading. A QUALIFICATION sheet has two facts and thus three rows, a PROSPECTING sheet four
    // facts and five rows.
    return {
      banners: [`${stored.name} ${title}`, `客户：${facts[0]?.[1] ?? ''}`],
      headers: ['序号', '确认项', '内容', demand ? '客户确认' : '评估'],
      name: title,
      rows: [...facts, ['需求说明', note || '待补充']].map(([label = '', value = ''], nth) => [
        String(nth + 1),
        label,
        value,
        '',
      ]),
    };
  }
}

/** Three zones: what is verified, what was said, what is still open. */
function sectionsOf(
  title: string,
  facts: readonly [string, string][],
  {
    note,
    pendingHypothesesAndActions = [],
    rounds,
    supplementalVerifiedNotes = [],
    talks,
  }: StageDocumentRequest & { note: string; rounds?: SheetPreview; talks: readonly string[] },
): DocumentSection[] {
  // Shaped like facts, so that confirmed additions continue the same table.
  const verified = supplementalVerifiedNotes.map((line) => ['补充核实', line]);
  // The table of rounds follows the facts without a heading of its own and is dropped when no
  // round is left. The heading of the second zone mentions follow-ups only if there are some.
  return [
    { heading: title, kind: 'HEADING' },
    { heading: '一、已验证事实', kind: 'HEADING' },
    { headers: ['项目', '内容'], kind: 'TABLE', rows: [...facts, ...verified] },
    ...(rounds?.rows?.length
      ? [{ headers: rounds.headers, kind: 'TABLE' as const, rows: rounds.rows }]
      : []),
    ...listed(`二、本阶段说明${talks.length > 0 ? '与跟进记录' : ''}`, [
      ...(note ? [note] : []),
      ...talks,
    ]),
    ...listed(
      '三、待确认假设与下一步行动',
      pendingHypothesesAndActions.map((line) => `【待确认】${line}`),
    ),
  ];
}

/**
 * Day and kind of contact without the content, which is what a customer may see; told adds the
 * content and is used for internal stages.
 */
const whenContacted = ({ activityType, occurredAt }: FollowUpRecord) =>
  `${shanghaiDayOf(occurredAt)} ${activityTypeLabel(activityType)}`;

const told = ({ content, occurredAt }: FollowUpRecord) => `${shanghaiDayOf(occurredAt)} ${content}`;

/**
 * An empty list gives no section at all, so no heading stands without text. Otherwise the lines
 * share one paragraph, separated by line breaks.
 */
function listed(heading: string, lines: readonly string[]): DocumentSection[] {
  if (lines.length === 0) return [];
  return [
    { heading, kind: 'HEADING' },
    { kind: 'PARAGRAPH', text: lines.join('\n') },
  ];
}
