import { encodePathSegment } from '../path-segment';
import { platformRequestClient } from '../request';
import type { CrmRequestConfig } from '../request';

/** Whose contact is meant, and by which id: a staff entry's, or a user's. */
export type WorkContactKind = 'colleagues' | 'directory/staffs' | 'staffs';
export type WorkContactScope = 'DEPARTMENT' | 'TENANT';

interface WorkContactFields {
  [key: string]: unknown;
  email?: null | string;
  extension?: null | string;
  phone?: null | string;
  siteId?: null | string;
}

/** As it is kept */
export interface WorkContact {
  fields: WorkContactFields;
  /** Something of it does not show in the directory yet. */
  pendingPublication?: boolean;
  /** Who finds it in the directory; nobody has decided while there is none. */
  scope?: null | WorkContactScope;
  siteName?: null | string;
  staffId: string;
  version: number;
}

/** As a colleague sees it */
export interface ColleagueContact {
  departmentPath?: null | string;
  /** Only for those who may change it */
  editor?: null | WorkContact;
  email?: null | string;
  extension?: null | string;
  phone?: null | string;
  siteAddress?: null | string;
  siteName?: null | string;
}

/** Shared by everybody who works there */
export interface WorkSite {
  address?: null | string;
  id: string;
  name: string;
  switchboard?: null | string;
  /** None before it is saved */
  version: null | number;
}

/** Who works here without an account */
export interface DirectoryStaff {
  departmentId: string;
  departmentName: string;
  displayName: string;
  staffId: string;
}

const root = '/admin/hr-master/work-contacts';
/** The user centre answers on the page's own origin. */
const foundation = (): CrmRequestConfig => ({ baseURL: `${location.origin}/foundation-api` });
/** The kind is a path of its own, only the id is a single segment. */
const contactPath = (kind: WorkContactKind, id: string) =>
  `${root}/${kind}/${encodePathSegment(id)}`;

export function listDirectoryStaffsApi(): Promise<DirectoryStaff[]> {
  return platformRequestClient.get(`${root}/directory/staffs`, foundation());
}

export function getColleagueContactApi(
  kind: Exclude<WorkContactKind, 'staffs'>,
  id: string,
): Promise<ColleagueContact> {
  return platformRequestClient.get(contactPath(kind, id), foundation());
}

export function getStaffWorkContactApi(staffId: string): Promise<WorkContact> {
  return platformRequestClient.get(contactPath('staffs', staffId), foundation());
}

export function saveWorkContactApi(
  kind: WorkContactKind,
  id: string,
  contact: Pick<WorkContact, 'fields' | 'scope' | 'staffId' | 'version'>,
): Promise<WorkContact> {
  const { fields, scope, staffId, version } = contact;
  const body = { fields, scope, staffId, version };
  return platformRequestClient.put(contactPath(kind, id), body, foundation());
}

export function listWorkSitesApi(): Promise<WorkSite[]> {
  return platformRequestClient.get(`${root}/sites`, foundation());
}

export function saveWorkSiteApi({ id, ...site }: WorkSite): Promise<WorkSite> {
  const { address, name, switchboard, version } = site;
  const body = { address, name, switchboard, version };
  return id
    ? platformRequestClient.put(`${root}/sites/${encodePathSegment(id)}`, body, foundation())
    : platformRequestClient.post(`${root}/sites`, body, foundation());
}
