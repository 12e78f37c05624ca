/*
 * Builds a full compliance result for one contract without opening the scan. Words in the filename
 * set flags, the flags decide the rule results, and these decide summary and verdict. Extracted
 * values, seals, signatures and clause differences come from the same flags. No state is kept, so
 * equal arguments give equal results.
 */
import type {
  ComplianceCheck,
  CompliancePolicy,
  ComplianceStatus,
} from '../../../src/api/sales/contract-compliance';

/**
 * What a sound scan is reported to show. Only the number is compared with the filename; the other
 * values are passed on into the result.
 */
interface ScannedContract {
  buyerName: string;
  number: string;
  signedDate: string;
  total: string;
  uppercase: string;
}

/**
 * Fractions of the page's width and height. Seal and signature are placed on the last page, the
 * alteration on alteredPage.
 */
const sealBox = { x1: 0.16, x2: 0.4, y1: 0.66, y2: 0.83 };
const signatureBox = { x1: 0.46, x2: 0.7, y1: 0.72, y2: 0.78 };
const alterationBox = { x1: 0.3, x2: 0.62, y1: 0.3, y2: 0.34 };

/**
 * Stands in for the model that reads scans: the file's name tells what it finds. The number of
 * another contract, "无章", "财务章", "金额不符", "未签字" and "手写" are flaws; any other name is sound.
 */
export function readScan(
  filename: string,
  contract: ScannedContract,
  policy: CompliancePolicy,
  pageCount: number,
): Pick<
  ComplianceCheck,
  | 'clauseDiffs'
  | 'extractedPayload'
  | 'handwrittenAlterations'
  | 'ruleResults'
  | 'seals'
  | 'signatures'
  | 'summaryText'
> & { verdict: ComplianceStatus } {
  const tells = (...words: string[]) => words.some((word) => filename.includes(word));
  // The match ends in a letter, digit or underscore, so "HT-12-.pdf" and "HT-12无章.pdf" both give
  // "HT-12". A filename without such a number leaves this undefined and does not count as foreign.
  const named = /HT-[\w-]*\w/.exec(filename)?.[0];
  // The name may go on behind the number.
  const foreign = named !== undefined && !named.startsWith(contract.number);
  const sealless = tells('无章', '缺章');
  const wrongSeal = tells('财务章');
  const unsigned = tells('未签字', '缺签');
  const altered = tells('手写', '涂改');
  // Page 2, or page 1 when the scan has a single page.
  const alteredPage = Math.min(2, pageCount);
  const wrongTotal = tells('金额不符');

  // The flaw is either false or the message to show. The status argument takes effect only with a
  // flaw and blocks unless the caller passes another.
  const rule = (
    ruleCode: string,
    ruleName: string,
    flaw: false | string,
    status: ComplianceStatus = 'NON_COMPLIANT_BLOCK',
  ) => ({
    message: flaw || '与定稿一致',
    ruleCode,
    ruleName,
    status: flaw ? status : ('PASS' as const),
  });
  // A missing seal takes precedence over a wrong one when the name tells of both. A missing
  // signature is a flaw only if the policy requires one, though the signatures below report it as
  // absent either way. For signature and alteration the policy also sets the severity.
  const ruleResults = [
    rule('CONTRACT_NO', '合同编号一致', foreign && `扫描件合同编号为 ${named}`),
    rule('BUYER_NAME', '买方主体一致', foreign && '买方名称与定稿不符'),
    rule(
      'BUYER_SEAL',
      '买方印章有效',
      (sealless && '未检出买方印章') || (wrongSeal && '仅检出财务专用章'),
    ),
    rule('TOTAL_AMOUNT', '大小写金额一致', wrongTotal && '扫描件金额与定稿不符'),
    rule(
      'BUYER_SIGNATURE',
      '买方代表签字',
      unsigned && policy.requireBuyerSignature && '未检出买方代表签字',
      policy.missingSignatureAction,
    ),
    rule(
      'ALTERATION',
      '无手写涂改',
      altered && `第 ${alteredPage} 页有手写改动`,
      policy.handwrittenAlterationAction,
    ),
  ];
  const flaws = ruleResults.filter(({ status }) => status !== 'PASS');
  // One blocking flaw outweighs the rest. A handwritten change whose policy action is
  // MANUAL_REVIEW_REQUIRED, as the sole flaw, gives "1 项待处理" and a manual review.
  const blocked = flaws.some(({ status }) => status === 'NON_COMPLIANT_BLOCK');
  // A missing seal leaves its list empty, whereas a missing signature keeps its entry with
  // signaturePresent false and no date.
  return {
    clauseDiffs: altered
      ? [
          {
            actualText: '验收期限改为“15 个工作日”',
            clauseIndex: 3,
            coreClause: true,
            diffType: '手写改动',
            expectedText: '买方在到货后 5 个工作日内完成验收',
          },
        ]
      : [],
    extractedPayload: {
      buyerName: foreign ? '另一家买方' : contract.buyerName,
      contractNo: foreign ? named : contract.number,
      lowercaseTotalRaw: wrongTotal ? '未能辨认' : contract.total,
      uppercaseTotalRaw: wrongTotal ? '未能辨认' : contract.uppercase,
    },
    handwrittenAlterations: altered
      ? [{ bbox: alterationBox, contentSummary: '验收期限改为 15 个工作日', pageNo: alteredPage }]
      : [],
    ruleResults,
    seals: sealless
      ? []
      : [
          {
            bbox: sealBox,
            entityName: foreign ? '另一家买方' : contract.buyerName,
            pageNo: pageCount,
            partyRole: 'BUYER',
            sealType: wrongSeal ? '财务专用章' : '合同专用章',
            secondaryZoomVerified: true,
          },
        ],
    signatures: [
      {
        bbox: signatureBox,
        pageNo: pageCount,
        signaturePresent: !unsigned,
        signedDate: unsigned ? null : contract.signedDate,
        signerName: null,
      },
    ],
    summaryText: flaws.length > 0 ? `${flaws.length} 项待处理` : '全部通过',
    verdict: blocked
      ? 'NON_COMPLIANT_BLOCK'
      : flaws.length > 0
        ? 'MANUAL_REVIEW_REQUIRED'
        : 'COMPLIANT_PASS',
  };
}
