import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, hrRequestClient, mergeRequestConfig } from '../request';
import type { HrRecordKind } from './record-kinds';

export interface HrRecord {
  /** What the reader may do with it now. */
  actions: string[];
  /** By the keys of the kind's fields, without the sensitive ones, and some facts more. */
  data: Record<string, unknown>;
  id: string;
  kind: HrRecordKind;
  ownerName: string;
  /** Empty until it is submitted. */
  reviewerName: string;
  status: string;
  subjectName: string;
  /** The employee concerned: a user id, or an id of the service for people without an account. */
  subjectUserId: string;
  title: string;
  updatedAt: string;
  version: number;
}

export interface HrRecordPage {
  items: HrRecord[];
  total: number;
}

export type HrScope = 'ALL' | 'REVIEW' | 'SELF';

export interface HrRecordQuery {
  keyword: string;
  page: number;
  scope: HrScope;
  size: number;
  status?: string;
}

export interface HrDirectoryEntry {
  departmentName: string;
  displayName: string;
  /** With the kind `EMPLOYEE` only: whom the account belongs to. */
  staffId?: string;
  userId: string;
}

export interface HrHistoryEntry {
  action: string;
  actorName: string;
  createdAt: string;
  id: string;
  reason: string;
}

export interface SocialItemLine {
  code: string;
  companyAmount: string;
  companyBase: string;
  name: string;
  personalAmount: string;
  personalBase: string;
}

interface HrProgress {
  actorName: string;
  at: string;
  evidence: string;
  /** What was registered, by the names of the metrics */
  values?: Record<string, string>;
}

/** Values in plain by key, and some tables. */
export interface HrSensitiveValues {
  [key: string]: unknown;
  actualValues?: Record<string, string>;
  progressHistory?: HrProgress[];
  scores?: Record<string, string>;
  socialItems?: SocialItemLine[];
}

export interface HrRecordWrite {
  data: Record<string, unknown>;
  /** Of the record that is changed. */
  expectedVersion?: number;
  kind: HrRecordKind;
  /** Of a new record. */
  requestId?: string;
  subjectUserId: string;
  title: string;
}

export interface HrActionInput {
  reason?: string;
  reviewerUserId?: string;
  targetId?: string;
}

type Versioned = Pick<HrRecord, 'id' | 'version'>;

const root = '/v1/hr';
const recordPath = (id: string) => `${root}/records/${encodePathSegment(id)}`;

export function listHrRecordsApi(
  kind: HrRecordKind,
  query: HrRecordQuery,
  config?: CrmRequestConfig,
): Promise<HrRecordPage> {
  const params = { kind, ...query };
  return hrRequestClient.get(`${root}/records`, mergeRequestConfig({ params }, config));
}

export function getHrRecordApi(id: string, config?: CrmRequestConfig): Promise<HrRecord> {
  return hrRequestClient.get(recordPath(id), config);
}

export function saveHrRecordApi(body: HrRecordWrite, id?: string): Promise<unknown> {
  return id
    ? hrRequestClient.put(recordPath(id), body)
    : hrRequestClient.post(`${root}/records`, body, CRM_CREATION_CONFIG);
}

export function runHrRecordActionApi(
  record: Versioned,
  action: string,
  input: HrActionInput,
): Promise<unknown> {
  return command(record, `actions/${encodePathSegment(action)}`, input);
}

export function revealHrRecordApi(record: Versioned, reason: string): Promise<HrSensitiveValues> {
  return command(record, 'reveal', { reason }, CRM_CREATION_CONFIG);
}

export function listHrRecordHistoryApi(id: string): Promise<HrHistoryEntry[]> {
  return hrRequestClient.get(`${recordPath(id)}/history`);
}

export function recordHrHandoverApi(record: Versioned, reason: string): Promise<unknown> {
  return command(record, 'handover', { reason });
}

export function submitInterviewFeedbackApi(
  record: Versioned,
  score: number,
  notes: string,
): Promise<unknown> {
  return command(record, 'feedback', { notes, score });
}

/** Scores or actual values by the names of the metrics. */
export function evaluatePerformanceApi(
  record: Versioned,
  scores: Record<string, string>,
  comment: string,
): Promise<unknown> {
  return command(record, 'evaluate', { comment, scores });
}

export function selfEvaluatePerformanceApi(record: Versioned, summary: string): Promise<unknown> {
  return command(record, 'self-evaluate', { summary });
}

export function updatePerformanceProgressApi(
  record: Versioned,
  values: Record<string, string>,
  evidence: string,
): Promise<unknown> {
  return command(record, 'progress', { evidence, values });
}

/** Records of the target kind that one of the base kind may name. */
export function listHrChoicesApi(
  base: HrRecordKind,
  target: HrRecordKind,
  query: { keyword: string; page: number; size: number },
): Promise<HrRecordPage> {
  return hrRequestClient.get(`${root}/choices`, { params: { base, target, ...query } });
}

/** The accounts that may be chosen in records of a kind. */
export function listHrDirectoryApi(kind: HrRecordKind): Promise<HrDirectoryEntry[]> {
  return hrRequestClient.get(`${root}/directory`, { params: { kind } });
}

/** Those who may review a record. */
export function listHrReviewersApi(recordId: string): Promise<HrDirectoryEntry[]> {
  return hrRequestClient.get(`${root}/reviewers`, { params: { recordId } });
}

function command<T>(
  { id, version }: Versioned,
  path: string,
  input: object,
  config?: CrmRequestConfig,
): Promise<T> {
  const body = { expectedVersion: version, ...input };
  return hrRequestClient.post(`${recordPath(id)}/${path}`, body, config);
}
