/*
 * Requests the quotations and stage documents of an opportunity and the requirement documents of a
 * customer, and offers downloaded bytes as a file. Small path builders encode the ids, and the
 * request functions append the action to the path they return. Downloads run through
 * readOfficeFile, which asks for raw bytes; saveBufferAsFile can then take those bytes and choose
 * their MIME type. Previews and lists are plain requests instead. No function catches a failed
 * request, so the caller has to handle the rejection.
 */
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import type { DocumentPreviewResult } from '../document-preview';
import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, panelRequestClient } from '../request';
import type { OpportunityStage } from './opportunity-records';

export type OfficeFileFormat = 'CSV' | 'DOCX' | 'PDF' | 'XLSX';

/** A product that quotations can name. */
export interface ActiveProduct {
  code: string;
  /**
   * listQuotableProducts keeps a product only if this is exactly 'CNY', so one in another currency
   * is missing from its list.
   */
  currency: string;
  id: string;
  name: string;
  /** Decimal places of its quantities, as far as the service names them */
  quantityPrecision?: number;
  /** Decimal text */
  standardPrice: string;
  status: string;
  unitName: string;
}

export interface QuotationDraft {
  deliveryTerms?: string;
  lines: {
    /** Per cent of the list price that is to be paid */
    discountRate: string;
    productId: string;
    /**
     * Text, not a number; quotedLine yields it trimmed and in plain digits, so '２' becomes '2'.
     */
    quantity: string;
    remark?: string;
  }[];
  paymentTerms?: string;
  quotationTitle?: string;
  remark?: string;
  /**
   * Nothing here fills this in; the caller has to supply it with the draft.
   */
  requestId: string;
  sellerName?: string;
  /** None: the platform's own master */
  templateId?: null | string;
  validUntil?: string;
}

type QuotationSnapshotStatus =
  'ACTIVE' | 'CONVERTED' | 'CONVERTED_TO_CONTRACT' | 'SUPERSEDED' | 'VOIDED';

/** One round of an opportunity's quotation; the amounts are the service's. */
export interface QuotationSnapshot {
  convertedContractId?: null | string;
  /**
   * The amounts are text: adding two of them with + would join the digits instead of summing them.
   */
  discountAmount: string;
  id: string;
  originalAmount: string;
  quotationNumber: string;
  snapshotStatus: QuotationSnapshotStatus;
  totalAmount: string;
  totalAmountUppercase: string;
  validUntil?: null | string;
  versionNo: number;
  xlsxFilename?: string;
  /** The file among the opportunity's attachments */
  xlsxRecordFileId: string;
}

/** What has changed from one round to another. */
export interface QuotationDiff {
  baseTotalAmount: string;
  baseVersionNo: number;
  deltaTotalAmount: string;
  lineDiffs: {
    baseLineAmount: string;
    changeType: string;
    deltaAmount: string;
    productName: string;
    skuCode: string;
    targetLineAmount: string;
  }[];
  targetTotalAmount: string;
  targetVersionNo: number;
}

export interface StageDocumentRequest {
  documentTitle?: string;
  generationNote?: string;
  includeXlsx: boolean;
  pendingHypothesesAndActions?: string[];
  requestId: string;
  stageCode: OpportunityStage;
  supplementalVerifiedNotes?: string[];
}

/** One file of a generated stage document. */
export interface StageDocumentFile {
  fileFormat: OfficeFileFormat;
  filename: string;
  id: string;
  /** The file among the opportunity's attachments */
  recordFileId: string;
}

/**
 * Carries no recordFileId, so an entry of this list cannot be matched to an attachment by that id;
 * only the files in GeneratedStageDocument name it.
 */
export interface StageDocument extends Omit<StageDocumentFile, 'recordFileId'> {
  /** Verified facts and open points are kept apart. */
  compliancePassed: boolean;
  stageCode: OpportunityStage;
  stageName: string;
  versionNo: number;
}

export interface GeneratedStageDocument {
  /**
   * Can be absent or null as well as a file, so test for it before reading its filename.
   */
  companionXlsx?: null | StageDocumentFile;
  docx: StageDocumentFile;
  stageName: string;
  versionNo: number;
  wonProjectSuggestion?: null | { handoverSummary: string; suggestedProjectName: string };
}

/**
 * The keys are upper case, and a lookup with 'xlsx' finds nothing. ZIP has a type here although
 * OfficeFileFormat does not list it.
 */
const MIME_TYPES: Readonly<Record<string, string>> = {
  CSV: 'text/csv;charset=utf-8',
  DOCX: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  PDF: 'application/pdf',
  XLSX: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ZIP: 'application/zip',
};

/**
 * Only the id is encoded. The part goes in as it stands, which lets 'quotations/diff' keep its
 * slash, so pass fixed text there and never an id.
 */
const opportunityPath = (id: string, part: string) =>
  `/v1/opportunities/${encodePathSegment(id)}/${part}`;
/**
 * Builds on opportunityPath and encodes the second id itself: plain ids o1 and q2 give
 * /v1/opportunities/o1/quotations/q2, to which callers add '/void' or '/preview'.
 */
const quotationPath = (opportunityId: string, quotationId: string) =>
  `${opportunityPath(opportunityId, 'quotations')}/${encodePathSegment(quotationId)}`;
const stageDocumentPath = (opportunityId: string, documentId: string) =>
  `${opportunityPath(opportunityId, 'stage-documents')}/${encodePathSegment(documentId)}`;
/**
 * These documents hang under the customer, so the first id is a customer's and not an
 * opportunity's; both are plain strings, and the compiler will not notice a mix-up.
 */
const requirementDocumentPath = (customerId: string, documentId: string) =>
  `/v1/customer-records/${encodePathSegment(customerId)}/requirement-documents/${encodePathSegment(documentId)}`;

/** The bytes of a file. */
export function readOfficeFile(
  path: string,
  params?: Readonly<Record<string, string>>,
): Promise<ArrayBuffer> {
  // Without this response type the declared ArrayBuffer would not hold, and binary files could be
  // damaged by being decoded as text.
  return panelRequestClient.get(path, { params, responseType: 'arraybuffer' });
}

export function listActiveProductsApi(): Promise<ActiveProduct[]> {
  // Narrows by status only; listQuotableProducts checks the status again and adds the currency.
  return panelRequestClient.get('/v1/products', { params: { status: 'ACTIVE' } });
}

/** Newest round first. */
export function listQuotationsApi(opportunityId: string): Promise<QuotationSnapshot[]> {
  return panelRequestClient.get(opportunityPath(opportunityId, 'quotations'));
}

export function createQuotationApi(
  opportunityId: string,
  draft: QuotationDraft,
): Promise<QuotationSnapshot> {
  return panelRequestClient.post(
    opportunityPath(opportunityId, 'quotations'),
    draft,
    CRM_CREATION_CONFIG,
  );
}

/** Without parameters the service chooses the two rounds. */
export function compareQuotationsApi(
  opportunityId: string,
  params?: Readonly<Record<string, string>>,
): Promise<QuotationDiff> {
  // With params left undefined the request names no rounds.
  return panelRequestClient.get(opportunityPath(opportunityId, 'quotations/diff'), { params });
}

export function convertQuotationToContractApi(
  opportunityId: string,
  quotationId: string,
  body: { contractName?: string } = {},
): Promise<{ contractNumber: string; totalAmount: string }> {
  // The body defaults to an empty object, so one is sent even when no contract name is given.
  const path = quotationPath(opportunityId, quotationId);
  return panelRequestClient.post(`${path}/convert-to-contract`, body, CRM_CREATION_CONFIG);
}

export function voidQuotationApi(opportunityId: string, quotationId: string): Promise<unknown> {
  // Posts neither a body nor CRM_CREATION_CONFIG, unlike the calls here that create a quotation, a
  // contract or a stage document.
  return panelRequestClient.post(`${quotationPath(opportunityId, quotationId)}/void`);
}

export function previewQuotationApi(
  opportunityId: string,
  quotationId: string,
): Promise<DocumentPreviewResult> {
  return panelRequestClient.get(`${quotationPath(opportunityId, quotationId)}/preview`);
}

export function downloadQuotationApi(
  opportunityId: string,
  quotationId: string,
): Promise<ArrayBuffer> {
  // Goes through readOfficeFile rather than the client, since that is where the bytes are asked
  // for.
  return readOfficeFile(`${quotationPath(opportunityId, quotationId)}/download`);
}

export function listStageDocumentsApi(opportunityId: string): Promise<StageDocument[]> {
  return panelRequestClient.get(opportunityPath(opportunityId, 'stage-documents'));
}

export function createStageDocumentApi(
  opportunityId: string,
  request: StageDocumentRequest,
): Promise<GeneratedStageDocument> {
  return panelRequestClient.post(
    opportunityPath(opportunityId, 'stage-documents'),
    request,
    CRM_CREATION_CONFIG,
  );
}

export function previewStageDocumentApi(
  opportunityId: string,
  documentId: string,
): Promise<DocumentPreviewResult> {
  return panelRequestClient.get(`${stageDocumentPath(opportunityId, documentId)}/preview`);
}

export function downloadStageDocumentApi(
  opportunityId: string,
  documentId: string,
): Promise<ArrayBuffer> {
  return readOfficeFile(`${stageDocumentPath(opportunityId, documentId)}/download`);
}

export function previewRequirementDocumentApi(
  customerId: string,
  documentId: string,
): Promise<DocumentPreviewResult> {
  return panelRequestClient.get(`${requirementDocumentPath(customerId, documentId)}/preview`);
}

export function downloadRequirementDocumentApi(
  customerId: string,
  documentId: string,
  format: 'csv' | 'xlsx' = 'xlsx',
): Promise<ArrayBuffer> {
  const path = requirementDocumentPath(customerId, documentId);
  // The format travels as a lower-case query value. It is not fit to be passed on to
  // saveBufferAsFile, whose table has upper-case keys.
  return readOfficeFile(`${path}/download`, { format });
}

/** Hands downloaded bytes to the user as a file of this format, or of the one that its name tells. */
export function saveBufferAsFile(
  bytes: ArrayBuffer,
  filename: string,
  format = /[^.]*$/.exec(filename.toUpperCase())?.[0] ?? '',
): void {
  // The default format is what follows the last dot, in upper case: 'offer.v2.xlsx' gives 'XLSX'.
  // A name without a dot gives the whole name, which is normally not in the table and falls back
  // to the general binary type. Object.hasOwn keeps inherited names such as 'constructor' from
  // counting as formats.
  const type = Object.hasOwn(MIME_TYPES, format) ? MIME_TYPES[format] : 'application/octet-stream';
  saveDownloadedFile(new Blob([bytes], { type }), filename, 10_000);
}
