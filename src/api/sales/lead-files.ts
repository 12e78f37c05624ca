import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, requestClient } from '../request';
import type { LeadRecordQuery } from './leads';

export type AcquisitionFileFormat = 'csv' | 'xlsx';

/** What the user may do with files of leads. */
export interface LeadFileCapabilities {
  canExport: boolean;
  canImport: boolean;
}

/** The protected values of a lead, masked. */
export interface LeadContactValues {
  canEdit: boolean;
  canReveal: boolean;
  emailMask: string;
  mobileMask: string;
  updatedAt: string;
}

export interface LeadContactReveal {
  fields: Record<string, string>;
}

/** An import row or an inbound submission that a lead came from. */
export interface LeadIntakeSourceEntry {
  /** Of an import. */
  batchId?: string;
  formCode: string;
  receivedAt: string;
  /** Of an inbound submission. */
  sourceId?: string;
  sourceName: string;
  submissionId: string;
}

/** Five megabytes over a common line take far longer than other calls. */
export const FILE_TIMEOUT = 180_000;

const leadPath = (id: string) => `/v1/leads/${encodePathSegment(id)}`;
const contactValuesPath = (leadId: string) => `${leadPath(leadId)}/contact-values`;

export function getLeadFileCapabilitiesApi(): Promise<LeadFileCapabilities> {
  return requestClient.get('/v1/lead-file-capabilities');
}

/** Without ids, every lead that the query finds. */
export function createLeadExportApi(
  ids: readonly string[],
  { dataScope, ...query }: LeadRecordQuery,
  purpose: string,
): Promise<{ id: string }> {
  return requestClient.post(
    '/v1/lead-exports',
    { ids, purpose, query },
    dataScope ? { params: { dataScope } } : undefined,
  );
}

export function downloadLeadExportFileApi(
  id: string,
  format: AcquisitionFileFormat,
): Promise<ArrayBuffer> {
  return requestClient.get(`/v1/lead-exports/${encodePathSegment(id)}/file`, {
    params: { format },
    responseType: 'arraybuffer',
    timeout: FILE_TIMEOUT,
  });
}

export function getLeadContactValuesApi(
  leadId: string,
  config?: CrmRequestConfig,
): Promise<LeadContactValues> {
  return requestClient.get(contactValuesPath(leadId), config);
}

/** The service writes an audit entry for each reveal. */
export function revealLeadContactValuesApi(
  leadId: string,
  purpose: string,
): Promise<LeadContactReveal> {
  const path = `${contactValuesPath(leadId)}/reveal`;
  return requestClient.post(path, { purpose }, CRM_CREATION_CONFIG);
}

/** Null keeps a stored value, the empty text clears it. */
export function updateLeadContactValuesApi(
  leadId: string,
  mobile: null | string,
  email: null | string,
  purpose: string,
  expectedUpdatedAt: string,
): Promise<LeadContactValues> {
  const body = { email, expectedUpdatedAt, mobile, purpose };
  return requestClient.put(contactValuesPath(leadId), body, CRM_CREATION_CONFIG);
}

export function listLeadIntakeSourcesApi(leadId: string): Promise<LeadIntakeSourceEntry[]> {
  return requestClient.get(`${leadPath(leadId)}/intake-sources`);
}
