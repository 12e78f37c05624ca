/*
 * Reads and writes a customer's contacts and the points through which each is reached. Contacts
 * are listed and created under the customer, points under their contact, while a change to an
 * existing point addresses it by its own id. Listed points carry a masked value, and the plain one
 * comes back through the reveal call, which takes a reason. The point writes resolve to an unknown
 * value, so a caller reads the list again to see their effect.
 */
import type { RequestReceipt } from '../failures/write-outcome';
import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { CRM_CREATION_CONFIG, requestClient } from '../request';
import { sentOnce } from '../sent-once';

export type ContactPointType = 'DOUYIN' | 'EMAIL' | 'MOBILE' | 'PHONE' | 'WECHAT' | 'WECOM';
export type ContactStatus = 'ACTIVE' | 'INACTIVE';

export interface Contact {
  businessRole: string;
  createdAt?: string;
  customerId: string;
  displayName: string;
  id: string;
  primary: boolean;
  status: ContactStatus;
  updatedAt: string;
}

/** One way to reach a contact. It never carries the plain value. */
export interface ContactPoint {
  contactId: string;
  id: string;
  maskedValue: string;
  primary: boolean;
  status: ContactStatus;
  type: ContactPointType;
  updatedAt: string;
}

/** `value` is always the whole new value; nothing is prefilled from a mask. */
export interface ContactPointWrite {
  primary: boolean;
  type: ContactPointType;
  value: string;
}

/**
 * Unlike `ContactPoint`, this holds the plain value, so keep it apart from the listed points.
 */
export interface ContactPointReveal {
  contactId: string;
  id: string;
  value: string;
}

export interface ContactAccessAudit {
  accessedAt: string;
  accessedByUserId: string;
  contactId: string;
  contactPointId: string;
  id: string;
  reason: string;
}

export interface ContactCreateRequest {
  businessRole: string;
  displayName: string;
  primary: boolean;
  /**
   * The id under which `getContactReceiptApi` can later look up this create.
   */
  requestId?: string;
}

/**
 * Ids are encoded as one path segment, so that a slash inside an id cannot lead to another route.
 */
const accountPath = (customerId: string) => `/v1/accounts/${encodePathSegment(customerId)}`;
const contactPath = (contactId: string) => `/v1/contacts/${encodePathSegment(contactId)}`;
const pointPath = (pointId: string) => `/v1/contact-points/${encodePathSegment(pointId)}`;

export function listCustomerContactsApi(
  customerId: string,
  config?: CrmRequestConfig,
): Promise<Contact[]> {
  return requestClient.get(`${accountPath(customerId)}/contacts`, config);
}

export function createContactApi(
  customerId: string,
  draft: ContactCreateRequest,
): Promise<Contact> {
  return requestClient.post(
    `${accountPath(customerId)}/contacts`,
    sentOnce(draft),
    CRM_CREATION_CONFIG,
  );
}

/**
 * Asks what became of a create by the request id it was sent with. It is a read, so asking again
 * after an unclear outcome creates no second contact.
 */
export function getContactReceiptApi(
  customerId: string,
  requestId: string,
  config?: CrmRequestConfig,
): Promise<RequestReceipt<Contact>> {
  return requestClient.get(
    `${accountPath(customerId)}/contacts/requests/${encodePathSegment(requestId)}`,
    config,
  );
}

export function listContactPointsApi(
  contactId: string,
  config?: CrmRequestConfig,
): Promise<ContactPoint[]> {
  return requestClient.get(`${contactPath(contactId)}/contact-points`, config);
}

export function createContactPointApi(
  contactId: string,
  point: ContactPointWrite,
): Promise<unknown> {
  return requestClient.post(`${contactPath(contactId)}/contact-points`, point);
}

/**
 * The whole point is replaced. Changing `primary` alone still needs the full `value`, because the
 * listed point offers just a mask and no field of the body is optional.
 */
export function updateContactPointApi(pointId: string, point: ContactPointWrite): Promise<unknown> {
  return requestClient.put(pointPath(pointId), point);
}

export function deactivateContactPointApi(pointId: string): Promise<unknown> {
  return requestClient.post(`${pointPath(pointId)}/deactivate`);
}

/** The service writes an audit entry for each reveal. */
export function revealContactPointApi(
  pointId: string,
  reason: string,
): Promise<ContactPointReveal> {
  return requestClient.post(`${pointPath(pointId)}/reveal`, { reason }, CRM_CREATION_CONFIG);
}

/**
 * Asked for a whole customer at once; `contactId` and `contactPointId` tell which of its contacts
 * and points an entry belongs to.
 */
export function listContactAccessAuditsApi(
  customerId: string,
  config?: CrmRequestConfig,
): Promise<ContactAccessAudit[]> {
  return requestClient.get(`${accountPath(customerId)}/contact-access-audits`, config);
}
