/*
 * Reads and saves the staff entries, posts and departments that HR shares with the user centre,
 * and reads its dictionaries. Saving without an existing entry creates one by POST; with one it is
 * a PUT that carries the version the user saw. Callers supply the request id of a save, so they
 * decide when a repeat counts as the same request. Most calls go through the HR client, while
 * dictionaries come from the platform client.
 */
import { encodePathSegment } from '../path-segment';
import { CRM_CREATION_CONFIG, hrRequestClient, platformRequestClient } from '../request';

/** One shared staff entry of the user centre. */
export interface HrStaff {
  accounts: { displayName: string }[];
  fields: HrStaffFields;
  id: string;
  version: number;
}

/**
 * The named keys are those that code reads directly; the index signature admits the other master
 * fields, whose values need checking before use.
 */
interface HrStaffFields {
  [key: string]: unknown;
  departmentName?: string;
  deptId?: string;
  postId?: string;
  /** Not so where another tenant keeps the entry. */
  sharedMasterEditable?: boolean;
  staffName?: string;
  staffNo?: string;
}

export interface HrPost {
  postCode: string;
  postId: string;
  postName: string;
  /**
   * Zero is a valid place, so test for absence and not for a falsy value.
   */
  postSort: number;
  remark?: string;
  version: number;
}

export interface HrDepartment {
  id: string;
  name: string;
}

export interface DictItem {
  /**
   * The code that is stored; the label is only its wording.
   */
  itemValue: string;
  label: string;
}

/** What is changed and the version that the user saw. */
interface Existing {
  id: string;
  /**
   * Send it back unchanged from the entry that was read, not from a fresh read just before saving,
   * or a change made in between would go unnoticed.
   */
  version: number;
}

const root = '/v1/hr/master';
/**
 * The id is encoded so that a slash or another reserved character in it cannot change the path.
 */
const staffPath = (id: string) => `${root}/staffs/${encodePathSegment(id)}`;

export function listHrStaffsApi(): Promise<HrStaff[]> {
  return hrRequestClient.get(`${root}/staffs`);
}

export function getHrStaffApi(id: string): Promise<HrStaff> {
  return hrRequestClient.get(staffPath(id));
}

/**
 * The fields are sent as given, so leave out beforehand what the user may not see; a null among
 * them is sent too. Only the creating branch passes the creation config.
 */
export function saveHrStaffApi(
  fields: Record<string, unknown>,
  requestId: string,
  existing?: Existing,
): Promise<HrStaff> {
  return existing
    ? hrRequestClient.put(staffPath(existing.id), { fields, requestId, version: existing.version })
    : hrRequestClient.post(`${root}/staffs`, { fields, requestId }, CRM_CREATION_CONFIG);
}

export function pageHrStaffsApi(
  keyword: string,
  page: number,
  size: number,
): Promise<{ items: HrStaff[]; total: number }> {
  return hrRequestClient.get(`${root}/staff-page`, { params: { keyword, page, size } });
}

/** The signed-in user's own staff entry, if any. */
export function getHrMasterContextApi(): Promise<{ staffId?: string }> {
  // A user without a staff entry is a normal case, so the call is marked as one whose answer may
  // be empty.
  return hrRequestClient.get(`${root}/context`, { crmMayBeEmpty: true });
}

export function bindHrStaffAccountApi(
  staff: Existing,
  userId: string,
  /** Whom the account belongs to now; empty for nobody. */
  expectedStaffId: string,
): Promise<unknown> {
  // Two expectations go along: the version of the staff entry, and the entry that holds the
  // account now. The second matters because the account may have been moved while this entry
  // stayed the same.
  const { id, version } = staff;
  return hrRequestClient.post(`${staffPath(id)}/account`, { expectedStaffId, userId, version });
}

export function listHrPostsApi(): Promise<HrPost[]> {
  return hrRequestClient.get(`${root}/posts`);
}

/**
 * Works as for staff entries, except that the id to pass as existing is the post's postId, since a
 * post has no id field.
 */
export function saveHrPostApi(
  fields: Record<string, unknown>,
  requestId: string,
  existing?: Existing,
): Promise<HrPost> {
  return existing
    ? hrRequestClient.put(`${root}/posts/${encodePathSegment(existing.id)}`, {
        fields,
        requestId,
        version: existing.version,
      })
    : hrRequestClient.post(`${root}/posts`, { fields, requestId }, CRM_CREATION_CONFIG);
}

export function listHrDepartmentsApi(): Promise<HrDepartment[]> {
  return hrRequestClient.get(`${root}/departments`);
}

/** A dictionary of the user centre. */
export function listDictItemsApi(dictType: string): Promise<DictItem[]> {
  // The dictionary type goes as a query parameter, for example gender or yes_no_type from the
  // staff fields.
  return platformRequestClient.get('/admin/dict/item/list', { params: { dictType } });
}
