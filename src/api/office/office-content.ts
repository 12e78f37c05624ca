import { encodePathSegment } from '../path-segment';
import type { FollowUpSubjectType } from '../sales/follow-up-operations';
import { CRM_CREATION_CONFIG, mergeRequestConfig, requestClient } from '../request';
import type { CrmRequestConfig } from '../request';

export type ContentRecordKind = 'ANNOUNCEMENT' | 'LOG' | 'REPORT';
export type ContentRecordStatus =
  'DELETED' | 'DRAFT' | 'PUBLISHED' | 'REVIEWED' | 'SUBMITTED' | 'WITHDRAWN';
export type ContentPeriodType = 'DAILY' | 'MONTHLY' | 'WEEKLY';
type ContentRecordScope = 'ALL' | 'MINE' | 'RECEIVED';
export type ContentRecordAction =
  | 'comment'
  | 'delete'
  | 'delete-comment'
  | 'like'
  | 'publish'
  | 'read'
  | 'reopen'
  | 'restore'
  | 'review'
  | 'submit'
  | 'unlike'
  | 'withdraw';

/** A colleague as the document names him since it was published. */
interface ContentRecipient {
  name: string;
  /** Once he confirmed that he has read it */
  readAt?: null | string;
  reviewComment?: null | string;
  reviewedAt?: null | string;
  /** False for who cannot review the report */
  reviews?: boolean;
  userId: string;
}

/** A work log or a follow-up that a report refers to; whoever follows it needs rights of his own. */
export interface ContentReference {
  id: string;
  kind: 'FOLLOW_UP' | 'LOG';
  /** Of a follow-up */
  subjectId?: null | string;
  subjectType?: FollowUpSubjectType | null;
}

interface ContentComment {
  canDelete: boolean;
  content: string;
  createdAt: string;
  id: string;
  name: string;
}

interface ContentAudit {
  action: string;
  actorName: string;
  comment?: null | string;
  createdAt: string;
}

/** A work log, an announcement or a staff report, with what the user may do to it. */
export interface ContentRecord {
  audits: ContentAudit[];
  businessDate: string;
  canEdit: boolean;
  canInteract: boolean;
  canRestore: boolean;
  canReview: boolean;
  canWithdraw: boolean;
  comments: ContentComment[];
  content: string;
  deletedAt?: null | string;
  deletedBy?: null | string;
  id: string;
  kind: ContentRecordKind;
  liked: boolean;
  likes: number;
  nextPlan?: null | string;
  ownerName: string;
  ownerUserId: string;
  /** Last day of a report's period, worked out by the service */
  periodEnd?: null | string;
  periodType?: ContentPeriodType | null;
  recipients: ContentRecipient[];
  references: ContentReference[];
  restoreExpired?: boolean;
  retainUntil?: null | string;
  status: ContentRecordStatus;
  title: string;
  updatedAt: string;
  version: number;
}

export interface ContentDraft {
  /** `YYYY-MM-DD` */
  businessDate: string;
  content: string;
  /** Of the document that is changed */
  expectedVersion?: number;
  nextPlan: string;
  periodType: ContentPeriodType;
  /** User ids */
  recipients: string[];
  references: ContentReference[];
  title: string;
}

export interface ContentQuery {
  /** In the title */
  keyword: string;
  scope: ContentRecordScope;
  /** Every one while empty */
  status: '' | ContentRecordStatus;
}

export interface ContentRecordPage {
  items: ContentRecord[];
  total: number;
}

/** Somebody who can be found in the directory, and may be sent documents. */
export interface ColleagueEntry {
  departmentId: string;
  departmentName: string;
  displayName: string;
  /** A favourite of the user's */
  followed: boolean;
  /** Where a report is to be sent: false for who cannot review it */
  reviews?: boolean;
  userId: string;
}

const path = '/v1/office-content';
const documents = `${path}/documents`;
const office: CrmRequestConfig = { baseURL: '/crm-office' };
const creating = mergeRequestConfig(office, CRM_CREATION_CONFIG);
const documentPath = (id: string) => `${documents}/${encodePathSegment(id)}`;

export function listContentRecordsApi(
  query: ContentQuery & { kind: ContentRecordKind; page: number; size: number },
  config?: CrmRequestConfig,
): Promise<ContentRecordPage> {
  return requestClient.get(documents, mergeRequestConfig({ ...office, params: query }, config));
}

export function getContentRecordApi(id: string, config?: CrmRequestConfig): Promise<ContentRecord> {
  return requestClient.get(documentPath(id), mergeRequestConfig(office, config));
}

/** Without a request id: whether a draft was stored shows among one's own. */
export function createContentRecordApi(
  kind: ContentRecordKind,
  draft: ContentDraft,
): Promise<ContentRecord> {
  return requestClient.post(`${documents}/${kind}`, draft, creating);
}

export function updateContentRecordApi(id: string, draft: ContentDraft): Promise<ContentRecord> {
  return requestClient.put(documentPath(id), draft, office);
}

export function runContentRecordActionApi(
  id: string,
  action: ContentRecordAction,
  given: { comment: string; commentId?: string; expectedVersion: number },
): Promise<ContentRecord> {
  return requestClient.post(`${documentPath(id)}/${encodePathSegment(action)}`, given, office);
}

export function restoreContentRecordApi(
  id: string,
  expectedVersion: number,
): Promise<ContentRecord> {
  return requestClient.post(`${documentPath(id)}/restore`, { expectedVersion }, office);
}

/** Who may be sent a document of this kind */
export function listContentRecipientsApi(
  kind: ContentRecordKind,
): Promise<{ members: ColleagueEntry[] }> {
  return requestClient.get(`${path}/recipients`, { ...office, params: { kind } });
}

export function getOfficeDirectoryApi(
  config?: CrmRequestConfig,
): Promise<{ members: ColleagueEntry[] }> {
  return requestClient.get(`${path}/directory`, mergeRequestConfig(office, config));
}

export function followColleagueApi(userId: string, followed: boolean): Promise<unknown> {
  const place = `${path}/directory/${encodePathSegment(userId)}/follow`;
  return requestClient.put(place, { followed }, office);
}
