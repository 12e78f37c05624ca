/*
 * Runs the compliance check of a contract's scan against the approved values. The workbench read
 * returns the contract's state, its latest check, the policy and what the user may do next. An
 * upload adds a check but answers without that check's id, so the workbench has to be read again
 * before a page can be fetched or a review sent. Archiving works on the contract, whereas the
 * policy is saved without naming one.
 */
import { encodePathSegment } from '../path-segment';
import { panelRequestClient } from '../request';
import { readOfficeFile } from './sales-documents';
import type { ContractComplianceStatus } from './trade-record-fields';

/** The state of a contract, or the verdict of one check of its scan. */
export type ComplianceStatus = 'COMPLIANT_PASS' | ContractComplianceStatus;

/** What a flaw of the scan leads to */
export type ComplianceAction = 'MANUAL_REVIEW_REQUIRED' | 'NON_COMPLIANT_BLOCK';

export interface CompliancePolicy {
  blockPrepaymentUntilVerified: boolean;
  handwrittenAlterationAction: ComplianceAction;
  missingSignatureAction: ComplianceAction;
  requireBuyerSignature: boolean;
}

/** Corners as fractions of the page's width and height */
export interface ScanBox {
  /**
   * On a picture 1000 pixels wide, an `x1` of 0.1 and an `x2` of 0.3 span pixels 100 to 300, so a
   * box fits at any zoom.
   */
  x1: number;
  x2: number;
  y1: number;
  y2: number;
}

export interface ScanSeal {
  bbox: ScanBox;
  entityName: string;
  pageNo: number;
  partyRole: string;
  sealType: string;
  secondaryZoomVerified: boolean;
}

interface ScanSignature {
  bbox: ScanBox;
  pageNo: number;
  /**
   * An entry may say that no signature is there, so the length of the list is not the number of
   * signatures.
   */
  signaturePresent: boolean;
  signedDate?: null | string;
  signerName?: null | string;
}

interface ScanAlteration {
  bbox: ScanBox;
  contentSummary: string;
  pageNo: number;
}

export interface ComplianceCheck {
  checkNo: number;
  clauseDiffs: {
    actualText?: null | string;
    clauseIndex: number;
    coreClause: boolean;
    diffType: string;
    expectedText?: null | string;
  }[];
  extractedPayload?: null | {
    buyerName?: null | string;
    contractNo?: null | string;
    lowercaseTotalRaw?: null | string;
    uppercaseTotalRaw?: null | string;
  };
  handwrittenAlterations: ScanAlteration[];
  /**
   * The page and review routes take this id, not `checkNo`.
   */
  id: string;
  pageCount: number;
  reviewComment?: null | string;
  reviewedAt?: null | string;
  reviewedBy?: null | string;
  reviewStatus?: null | string;
  ruleResults: {
    message: string;
    ruleCode: string;
    ruleName: string;
    /**
     * A single rule may report `PASS`, which the contract's own status never uses, so test for
     * both it and `COMPLIANT_PASS`.
     */
    status: 'PASS' | ComplianceStatus;
  }[];
  seals: ScanSeal[];
  signatures: ScanSignature[];
  summaryText: string;
  vlmChannelStatus: string;
}

export interface ComplianceWorkbench {
  /** The approved final values, which scans are compared with */
  authoritativeSnapshot: {
    buyerName: string;
    contractNo: string;
    currency: string;
    referenceDocumentId?: null | string;
    /**
     * Amounts are strings, so they can be shown digit for digit without floating-point rounding.
     */
    totalAmount?: null | string;
    totalAmountPlain?: null | string;
    totalAmountUppercase: string;
  };
  canArchive: boolean;
  canReview: boolean;
  complianceStatus: ComplianceStatus;
  contractNo: string;
  /**
   * Null when there is no check to show; pages and reviews need one.
   */
  latestCheck: ComplianceCheck | null;
  policy: CompliancePolicy;
  signedArchivedAt?: null | string;
  signedArchivedBy?: null | string;
}

export interface ComplianceScanResult {
  checkNo: number;
  /**
   * The state of the contract, kept apart from `verdict`, which is about this scan.
   */
  contractComplianceStatus: ComplianceStatus;
  seals: ScanSeal[];
  verdict: ComplianceStatus;
}

/** Every page is read by a model. */
const SCAN_TIMEOUT = 90_000;

const contractPath = (id: string) => `/v1/contracts/${encodePathSegment(id)}`;
const checksPath = (contractId: string) => `${contractPath(contractId)}/compliance-checks`;
/**
 * Builds on the two paths above: contract `c1` and check `k2` give
 * `/v1/contracts/c1/compliance-checks/k2`.
 */
const checkPath = (contractId: string, checkId: string) =>
  `${checksPath(contractId)}/${encodePathSegment(checkId)}`;

export function listComplianceChecksApi(contractId: string): Promise<ComplianceWorkbench> {
  return panelRequestClient.get(checksPath(contractId));
}

export function uploadComplianceScanApi(
  contractId: string,
  form: FormData,
  params: { referenceDocumentId?: string; requestId: string },
): Promise<ComplianceScanResult> {
  // The form is the body, so the request id and the reference document travel in the query string.
  return panelRequestClient.post(checksPath(contractId), form, { params, timeout: SCAN_TIMEOUT });
}

/** The picture of a page; pages count from 1. */
export function complianceCheckPageApi(
  contractId: string,
  checkId: string,
  pageNo: number,
): Promise<ArrayBuffer> {
  return readOfficeFile(`${checkPath(contractId, checkId)}/pages/${pageNo}`);
}

/**
 * Answers with the contract's new status alone. The check's own review fields have to be read
 * again from the workbench.
 */
export function reviewComplianceCheckApi(
  contractId: string,
  checkId: string,
  review: { approved: boolean; comment: string },
): Promise<{ contractComplianceStatus: ComplianceStatus }> {
  return panelRequestClient.post(`${checkPath(contractId, checkId)}/review`, review);
}

export function archiveContractApi(
  contractId: string,
): Promise<{ contractNo: string; signedArchivedAt: string }> {
  return panelRequestClient.post(`${contractPath(contractId)}/archive`);
}

/**
 * Sends all four settings at once, so start from the `policy` that the workbench returned and
 * change what is needed.
 */
export function saveCompliancePolicyApi(policy: CompliancePolicy): Promise<unknown> {
  return panelRequestClient.put('/v1/contracts/compliance-policy', policy);
}
