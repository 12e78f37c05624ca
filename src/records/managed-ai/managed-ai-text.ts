/*
 * Turns the raw text of an analysis into words for people. Formatting first shortens the note on
 * attachments, then sets quotations and links apart and replaces statuses, codes and instants in
 * the rest; which labels apply depends on the purpose. A line of the basis loses its id before it
 * takes the same path. Drafts are divided into sections, which are either put in order by purpose
 * or joined into one paragraph.
 */
import type { ManagedAiPurpose } from '@/api/agent/managed-ai';
import { analysisSectionsOf } from '@/shared/analysis-sections';
import type { AnalysisSection } from '@/shared/analysis-sections';
import { formatShanghaiDateTime } from '@/shared/shanghai-time';

import { ACTIVITY_TYPE_OPTIONS } from '../sales/follow-up-labels';
import { OPPORTUNITY_STAGE_LABELS } from '../sales/opportunity-stages';

type Labels = Readonly<Record<string, string>>;

const CHANNELS: Labels = Object.fromEntries(
  ACTIVITY_TYPE_OPTIONS.map(({ label, value }) => [value, label]),
);
const SCOPES: Labels = { SELF: '本人', TENANT: '本租户' };
/**
 * A purpose without an entry here falls back to the channel labels. One with an entry gets just
 * what is listed, which is why OPPORTUNITY_REVIEW spreads the channels in.
 */
const LABELS: Partial<Record<ManagedAiPurpose, Labels>> = {
  APPROVAL_EXPLANATION: {
    ...SCOPES,
    CONTRACT: '合同',
    INVOICE: '发票',
    OFFICE: '办公',
    PAYMENT: '回款',
  },
  OPPORTUNITY_REVIEW: { ...CHANNELS, ...OPPORTUNITY_STAGE_LABELS },
  REPORT_EXPLANATION: SCOPES,
};

/** Quotations and links stay as they are. */
const QUOTED = /(“[^”\n]*”|「[^」\n]*」|"[^"\n]*"|https?:\/\/[^\s，。；]+)/;
const NO_ATTACHMENT = /未选定附件，附件正文未纳入本次分析[。.]?/g;
/**
 * Matches a status code only behind the word 状态 and takes a translation in brackets along with it:
 * 状态：ACTIVE（活跃） becomes 状态：合作中, without a second word in brackets.
 */
const CUSTOMER_STATUS =
  /((?:客户)?状态[为是：:\s]*)(ACTIVE|INACTIVE)(?![\w/-])(?:[(（](?:活跃|合作中|停用|已停用)[)）])?/g;
/**
 * Checks the shape alone; month 13 passes here and is sorted out by Date.parse later.
 */
const INSTANT = /\b\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d+)?(?:Z|[+-]\d{2}:\d{2})\b/g;
const STATUS_PURPOSES: readonly ManagedAiPurpose[] = [
  'CUSTOMER_FOLLOWUP_ANALYSIS',
  'CUSTOMER_SUMMARY',
  'FOLLOWUP_DRAFT',
];

export const withoutAttachmentNote = (text: string): string =>
  text.replace(NO_ATTACHMENT, '无附件');

/** The words of an analysis for people: codes become their labels, instants the time in Shanghai. */
export function formatManagedAiText(text: string, purpose: ManagedAiPurpose): string {
  // Splitting by a pattern with one group keeps the separators, so quotations and links stand at
  // the odd indexes: 见“CALL”或CALL gives 见, “CALL” and 或CALL, and only the last is translated. The
  // note on attachments is replaced before that, even inside a quotation.
  return withoutAttachmentNote(text)
    .split(QUOTED)
    .map((piece, index) => (index % 2 === 1 ? piece : plainWords(piece, purpose)))
    .join('');
}

function plainWords(text: string, purpose: ManagedAiPurpose): string {
  const labels = LABELS[purpose] ?? CHANNELS;
  // The characters on either side keep a code from being found inside a longer name, a path or an
  // identifier. Chinese characters and punctuation do not count as such, so 或CALL is recognised.
  const codes = new RegExp(
    `(?<![A-Za-z0-9_:/-])(?:${Object.keys(labels).join('|')})(?![A-Za-z0-9_/-])`,
    'g',
  );
  const known = STATUS_PURPOSES.includes(purpose)
    ? text.replace(
        CUSTOMER_STATUS,
        (_, before: string, code: string) => before + (code === 'ACTIVE' ? '合作中' : '已停用'),
      )
    : text;
  return known
    .replace(codes, (code) => labels[code] ?? code)
    .replace(INSTANT, (instant) =>
      Number.isNaN(Date.parse(instant))
        ? instant
        : `${formatShanghaiDateTime(instant)}（北京时间）`,
    );
}

/** A follow-up is named without its id. */
export function formatBasisText(text: string, purpose: ManagedAiPurpose): string {
  // The full-width colon matters: an ASCII one would keep a code right behind it, such as CALL,
  // from being translated.
  const named = text.replace(
    /^来源客户跟进\s+[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12}\s+/i,
    '来源客户跟进：',
  );
  return formatManagedAiText(named, purpose);
}

const ORDERS: Partial<Record<ManagedAiPurpose, readonly string[]>> = {
  CUSTOMER_FOLLOWUP_ANALYSIS: ['客户画像', '沟通重点', '下一步', '销冠话术'],
  LEAD_FOLLOWUP_ANALYSIS: ['有效性核实', '下一步', '客户画像', '销冠话术'],
  OPPORTUNITY_REVIEW: ['阶段判断', '推进条件', '下一步', '客户画像', '销冠话术'],
};
const BESIDE_SUMMARY = ['下一步', '依据', '建议话术', '待确认', '销冠话术', '风险'];

/** What is shown of a draft, the most useful first; a customer's summary is one paragraph. */
export function findingsOf(text: string, purpose: ManagedAiPurpose): AnalysisSection[] {
  const sections = analysisSectionsOf(text);
  if (purpose === 'CUSTOMER_SUMMARY') {
    // Leaves out advice, grounds and risks; sections with other titles count as part of the
    // summary, known or not.
    const told = sections.filter(({ title }) => !BESIDE_SUMMARY.includes(title));
    const paragraph = told.flatMap(({ items }) => items).join(' ');
    return paragraph ? [{ items: [paragraph], title: '客户画像' }] : [];
  }
  const order = ORDERS[purpose] ?? [];
  // A title outside the order gets the place after the last one, so a purpose without an order
  // gives each section 0.
  const placeOf = ({ title }: AnalysisSection) =>
    order.includes(title) ? order.indexOf(title) : order.length;
  // Sorting is stable: sections of equal place stay in the order of the draft.
  return sections.sort((one, other) => placeOf(one) - placeOf(other));
}
