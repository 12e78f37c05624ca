import type {
  DocumentPreview,
  DocumentPreviewResult,
  DocumentSection,
} from '../../../src/api/document-preview';
import type {
  GeneratedStageDocument,
  StageDocumentFile,
  StageDocumentRequest,
} from '../../../src/api/sales/office-documents';
import type { OpportunityStage } from '../../../src/api/sales/opportunity-records';
import { invalid, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { opportunityBook, type StoredOpportunity } from '../opportunities/opportunity-book';
import { documentBook, type WrittenDocument } from './document-book';

const path = '/crm-api/v1/opportunities/:id/stage-documents';

const stageNames: Readonly<Record<OpportunityStage, string>> = {
  PROSPECTING: '初步接洽',
  QUALIFICATION: '需求确认',
  PROPOSAL: '方案报价',
  NEGOTIATION: '商务谈判',
  WON: '已赢单',
  LOST: '已失单',
};
const titles: Readonly<Record<OpportunityStage, string>> = {
  PROSPECTING: '初步接洽纪要',
  QUALIFICATION: '客户需求确认书',
  PROPOSAL: '技术方案书',
  NEGOTIATION: '商务谈判备忘录',
  WON: '赢单交付交接单',
  LOST: '失单复盘报告',
};

export function registerStageDocuments(gateway: Gateway): void {
  const book = gateway.part(documentBook);
  const customers = gateway.part(customerBook);
  const followUps = gateway.part(followUpBook);
  const opportunities = gateway.part(opportunityBook);
  const versions = new Map<string, number>();

  const entryOf = ({
    fileFormat,
    filename,
    id,
    recordFileId,
  }: WrittenDocument): StageDocumentFile => ({ fileFormat, filename, id, recordFileId });

  function factsOf(stored: StoredOpportunity): [string, string][] {
    return [
      ['客户', customers.customers.get(stored.customerId)?.name ?? ''],
      ['商机', stored.name],
      ['预计金额', `${stored.expectedAmountText} ${stored.currency}`],
      ['预计成交日期', stored.expectedCloseDate],
    ];
  }

  gateway.post<StageDocumentRequest, GeneratedStageDocument>(
    path,
    async ({ body, params, user }) => {
      const stored = book.worksOn(params.id, user);
      const { stageCode } = body;
      if (!Object.hasOwn(titles, stageCode)) throw invalid({ stageCode: '请选择商机阶段。' });
      const key = `${stored.id} ${stageCode}`;
      const versionNo = (versions.get(key) ?? 0) + 1;
      versions.set(key, versionNo);
      const title = body.documentTitle?.trim() || titles[stageCode];
      const facts = factsOf(stored);
      const note = body.generationNote?.trim();
      const talks = followUps
        .of({ subjectId: stored.id, subjectType: 'OPPORTUNITY' })
        .filter(({ deletedAt, visibility }) => !deletedAt && visibility === 'TEAM')
        .map(({ content, occurredAt }) => `${occurredAt.slice(0, 10)} ${content}`);
      const sections: DocumentSection[] = [
        { heading: title, kind: 'HEADING' },
        { headers: ['项目', '内容'], kind: 'TABLE', rows: facts },
        ...listed('本阶段说明', note ? [note] : []),
        ...listed('已核实的补充事实', body.supplementalVerifiedNotes),
        ...listed('待确认事项', body.pendingHypothesesAndActions),
        ...listed('跟进记录', talks),
      ];
      const write = (name: string, preview: DocumentPreview) =>
        book.write(stored, user, {
          name: `${stored.name}-${name}-V${versionNo}`,
          preview,
          reason: `生成${stageNames[stageCode]}阶段文档`,
        });
      const docx = await write(title, { sections, title });
      const checklist: DocumentPreview = {
        sheets: [
          {
            bannerLines: [`${stored.name} 需求确认清单`, `客户：${facts[0]?.[1] ?? ''}`],
            headers: ['序号', '确认项', '内容', '客户确认'],
            rows: [...facts, ['需求说明', note ?? '待补充']].map(
              ([label = '', value = ''], nth) => [String(nth + 1), label, value, ''],
            ),
            sheetName: '需求确认清单',
          },
        ],
        title: '需求确认清单',
      };
      const xlsx = body.includeXlsx
        ? await write(stageCode === 'QUALIFICATION' ? '需求确认清单' : `${title}附表`, checklist)
        : undefined;
      return {
        companionXlsx: xlsx ? entryOf(xlsx) : null,
        docx: entryOf(docx),
        stageName: stageNames[stageCode],
        versionNo,
        wonProjectSuggestion:
          stageCode === 'WON'
            ? {
                handoverSummary: note ?? '按合同约定启动交付与验收。',
                suggestedProjectName: `${stored.name}交付`,
              }
            : null,
      };
    },
    { buttons: ['CRM_OPPORTUNITY_WRITE'] },
  );

  function readable(id: string | undefined, documentId: string | undefined) {
    const document = book.find(id, documentId);
    if (!document) throw notFound('文档不存在。');
    return document;
  }

  gateway.get<never, DocumentPreviewResult>(`${path}/:documentId/preview`, ({ params, user }) => {
    const { preview } = readable(opportunities.readable(params.id, user).id, params.documentId);
    return { compliance: { passed: true }, preview };
  });

  gateway.get(`${path}/:documentId/download`, ({ params, user }) => {
    const { content } = readable(opportunities.readable(params.id, user).id, params.documentId);
    return new Response(content, { headers: { 'Content-Type': content.type } });
  });
}

function listed(heading: string, lines: string[] | undefined): DocumentSection[] {
  if (!lines?.length) return [];
  return [
    { heading, kind: 'HEADING' },
    { kind: 'PARAGRAPH', text: lines.join('\n') },
  ];
}
