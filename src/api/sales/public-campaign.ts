/*
 * Binds the sign-up page of a campaign to the shared public-submission calls. Each function pairs
 * the caller's token with the kind 'marketing'; reading the page needs no more, submitting also
 * takes the form and a pass, and a receipt is found by its key. Nothing is checked or caught here,
 * so a rejection reaches the caller.
 */
import { readPublicPage, readPublicReceipt, submitPublicPage } from '../public-submission';
import type { PublicSubmissionReceipt } from '../public-submission';
import type { Campaign } from './marketing';

/** A campaign, as those see it who can sign up. */
export type PublicCampaign = Pick<Campaign, 'id' | 'name'> &
  Partial<Record<'address' | 'endAt' | 'startAt' | 'summary', null | string>>;

export interface PublicMarketingSubmission {
  company?: string;
  consentGranted: boolean;
  email?: string;
  fullName: string;
  idempotencyKey: string;
  mobile?: string;
  remark?: string;
}

export function getPublicCampaignApi(token: string): Promise<PublicCampaign> {
  return readPublicPage({ kind: 'marketing', token });
}

export function submitPublicCampaignApi(
  token: string,
  submission: PublicMarketingSubmission,
  pass: string,
): Promise<PublicSubmissionReceipt> {
  return submitPublicPage({ kind: 'marketing', token }, submission, pass);
}

export function getPublicCampaignReceiptApi(
  token: string,
  key: string,
): Promise<PublicSubmissionReceipt> {
  return readPublicReceipt({ kind: 'marketing', token }, key);
}
