import type { DocumentPreviewResult } from '../document-preview';
import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, panelRequestClient } from '../request';
import { readOfficeFile } from './sales-documents';
import type { OfficeFileFormat } from './sales-documents';

export type DocumentCategory = 'PURCHASE_CONTRACT' | 'QUOTATION';

/** A master from which the service writes contracts or quotations. */
export interface DocumentTemplate {
  /** The platform's own master may have none. */
  id?: null | string;
  isDefault: boolean;
  revision: number;
  /** The placeholders that the service found in the file */
  slots: { key: string }[];
  sourceKind: 'PLATFORM_BUILTIN' | 'TENANT_CUSTOM';
  templateCode: string;
  templateName: string;
  templateState: 'DISABLED' | 'DRAFT' | 'PUBLISHED';
}

export type ContractFileFormat = Exclude<OfficeFileFormat, 'CSV'>;

/** One file of a version; every version has one in each format. */
export interface GeneratedContractDocument {
  fileFormat: ContractFileFormat;
  filename: string;
  id: string;
  versionNo: number;
}

export interface ContractDocumentGeneration {
  /** Facts that the records lack, by placeholder */
  customSlots?: Readonly<Record<string, string>>;
  deliveryTerms?: string;
  generationNote?: string;
  /** The text that the user worked from */
  parentDocumentId: null | string;
  requestId: string;
  sellerAddress?: string;
  sellerBankAccount?: string;
  sellerContact?: string;
  sellerName?: string;
  sellerTaxNo?: string;
  specialClauses?: string;
  /** None: the platform's own master */
  templateId: null | string;
  warrantyTerms?: string;
}

export type MallOrderStatus = 'EFFECTIVE' | 'PENDING_SIGN';

/** An order of the tenant's own shop with the contract that was made for it. */
export interface ExternalMallOrder {
  buyerName: string;
  contractId: string;
  contractNo: string;
  externalOrderNo: string;
  id: string;
  mallChannel: string;
  totalAmount: string;
}

export interface ExternalMallOrderLine {
  /** Percentage taken off the price */
  discountRate: string;
  productName: string;
  quantity: string;
  skuCode: string;
  unit: string;
  unitPrice: string;
}

export interface ExternalMallOrderSync {
  buyerName: string;
  buyerTaxNo?: string;
  externalOrderNo: string;
  lines: ExternalMallOrderLine[];
  mallChannel: string;
  orderStatus: MallOrderStatus;
  requestId: string;
  sellerName?: string;
  totalAmount: string;
}

export interface SyncedMallOrder {
  contractNo: string;
  externalOrderNo: string;
  orderStatus: MallOrderStatus;
  totalAmount: string;
}

const templates = '/v1/document-templates';
const mallOrders = '/v1/external-mall-orders';
/** Masters may hold pictures. */
const MASTER_TIMEOUT = 180_000;

const templatePath = (id: string) => `${templates}/${encodePathSegment(id)}`;
const documentsPath = (contractId: string) =>
  `/v1/contracts/${encodePathSegment(contractId)}/generated-documents`;
const documentPath = (contractId: string, documentId: string) =>
  `${documentsPath(contractId)}/${encodePathSegment(documentId)}`;

export function listDocumentTemplatesApi(
  category: DocumentCategory = 'PURCHASE_CONTRACT',
): Promise<DocumentTemplate[]> {
  return panelRequestClient.get(templates, { params: { category } });
}

/** The form holds `file`, `templateCode`, `templateName` and `docCategory`. */
export function uploadDocumentTemplateApi(form: FormData): Promise<DocumentTemplate> {
  return panelRequestClient.post(templates, form, { timeout: MASTER_TIMEOUT });
}

export function publishDocumentTemplateApi(
  templateId: string,
  setAsDefault = true,
): Promise<DocumentTemplate> {
  return panelRequestClient.post(`${templatePath(templateId)}/publish`, { setAsDefault });
}

export function disableDocumentTemplateApi(templateId: string): Promise<unknown> {
  return panelRequestClient.put(`${templatePath(templateId)}/disable`);
}

/** Newest version first. */
export function listContractDocumentsApi(contractId: string): Promise<GeneratedContractDocument[]> {
  return panelRequestClient.get(documentsPath(contractId));
}

export function generateContractDocumentsApi(
  contractId: string,
  generation: ContractDocumentGeneration,
): Promise<{ versionNo: number }> {
  return panelRequestClient.post(documentsPath(contractId), generation, CRM_CREATION_CONFIG);
}

export function previewContractDocumentApi(
  contractId: string,
  documentId: string,
): Promise<DocumentPreviewResult> {
  return panelRequestClient.get(`${documentPath(contractId, documentId)}/preview`);
}

export function downloadContractDocumentApi(
  contractId: string,
  documentId: string,
): Promise<ArrayBuffer> {
  return readOfficeFile(`${documentPath(contractId, documentId)}/download`);
}

export function listExternalMallOrdersApi(): Promise<ExternalMallOrder[]> {
  return panelRequestClient.get(mallOrders);
}

export function syncExternalMallOrdersApi(order: ExternalMallOrderSync): Promise<SyncedMallOrder> {
  return panelRequestClient.post(`${mallOrders}/sync`, order, CRM_CREATION_CONFIG);
}
