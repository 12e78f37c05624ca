import { CRM_CREATION_CONFIG, hrRequestClient } from '../request';

/** Where the signed-in user stands with HR. */
export interface HrPersonalState {
  canPunch: boolean;
  canRequest: boolean;
  /** `NO_PROFILE` without one. */
  employmentState: string;
  /** Why punching or requests are not possible; may be empty. */
  reason?: string;
  /** Whom the user's own requests concern. */
  subjectId?: string;
}

export type PunchAction = 'IN' | 'OUT';

export interface Punch {
  action: PunchAction;
  /** Of the day's record, when leaving. */
  expectedVersion?: number;
  requestId: string;
  shiftId: string;
}

export interface AttendanceSummary {
  approvedLeaveHours: number;
  attendanceDays: number;
  correctedDays: number;
  earlyDays: number;
  lateDays: number;
  missingCheckoutDays: number;
}

export interface AttendanceImportRow {
  eventId: string;
  explanation: string;
  line: number;
  status: string;
}

export interface AttendanceImportPreview {
  /** Names the checked file when it is confirmed. */
  fileHash: string;
  invalid: number;
  rows: AttendanceImportRow[];
  valid: number;
}

const root = '/v1/hr';

/** Five megabytes over a slow line take far longer than other calls. */
const TRANSFER_TIMEOUT = 180_000;

export function getHrPersonalStateApi(): Promise<HrPersonalState> {
  return hrRequestClient.get(`${root}/personal-state`);
}

export function punchAttendanceApi(punch: Punch): Promise<unknown> {
  return hrRequestClient.post(`${root}/punch`, punch, CRM_CREATION_CONFIG);
}

/** Both days belong to the range; without a user id for the signed-in user. */
export function getAttendanceSummaryApi(
  userId: string,
  start: string,
  end: string,
): Promise<AttendanceSummary> {
  const params = { ...(userId && { userId }), end, start };
  return hrRequestClient.get(`${root}/attendance-summary`, { params });
}

/** With the hash of its preview the file is imported, without one only checked. */
export function importAttendanceFileApi(
  file: File,
  device: string,
  fileHash?: string,
): Promise<AttendanceImportPreview> {
  const form = new FormData();
  form.append('file', file);
  form.append('format', file.name.toLowerCase().endsWith('.xlsx') ? 'xlsx' : 'csv');
  form.append('device', device);
  if (fileHash) form.append('fileHash', fileHash);
  const step = fileHash ? 'confirm' : 'preview';
  return hrRequestClient.post(`${root}/attendance-import/${step}`, form, {
    ...CRM_CREATION_CONFIG,
    headers: { 'Content-Type': 'multipart/form-data' },
    timeout: TRANSFER_TIMEOUT,
  });
}
