import { encodePathSegment } from '../path-segment';
import { panelRequestClient, requestClient, type CrmRequestConfig } from '../request';
import type { FollowUpDraft, FollowUpRecord } from '../sales/follow-up-operations';
import { COMMUNICATION_CONSENT_VERSION } from './communication-rules';
import type {
  CommunicationSourceKind,
  TranscriptionProgress,
  TranscriptSegment,
} from './communication-rules';
import type { GroupCommunicationFile } from './group-communication';

export interface CommunicationRow {
  customerId: string;
  /** Nobody can read it from then on. */
  expiresAt: string;
  id: string;
  occurredAt: string;
  source: CommunicationSourceKind;
  status: string;
}

/** One piece of work communication with a customer, kept as text. */
export interface Communication extends CommunicationRow {
  canEdit: boolean;
  /** The proofread transcript; empty until there is one */
  corrected: TranscriptSegment[];
  /** Shared with those who may see the customer */
  customerTeam: boolean;
  /** As it was said; proofreading never changes it. */
  original: TranscriptSegment[];
  /** What keeps words of it when it is given up */
  quotedIn?: CommunicationQuotes;
  revision: number;
}

export interface CommunicationQuotes {
  /** When each of them took place */
  followUps: string[];
  /** Confirmed fields of the customer's profile */
  profileFields: string[];
}

export interface CommunicationPage {
  hasNext: boolean;
  items: CommunicationRow[];
}

/** What every intake says. A recording is known by its `requestId` from then on. */
export interface CommunicationIntake {
  consentAccepted: true;
  consentVersion: string;
  customerId: string;
  /** A follow-up will be written from it. */
  followUpDraft: boolean;
  occurredAt: string;
  requestId: string;
}

export interface TextIntake extends CommunicationIntake {
  text: string;
}

export interface LinkedConversation {
  id: string;
  label: string;
}

type Consented = Pick<
  CommunicationIntake,
  'consentAccepted' | 'consentVersion' | 'customerId' | 'followUpDraft' | 'requestId'
>;

export interface ConversationImport extends Consented {
  conversationId: string;
  messageLimit: 10 | 20;
}

export type GroupImport = Consented & Omit<GroupCommunicationFile, 'format'>;

const service: CrmRequestConfig = { baseURL: '/crm-channel' };
const path = '/v1/communications';
const pathOf = (id: string): string => `${path}/${encodePathSegment(id)}`;

const consent = {
  consentAccepted: true,
  consentVersion: COMMUNICATION_CONSENT_VERSION,
} as const;

/** What an intake of this moment says. */
export const consentedIntake = (
  customerId: string,
  followUpDraft: boolean,
): Omit<CommunicationIntake, 'requestId'> => ({
  ...consent,
  customerId,
  followUpDraft,
  occurredAt: new Date().toISOString(),
});

/** Pages of twenty, counted from 0, the newest first */
export const listCommunicationsApi = (customerId: string, page = 0) =>
  panelRequestClient.get<CommunicationPage>(path, {
    ...service,
    params: { customerId, page, paged: true, size: 20 },
  });

export const getCommunicationApi = (id: string) =>
  requestClient.get<Communication>(pathOf(id), service);

export const createCommunicationApi = (intake: TextIntake) =>
  requestClient.post(path, intake, service);

export function uploadCommunicationAudioApi(
  intake: CommunicationIntake,
  file: File,
  onProgress?: (share: number) => void,
) {
  const form = new FormData();
  form.append('metadata', new Blob([JSON.stringify(intake)], { type: 'application/json' }));
  form.append('file', file);
  return requestClient.post<TranscriptionProgress>(`${path}/audio`, form, {
    ...service,
    onUploadProgress: ({ loaded, total }) => onProgress?.(total ? loaded / total : 0),
    timeout: 180_000,
  });
}

/** One piece of the recording, counted from 0 */
export const startTranscriptionApi = (id: string, sourceVersion: number, chunk: number) =>
  requestClient.post<TranscriptionProgress>(
    `${pathOf(id)}/transcription`,
    { chunk, sourceId: id, sourceVersion },
    { ...service, timeout: 90_000 },
  );

export const transcriptionProgressApi = (id: string) =>
  requestClient.get<TranscriptionProgress>(`${pathOf(id)}/transcription-progress`, service);

export const stopTranscriptionApi = (id: string) =>
  requestClient.post<TranscriptionProgress>(`${pathOf(id)}/transcription-stop`, undefined, service);

export const saveTranscriptApi = (
  id: string,
  requestId: string,
  expectedRevision: number,
  segments: readonly TranscriptSegment[],
) =>
  requestClient.put<Communication>(
    `${pathOf(id)}/transcript`,
    { expectedRevision, requestId, segments },
    service,
  );

export const deleteCommunicationApi = (id: string, expectedRevision: number) =>
  requestClient.delete(pathOf(id), { ...service, data: { expectedRevision } });

export const communicationAudioApi = (id: string, chunk: number) =>
  requestClient.get<Blob>(`${pathOf(id)}/audio`, {
    ...service,
    params: { chunk },
    responseType: 'blob',
  });

/** Until the expiry given; a share is withdrawn without one. */
export const shareCommunicationApi = (
  id: string,
  expectedRevision: number,
  customerTeam: boolean,
  expiresAt: null | string,
) =>
  requestClient.put<Communication>(
    `${pathOf(id)}/sharing`,
    { customerTeam, expectedRevision, expiresAt },
    service,
  );

export const revokeSourceAuthorizationApi = (id: string, expectedRevision: number) =>
  requestClient.put(`${pathOf(id)}/source-authorization`, { expectedRevision }, service);

/** A communication makes one follow-up: the same one sent again is answered with it. */
export const createCommunicationFollowUpApi = (
  id: string,
  revision: number,
  followUp: FollowUpDraft,
) => requestClient.post<FollowUpRecord>(`${pathOf(id)}/follow-up`, { followUp, revision }, service);

export const linkedConversationsApi = (customerId: string) =>
  requestClient.get<LinkedConversation[]>('/communications/conversations', {
    ...service,
    params: { customerId },
  });

export const importConversationCommunicationApi = (
  requestId: string,
  customerId: string,
  conversationId: string,
  messageLimit: ConversationImport['messageLimit'],
  followUpDraft = false,
) =>
  requestClient.post<Communication>(
    '/communications/from-conversation',
    {
      ...consent,
      conversationId,
      customerId,
      followUpDraft,
      messageLimit,
      requestId,
    } satisfies ConversationImport,
    service,
  );

export const importGroupCommunicationApi = (
  requestId: string,
  customerId: string,
  { format, ...file }: GroupCommunicationFile,
  followUpDraft = false,
) =>
  requestClient.post<Communication>(
    '/communications/from-group',
    { ...file, ...consent, customerId, followUpDraft, requestId } satisfies GroupImport,
    service,
  );
