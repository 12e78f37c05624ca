/*
 * Translates compliance codes into labels and tones, decides which seals bind the buyer, and
 * places findings over a page picture. The functions are pure and accept codes they do not know.
 */
import type { ScanBox, ScanSeal } from '@/api/sales/contract-compliance';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

const STATUS: Readonly<Record<string, [label: string, tone: SemanticTone]>> = {
  COMPLIANT_PASS: ['合规通过', 'success'],
  MANUAL_REVIEW_REQUIRED: ['待审批人复核', 'warning'],
  NON_COMPLIANT_BLOCK: ['合规阻断', 'danger'],
  NOT_APPLICABLE: ['免扫描门禁', 'neutral'],
  PENDING_SCAN: ['待传盖章扫描件', 'warning'],
  VERIFIED_EFFECTIVE: ['已核验生效', 'success'],
};

/**
 * Checks for an own key, so that a code such as constructor does not find something inherited from
 * Object.
 */
const entryOf = (code: string) => (Object.hasOwn(STATUS, code) ? STATUS[code] : undefined);

/**
 * An unknown code is shown as it is, and only an empty one gets the general text.
 */
export const complianceStatusLabel = (code: string): string =>
  entryOf(code)?.[0] ?? (code || '未知状态');

const complianceStatusTone = (code: string): SemanticTone => entryOf(code)?.[1] ?? 'neutral';

export const complianceStatusEntry = (code: string, before = ''): CrmEnumEntry => ({
  description: '',
  known: entryOf(code) !== undefined,
  label: `${before}${complianceStatusLabel(code)}`,
  semantic: complianceStatusTone(code),
});

/** Seals for money, invoices or staff bind nobody to a contract. */
export const isValidBuyerSeal = ({
  partyRole,
  sealType,
}: Pick<ScanSeal, 'partyRole' | 'sealType'>) =>
  partyRole === 'BUYER' && /公章|合同专用章/.test(sealType) && !/财务|发票|人事/.test(sealType);

/** Where a finding lies over the picture of its page; even a dot can be seen. */
export function scanBoxStyle({ x1, x2, y1, y2 }: ScanBox) {
  // Coordinates are fractions of the page. The start stops at 99 percent, so that a box at the far
  // edge still begins on the page.
  const start = (from: number) => Math.min(99, Math.max(0, from * 100));
  // Cut at the page's end first, then raised to at least 2 percent. From 0.25 to 0.75 gives 50;
  // from 0.5 to 0.5 gives 2.
  const length = (from: number, to: number) =>
    Math.max(2, Math.min((to - from) * 100, 100 - start(from)));
  const percent = (value: number) => `${value.toFixed(2)}%`;
  return {
    height: percent(length(y1, y2)),
    left: percent(start(x1)),
    top: percent(start(y1)),
    width: percent(length(x1, x2)),
  };
}
