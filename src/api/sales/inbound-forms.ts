/*
 * Covers both sides of the public forms of an intake source. Staff calls address a source and its
 * forms by id through the signed-in client, to list, publish and revoke them. Visitor calls
 * address one form by its token through the shared helpers for public pages: read the form, submit
 * it, then read the receipt by key.
 */
import { encodePathSegment } from '../path-segment';
import {
  readPublicPage,
  readPublicReceipt,
  submitPublicPage,
  type PublicSubmissionReceipt,
} from '../public-submission';
import { CRM_CREATION_CONFIG, requestClient } from '../request';

/** A form of an intake source that prospects can open. */
export interface InboundSourceForm {
  active: boolean;
  expiresAt: string;
  formCode: string;
  id: string;
  noticeVersion: string;
  title: string;
}

export interface InboundSourceFormCreate {
  /**
   * The text is sent on creation, but `InboundSourceForm` lists only its version. The wording
   * comes back through `InboundPublicForm`.
   */
  consentNotice: string;
  expectedUpdatedAt: string;
  expiresAt: string;
  formCode: string;
  noticeVersion: string;
  title: string;
}

export interface PublishedSourceForm {
  entryPath: string;
  form: InboundSourceForm;
  /** Told this once. */
  publicToken: string;
}

/** How a trusted system sends submissions. */
export interface InboundIntegrationGuide {
  authentication: string;
  fieldWhitelist: string[];
  receiptPath: string;
  rules: string[];
  submissionPath: string;
}

/** A published form, as its visitors see it. */
export interface InboundPublicForm {
  consentNotice: string;
  noticeVersion: string;
  title: string;
}

export interface PublicInboundSubmission {
  consentGranted: boolean;
  externalSubmissionId: string;
  /**
   * All seven keys are required, so a field that the visitor left blank is still sent, as an empty
   * text.
   */
  fields: Record<
    'companyName' | 'contactName' | 'email' | 'intention' | 'mobile' | 'name' | 'sourceNote',
    string
  >;
}

/**
 * Encodes the source id only. Whatever is appended to this path has to encode its own ids.
 */
const sourcePath = (sourceId: string) => `/v1/inbound-sources/${encodePathSegment(sourceId)}`;

export function getInboundIntegrationGuideApi(sourceId: string): Promise<InboundIntegrationGuide> {
  return requestClient.get(`${sourcePath(sourceId)}/integration-guide`);
}

export function listInboundSourceFormsApi(sourceId: string): Promise<InboundSourceForm[]> {
  return requestClient.get(`${sourcePath(sourceId)}/forms`);
}

/** Ends the earlier link of the same form. */
export function createInboundSourceFormApi(
  sourceId: string,
  body: InboundSourceFormCreate,
): Promise<PublishedSourceForm> {
  return requestClient.post(`${sourcePath(sourceId)}/forms`, body, CRM_CREATION_CONFIG);
}

export function revokeInboundSourceFormApi(
  sourceId: string,
  formId: string,
  expectedUpdatedAt: string,
): Promise<unknown> {
  // The reason is fixed, so callers cannot give their own. `InboundSourceForm` has no `updatedAt`,
  // so the caller must take the expected value from elsewhere.
  return requestClient.post(`${sourcePath(sourceId)}/forms/${encodePathSegment(formId)}/revoke`, {
    expectedUpdatedAt,
    reason: '明确撤销公开表单',
  });
}

export function getPublicInboundFormApi(token: string): Promise<InboundPublicForm> {
  // Kind and token together name the page. Reading, submitting and the receipt have to use the
  // same pair to reach the same form.
  return readPublicPage({ kind: 'inbound', token });
}

export function submitPublicInboundFormApi(
  token: string,
  submission: PublicInboundSubmission,
  pass: string,
): Promise<PublicSubmissionReceipt> {
  // The pass travels beside the submission and is not one of its fields.
  return submitPublicPage({ kind: 'inbound', token }, submission, pass);
}

export function getPublicInboundReceiptApi(
  token: string,
  key: string,
): Promise<PublicSubmissionReceipt> {
  return readPublicReceipt({ kind: 'inbound', token }, key);
}
