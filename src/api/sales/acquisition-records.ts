/*
 * Wraps the CRM service's endpoints for inbound sources, inbound submissions and lead import
 * batches. An `AcquisitionMode` selects both the path, through `collections`, and the record type,
 * through `AcquisitionRecords`, so one list call and one read call serve all three kinds. Changes
 * to a saved record go to paths built from `recordPath`, and many of them send the `updatedAt`
 * last seen as `expectedUpdatedAt`. An import file is sent once for its headers and again with the
 * mapping to create a batch, which then takes row decisions and commands. No state is held here
 * and answers are not checked at run time.
 */
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, requestClient } from '../request';
import { FILE_TIMEOUT } from './lead-files';
import type { AcquisitionFileFormat } from './lead-files';

type InboundSubmissionStatus = 'CREATED' | 'LINKED' | 'PENDING' | 'REJECTED';
export type InboundResolveAction = 'CREATE' | 'LINK_CUSTOMER' | 'LINK_LEAD' | 'REJECT';
type ConsentBasis = 'CUSTOMER_SUBMITTED' | 'MANUAL_ENTRY' | 'PLATFORM_AUTHORIZED';
export type LeadImportBatchState = 'CANCELLED' | 'DONE' | 'PREVIEW' | 'RUNNING';
export type LeadImportCommand = 'cancel' | 'execute' | 'purge' | 'retry';
/**
 * Narrower than `InboundResolveAction`: a row can be tied to a lead but not to a customer, and it
 * is skipped rather than rejected.
 */
export type LeadImportRowAction = 'CREATE' | 'LINK_LEAD' | 'SKIP';
export type LeadImportValidation =
  'CANDIDATES' | 'FILE_DUPLICATE' | 'INVALID_FIELDS' | 'ORIGIN_EXISTS' | 'VALID';

/** An outside system or a public form that may send submissions. */
export interface InboundSource {
  /** Fixed once the source is saved. */
  code: string;
  createdAt: string;
  /** New submissions taken on one day in Beijing. */
  dailyLimit: number;
  enabled: boolean;
  formCodes: string[];
  id: string;
  /** The user may change it and publish its forms. */
  manage: boolean;
  name: string;
  ownerUserId: string;
  /** The user as whom a trusted system calls. */
  principalUserId: string;
  updatedAt: string;
}

/** What somebody sent, until a member of staff has settled it once. */
export interface InboundSubmission {
  action?: InboundResolveAction | null;
  canResolve: boolean;
  canReveal: boolean;
  companyName?: null | string;
  consentAt: string;
  consentBasis: ConsentBasis;
  createdAt: string;
  emailMask: string;
  formCode: string;
  id: string;
  /** The lead that it became, or was tied to */
  leadId?: null | string;
  mobileMask: string;
  name: string;
  occurredAt: string;
  ownerUserId: string;
  reason?: null | string;
  sourceName: string;
  status: InboundSubmissionStatus;
  updatedAt: string;
}

export interface LeadImportRow {
  action: LeadImportRowAction;
  /** Leads that may be the same one. */
  candidates: { id: string; name: string }[];
  emailMask: string;
  id: string;
  mobileMask: string;
  name: string;
  rowNumber: number;
  status: string;
  targetLeadId?: null | string;
  validation: LeadImportValidation;
  validationMessage?: null | string;
}

/** A checked file; its rows become leads run by run. */
export interface LeadImportBatch {
  canCancel: boolean;
  canDecide: boolean;
  canExecute: boolean;
  canPurge: boolean;
  canRetry: boolean;
  createdAt: string;
  /** Until then the encrypted input is kept. */
  expiresAt: string;
  failed: number;
  id: string;
  ownerUserId: string;
  processed: number;
  /** Only in the answer of a single read. */
  rows?: LeadImportRow[];
  skipped: number;
  state: LeadImportBatchState;
  succeeded: number;
  total: number;
  updatedAt: string;
}

/**
 * Ties each mode to its record type. `AcquisitionMode` is derived from these keys, so a new key
 * does not compile until `collections` here and the row actions in acquisition-rules have an entry
 * for it.
 */
export interface AcquisitionRecords {
  imports: LeadImportBatch;
  inbound: InboundSubmission;
  sources: InboundSource;
}
export type AcquisitionMode = keyof AcquisitionRecords;

/**
 * `canCreate` is told once for the page, unlike the `can…` flags of the records, which belong to
 * one record each.
 */
export interface AcquisitionPage<T> {
  canCreate: boolean;
  items: T[];
  page: number;
  size: number;
  total: number;
}

export interface AcquisitionQuery {
  keyword: string;
  page: number;
  size: number;
  /** Of submissions */
  sourceId?: string;
  /** Of imports */
  state?: string;
  /** Of submissions */
  status?: string;
}

/**
 * Serves both creation and change. `saveInboundSourceApi` chooses the request by the id alone, so
 * `expectedUpdatedAt` has to be filled in by the caller when an id is passed.
 */
export interface InboundSourceBody {
  code: string;
  dailyLimit: number;
  /** Absent for a new source. */
  expectedUpdatedAt?: string;
  formCodes: string[];
  name: string;
  ownerUserId: string;
  principalUserId: string;
}

/**
 * The type does not tie the target to the action: `LINK_LEAD` compiles without a `leadId`.
 * `validateAcquisitionDecision` is the check that a linking action has a target.
 */
export interface InboundResolveBody {
  action: InboundResolveAction;
  customerId?: string;
  expectedUpdatedAt: string;
  leadId?: string;
  reason: string;
}

export interface InboundSubmissionReveal {
  consentReference?: null | string;
  consentVersion?: null | string;
  fields: Record<string, string>;
}

/**
 * `rowId` refers to `LeadImportRow.id`, which is a string, and not to the numeric `rowNumber`.
 */
export interface LeadImportDecision {
  action: LeadImportRowAction;
  leadId?: string;
  reason: string;
  rowId: string;
}

export interface LeadImportUpload {
  file: File;
  format: AcquisitionFileFormat;
  /** Headers of the file by field. */
  mapping: Readonly<Record<string, string>>;
  ownerUserId: string;
  purpose: string;
  /** The same for a repeated upload. */
  uploadKey: string;
}

/**
 * `as const` keeps `responseType` as the literal 'arraybuffer' instead of a plain string. The
 * binary type matters because a workbook decoded as text would be damaged.
 */
const DOWNLOAD = { responseType: 'arraybuffer', timeout: FILE_TIMEOUT } as const;
/**
 * Shared by the two calls that send a file, so inspection and batch creation wait equally long.
 */
const UPLOAD = { headers: { 'Content-Type': 'multipart/form-data' }, timeout: FILE_TIMEOUT };

/**
 * The base path of each mode. List calls use it as it stands, and `recordPath` appends the id.
 */
const collections: Readonly<Record<AcquisitionMode, string>> = {
  imports: '/v1/lead-import-batches',
  inbound: '/v1/inbound-submissions',
  sources: '/v1/inbound-sources',
};
/**
 * The id is passed through `encodePathSegment` so that it stays a single segment of the path. Mode
 * 'imports' with the id 'b7' gives /v1/lead-import-batches/b7, to which callers append parts such
 * as /report.
 */
const recordPath = (mode: AcquisitionMode, id: string) =>
  `${collections[mode]}/${encodePathSegment(id)}`;

/**
 * The mode passed fixes the item type: 'inbound' yields a page of `InboundSubmission`.
 */
export function listAcquisitionRecordsApi<M extends AcquisitionMode>(
  mode: M,
  params: AcquisitionQuery,
  config?: CrmRequestConfig,
): Promise<AcquisitionPage<AcquisitionRecords[M]>> {
  // `params` comes after the spread, so it replaces any `params` in `config` as a whole; the two
  // are not merged.
  return requestClient.get(collections[mode], { ...config, params });
}

/**
 * The return type follows from the mode alone. Nothing compares the answer with it, so a wrong
 * entry in `collections` would still compile.
 */
export function getAcquisitionRecordApi<M extends AcquisitionMode>(
  mode: M,
  id: string,
  config?: CrmRequestConfig,
): Promise<AcquisitionRecords[M]> {
  return requestClient.get(recordPath(mode, id), config);
}

/** Without an id the source is a new one. */
export function saveInboundSourceApi(body: InboundSourceBody, id?: string): Promise<unknown> {
  // An empty id counts as none, so it leads to a POST on the collection and not to a PUT on a path
  // without an id.
  return id
    ? requestClient.put(recordPath('sources', id), body)
    : requestClient.post(collections.sources, body);
}

/**
 * Switching a source on or off is separate from saving it: `InboundSourceBody` has no `enabled`
 * field, and this call asks for a reason as well.
 */
export function setInboundSourceEnabledApi(
  id: string,
  enabled: boolean,
  reason: string,
  expectedUpdatedAt: string,
): Promise<unknown> {
  return requestClient.post(`${recordPath('sources', id)}/actions`, {
    enabled,
    expectedUpdatedAt,
    reason,
  });
}

/**
 * The type demands a `requestId` from the caller and none is made here, so a caller that repeats a
 * request can send the same one again.
 */
export function resolveInboundSubmissionApi(
  id: string,
  body: InboundResolveBody & { requestId: string },
): Promise<unknown> {
  return requestClient.post(`${recordPath('inbound', id)}/resolve`, body);
}

/** The service writes an audit entry for each reveal. */
export function revealInboundSubmissionApi(
  id: string,
  purpose: string,
): Promise<InboundSubmissionReveal> {
  // The purpose travels in the body of a POST, which keeps it out of the URL, and the request is
  // not a plain read because it leaves an audit entry.
  const path = `${recordPath('inbound', id)}/reveal`;
  return requestClient.post(path, { purpose }, CRM_CREATION_CONFIG);
}

export function getLeadImportSchemaApi(): Promise<{ columns: string[] }> {
  return requestClient.get('/v1/lead-import-schema');
}

/**
 * Sends no mapping and gets back only the headers that a mapping can refer to. No handle to the
 * file is returned, so `createLeadImportBatchApi` needs the `File` again.
 */
export function inspectLeadImportFileApi(
  file: File,
  format: AcquisitionFileFormat,
): Promise<{ headers: string[] }> {
  return requestClient.post('/v1/lead-import-inspection', formOf({ file, format }), UPLOAD);
}

export function createLeadImportBatchApi(upload: LeadImportUpload): Promise<LeadImportBatch> {
  const { file, format, mapping, ownerUserId, purpose, uploadKey } = upload;
  // A form part is either a file or text, so the mapping is sent as JSON: { name: 'Title' }
  // becomes the text {"name":"Title"}.
  const form = formOf({
    file,
    format,
    mapping: JSON.stringify(mapping),
    ownerUserId,
    uploadKey,
    templateVersion: '1',
    purpose,
  });
  return requestClient.post(collections.imports, form, UPLOAD);
}

/**
 * One `expectedUpdatedAt` covers the whole batch, however many rows are decided; the rows carry no
 * version of their own.
 */
export function saveLeadImportDecisionsApi(
  id: string,
  expectedUpdatedAt: string,
  rows: readonly LeadImportDecision[],
): Promise<unknown> {
  return requestClient.put(`${recordPath('imports', id)}/decisions`, { expectedUpdatedAt, rows });
}

export function runLeadImportCommandApi(
  id: string,
  command: LeadImportCommand,
  expectedUpdatedAt: string,
  reason: string,
): Promise<unknown> {
  // The command is the last path segment and needs no encoding because its type is a closed set of
  // plain words. 'execute' on the batch 'b7' posts to /v1/lead-import-batches/b7/execute.
  return requestClient.post(`${recordPath('imports', id)}/${command}`, {
    expectedUpdatedAt,
    reason,
  });
}

export function downloadLeadImportTemplateApi(format: AcquisitionFileFormat): Promise<ArrayBuffer> {
  // `DOWNLOAD` is spread into a new object, so the shared constant stays unchanged when `params`
  // is added.
  return requestClient.get('/v1/lead-import-template', { ...DOWNLOAD, params: { format } });
}

/** Without plain contact values. */
export function downloadLeadImportReportApi(
  id: string,
  format: AcquisitionFileFormat,
): Promise<ArrayBuffer> {
  return requestClient.get(`${recordPath('imports', id)}/report`, {
    ...DOWNLOAD,
    params: { format },
  });
}

/**
 * Parts are appended in the order of the object's keys. The type admits no undefined value, which
 * matters because `FormData.append` would turn one into the text 'undefined'.
 */
function formOf(parts: Readonly<Record<string, File | string>>): FormData {
  const form = new FormData();
  for (const [name, value] of Object.entries(parts)) form.append(name, value);
  return form;
}
