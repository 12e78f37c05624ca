import { encodePathSegment } from './path-segment';
import { createCrmRequestClient } from './request';
import type { CrmRequestClient, CrmRequestConfig } from './request';

/** What may be asked for now. */
export interface TenantExportOptions {
  /** The export that is still queued or running */
  activeRequestId: null | string;
  attachmentSizeText: string;
  attachmentsAvailable: boolean;
  businessAvailable: boolean;
  canRequest: boolean;
}

export interface TenantExportRequest {
  businessScope: 'ALL' | 'NONE';
  includeAttachments: boolean;
  modules: string[];
  reason: string;
}

/** One part of a package */
export interface TenantExportFile {
  fileName: string;
  id: string;
  partLabelZh: string;
  sizeText: string;
}

export interface TenantExportJob {
  actions: { canDownload: boolean };
  createdAt: string;
  downloadExpiresAt?: null | string;
  failureMessageZh?: null | string;
  files: TenantExportFile[];
  id: string;
  reason: string;
  requestNo: string;
  scope: { summaryZh: string };
  status: { code: string; labelZh: string };
}

/** Opens one file once. */
export interface TenantExportTicket {
  downloadUrl: string;
  fileName: string;
}

const service = '/crm-billing';
const root = '/v1/tenant-exports';
/** An archive of everything takes its time. */
const patience = 180_000;

let client: CrmRequestClient | undefined;

/** Made for the few who ever need it */
const billingRequestClient = () =>
  (client ??= createCrmRequestClient(service, { responseReturn: 'body' }, false, {
    userCentre: true,
  }));

export function getTenantExportOptionsApi(config?: CrmRequestConfig): Promise<TenantExportOptions> {
  return billingRequestClient().get(`${root}/options`, config);
}

/** The newest first */
export function listTenantExportsApi(
  config?: CrmRequestConfig,
): Promise<{ items?: TenantExportJob[] }> {
  return billingRequestClient().get(root, { ...config, params: { page: 1, size: 20 } });
}

export function requestTenantExportApi(request: TenantExportRequest): Promise<unknown> {
  return billingRequestClient().post(root, request);
}

export function createTenantExportDownloadTicketApi(
  exportId: string,
  fileId: string,
): Promise<TenantExportTicket> {
  const file = `${encodePathSegment(exportId)}/files/${encodePathSegment(fileId)}`;
  return billingRequestClient().post(`${root}/${file}/download-tickets`);
}

/** Only from the service itself: the request bears the user's sign-in. */
export async function downloadTenantExportFileApi(downloadUrl: string): Promise<ArrayBuffer> {
  const path = downloadUrl.startsWith(`${service}/`)
    ? downloadUrl.slice(service.length)
    : downloadUrl;
  if (!/^\/(?![/\\])/.test(path)) throw new Error('下载地址无效，请刷新后重试。');
  return billingRequestClient().get(path, { responseType: 'arraybuffer', timeout: patience });
}
