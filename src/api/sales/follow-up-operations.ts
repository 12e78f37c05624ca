/*
 * Sends the calls for follow-ups: finding subjects, listing and creating records, and moving them
 * in and out of the deleted state. Each function builds a path with its parameters or body and
 * returns the promise of a shared client, so a rejection reaches the caller. A draft can carry a
 * request id, by which its receipt is read later. Deleting or restoring needs the revision that
 * the caller last saw.
 */
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { sentOnce } from '../sent-once';
import {
  CRM_CREATION_CONFIG,
  CRM_SILENT_CONFIG,
  mergeRequestConfig,
  panelRequestClient,
  requestClient,
} from '../request';
import type { RequestReceipt } from '../failures/write-outcome';
import type { HiddenFollowUps } from './customer-operations';

export type ActivityType = 'CALL' | 'EMAIL' | 'MEETING' | 'MESSAGE' | 'NOTE';
export type FollowUpSubjectType = 'CUSTOMER' | 'LEAD' | 'OPPORTUNITY';
export type FollowUpVisibility = 'OWNER_ONLY' | 'TEAM';

export interface FollowUpSubjectRef {
  subjectId: string;
  subjectType: FollowUpSubjectType;
}

/** A record whose follow-ups the signed-in user may read. */
export interface FollowUpSubject extends FollowUpSubjectRef {
  canWrite: boolean;
  name: string;
}

export interface FollowUpRecord extends FollowUpSubjectRef {
  activityType: ActivityType;
  attachmentKeys: string[];
  content: string;
  createdAt: string;
  id: string;
  /** Revision of the delete-and-restore state; without it the record cannot be deleted from here. */
  lifecycleRevision?: number;
  nextContactAt?: null | string;
  occurredAt: string;
  ownerUserId: string;
  visibility: FollowUpVisibility;
}

export interface FollowUpDraft extends FollowUpSubjectRef {
  activityType: ActivityType;
  /**
   * The type is the empty tuple, so a draft goes out without attachments, although a stored record
   * can list some.
   */
  attachmentKeys: [];
  content: string;
  /**
   * Required but nullable: a draft without a next contact has to say so with null.
   */
  nextContactAt: null | string;
  occurredAt: string;
  ownerUserId: string;
  requestId?: string;
  visibility: FollowUpVisibility;
}

export interface FollowUpLifecycleEntry {
  canDelete: boolean;
  canRestore: boolean;
  deleted: boolean;
  deletedAt?: null | string;
  record: FollowUpRecord;
}

export interface FollowUpSubjectQuery {
  canWrite?: boolean;
  keyword?: string;
  subjectId?: string;
  /**
   * The empty text stands for no filter by type and is left out of the request.
   */
  subjectType?: '' | FollowUpSubjectType;
}

export interface FollowUpSubjectPage {
  items: FollowUpSubject[];
  page: number;
  size: number;
  total: number;
}

/**
 * Picks just these two fields, so that a full `FollowUpSubject` or record passed in does not put
 * its name or content into the query string.
 */
const subjectParams = ({ subjectId, subjectType }: FollowUpSubjectRef) => ({
  subjectType,
  subjectId,
});

export function listFollowUpSubjectsApi(): Promise<FollowUpSubject[]> {
  return requestClient.get('/v1/follow-up-subjects');
}

export function pageFollowUpSubjectsApi(
  query: FollowUpSubjectQuery,
  page = 1,
  size = 20,
  config?: CrmRequestConfig,
): Promise<FollowUpSubjectPage> {
  const keyword = query.keyword?.trim();
  // Filters that are not set are left out altogether. `canWrite` is compared with undefined
  // because false is a filter of its own. For example, `{ keyword: ' a ', subjectType: '',
  // canWrite: false }` becomes keyword "a", canWrite false, page 1 and size 20, while a keyword of
  // spaces disappears.
  const params = {
    ...(keyword ? { keyword } : {}),
    ...(query.subjectType ? { subjectType: query.subjectType } : {}),
    ...(query.subjectId ? { subjectId: query.subjectId } : {}),
    ...(query.canWrite === undefined ? {} : { canWrite: query.canWrite }),
    page,
    size,
  };
  return requestClient.get('/v1/follow-up-subjects/page', mergeRequestConfig({ params }, config));
}

/** Follow-ups of a customer include those of the lead that it came from. */
export function listFollowUpsApi(
  subject: FollowUpSubjectRef,
  config?: CrmRequestConfig,
): Promise<FollowUpRecord[]> {
  return requestClient.get(
    '/v1/follow-ups',
    mergeRequestConfig({ params: subjectParams(subject) }, config),
  );
}

/** How many the user may not read, of those that are there */
export function countUnreadableFollowUpsApi(subject: FollowUpSubjectRef): Promise<HiddenFollowUps> {
  const params = subjectParams(subject);
  // `params` comes after the spread, so nothing in the shared config can replace the subject.
  return requestClient.get('/v1/follow-ups/hidden', { ...CRM_SILENT_CONFIG, params });
}

export function createFollowUpApi(draft: FollowUpDraft): Promise<FollowUpRecord> {
  return requestClient.post('/v1/follow-ups', sentOnce(draft), CRM_CREATION_CONFIG);
}

/**
 * Takes the request id that the draft was sent with, not the id of a follow-up, so it can be asked
 * even when the answer to the creation never arrived.
 */
export function getFollowUpReceiptApi(requestId: string): Promise<RequestReceipt<FollowUpRecord>> {
  return requestClient.get(`/v1/follow-ups/requests/${encodePathSegment(requestId)}`);
}

/**
 * Goes through the panel client, which raises no global failure notice, so the caller has to show
 * a failure itself.
 */
export function listFollowUpLifecycleApi(
  subject: FollowUpSubjectRef,
): Promise<FollowUpLifecycleEntry[]> {
  return panelRequestClient.get('/v1/follow-up-lifecycle', { params: subjectParams(subject) });
}

/**
 * Serves both directions: `deleted` is the state wanted, and the fixed reason follows from it.
 * `expectedRevision` is the record's `lifecycleRevision`, which is optional there and has to be
 * checked before this call.
 */
export function setFollowUpDeletedApi(
  id: string,
  expectedRevision: number,
  deleted: boolean,
): Promise<unknown> {
  return panelRequestClient.post(`/v1/follow-up-lifecycle/${encodePathSegment(id)}`, {
    expectedRevision,
    deleted,
    reason: deleted ? '人工移入回收区' : '人工恢复跟进记录',
  });
}
