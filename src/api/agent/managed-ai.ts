import { hasMenuPermission } from '@/framework/access/menu-permission';
import type { NavigationSnapshot } from '@/framework/access/navigation-grant';

import { encodePathSegment } from '../path-segment';
import { panelRequestClient } from '../request';
import { normalizeRequestError } from '../failures/request-error';
import { managedAiPlace } from './managed-ai-purposes';
import type { ManagedAiPurpose, ManagedAiReferenceType } from './managed-ai-purposes';

export type { ManagedAiPurpose, ManagedAiReferenceType } from './managed-ai-purposes';

export interface ManagedAiCapabilities {
  enabled: boolean;
  purposes: { purpose: ManagedAiPurpose; title: string }[];
}

/** Given by the service for a start, and passed on unread */
export type ManagedAiReference = Readonly<Record<string, unknown>>;

export interface ManagedAiStart {
  /** Chosen here, so that the same start can be sent again */
  operationId: string;
  purpose: ManagedAiPurpose;
  reference: ManagedAiReference;
}

/** The service may answer further states, which its message explains. */
type ManagedAiOperationStatus =
  'CANCELLED' | 'COMPLETED' | 'FAILED' | 'QUEUED' | 'RUNNING' | 'WAITING_DATA' | 'WAITING_MODEL';

export interface ManagedAiOperation {
  /** `HUMAN_REQUIRED`: a person looks through the draft before it is used. */
  disposition: string;
  /** Lines, with section headings in brackets */
  draft: string;
  /** How the operation stands, in the words of the service */
  message: string;
  /** What the data did not cover, and what a person must verify */
  missing: string[];
  needsReconciliation: boolean;
  operationId: string;
  purpose: ManagedAiPurpose;
  referenceId: string;
  referenceType: ManagedAiReferenceType;
  /** The data has changed since the draft was written. */
  sourceChanged: boolean;
  status: ManagedAiOperationStatus;
}

export interface ManagedAiBasisExcerpt {
  /** Quoted in the draft; otherwise it only supplements it. */
  cited: boolean;
  text: string;
}

export type ManagedAiCommand = 'cancel' | 'reconcile' | 'resume' | 'select';
export type ManagedAiExportFormat = 'CSV' | 'XLSX';

const path = '/v1/managed-ai';
const service = { baseURL: '/crm-agent', timeout: 60_000 };

const operationPath = (operationId: string) =>
  `${path}/operations/${encodePathSegment(operationId)}`;

const getManagedAiCapabilitiesApi = () =>
  panelRequestClient.get<ManagedAiCapabilities>(`${path}/capabilities`, service);

export const resolveManagedAiReferenceApi = (
  purpose: ManagedAiPurpose,
  referenceType: ManagedAiReferenceType,
  referenceId: string,
) =>
  panelRequestClient.post<ManagedAiReference>(
    `${path}/reference`,
    { purpose, referenceId, referenceType },
    service,
  );

export const startManagedAiOperationApi = (start: ManagedAiStart) =>
  operationIn(panelRequestClient.post(`${path}/operations`, start, service));

export const getManagedAiOperationApi = (operationId: string) =>
  operationIn(panelRequestClient.get(operationPath(operationId), service));

/** Nothing when there was none so far */
export async function getLatestManagedAiOperationApi(
  purpose: ManagedAiPurpose,
  referenceType: ManagedAiReferenceType,
  referenceId: string,
): Promise<ManagedAiOperation | undefined> {
  const params = { purpose, referenceId, referenceType };
  const answer = await panelRequestClient.get(`${path}/latest`, { ...service, params });
  return answer ? operationIn(answer) : undefined;
}

export const sendManagedAiCommandApi = (
  operationId: string,
  command: ManagedAiCommand,
  humanReviewConfirmed = false,
) => {
  const body =
    command === 'select' && humanReviewConfirmed ? { humanReviewConfirmed: true } : undefined;
  return operationIn(
    panelRequestClient.post(`${operationPath(operationId)}/${command}`, body, service),
  );
};

export const getManagedAiBasisApi = (operationId: string) =>
  panelRequestClient.get<ManagedAiBasisExcerpt[]>(`${operationPath(operationId)}/basis`, service);

export const exportManagedAiOperationApi = (
  operationId: string,
  format: ManagedAiExportFormat,
  reviewedDraft: string,
) =>
  panelRequestClient.post<ArrayBuffer>(
    `${operationPath(operationId)}/export`,
    { format, reviewedDraft },
    { ...service, responseType: 'arraybuffer' },
  );

/** What the service calls an analysis; empty when it does not offer it. */
export async function offeredManagedAiTitle(purpose: ManagedAiPurpose): Promise<string> {
  const { enabled, purposes } = await getManagedAiCapabilitiesApi();
  const offered = enabled && purposes.find((one) => one.purpose === purpose);
  return offered ? offered.title || 'AI分析' : '';
}

/** An answer that is cut off says nothing of the operation. */
async function operationIn(call: unknown): Promise<ManagedAiOperation> {
  const answer = (await call) as ManagedAiOperation | null;
  if (typeof answer?.operationId === 'string') return answer;
  throw new Error('No operation was answered');
}

/** Whether the analysis may be offered to the signed-in user. */
export function isManagedAiPurposeAvailable(
  grant: NavigationSnapshot | null | undefined,
  purpose: ManagedAiPurpose,
  referenceType: ManagedAiReferenceType,
): boolean {
  const { button, needs, pages } = managedAiPlace(purpose, referenceType);
  if (needs && !hasMenuPermission(grant, needs)) return false;
  return pages.some((page) => hasMenuPermission(grant, page, button));
}

const FAILURE_TEXTS: Readonly<Record<number, string>> = {
  401: '登录已失效，请重新登录。',
  403: '当前资料或分析权限已变化，请刷新。',
  409: '资料已变化，请刷新后重新分析。',
  429: '分析次数较多，请稍后重试。',
};

export function describeManagedAiError(error: unknown): string {
  const { status = 0 } = normalizeRequestError(error);
  return FAILURE_TEXTS[status] ?? 'AI分析暂不可用，请稍后核对原任务。';
}

export function isManagedAiAuthFailure(error: unknown): boolean {
  return [401, 403].includes(normalizeRequestError(error).status ?? 0);
}
