import { withBasePath } from '@/framework/session/oauth-navigation';

import { publicTokenHeader } from './human-verification';
import type { VerificationTarget } from './human-verification';
import { fetchPublicRead, fetchPublicWrite } from './public-request';

/** What a visitor is told of a submission that arrived. */
export interface PublicSubmissionReceipt {
  /** Of a campaign */
  campaignId?: string;
  submissionId: string;
}

const services = {
  inbound: '/crm-acquisition/inbound-form',
  marketing: '/crm-acquisition/marketing',
} as const;
const addressOf = ({ kind }: VerificationTarget, path = '') => withBasePath(services[kind] + path);

const headersOf = (target: VerificationTarget, more: Record<string, string> = {}) => ({
  'Content-Type': 'application/json',
  ...publicTokenHeader(target),
  ...more,
});

/** What a published page shows. */
export function readPublicPage<T>(target: VerificationTarget): Promise<T> {
  return fetchPublicRead(addressOf(target), headersOf(target), '页面暂时无法打开');
}

/** With the pass of a person; it serves once. */
export function submitPublicPage(
  target: VerificationTarget,
  submission: unknown,
  pass: string,
): Promise<PublicSubmissionReceipt> {
  return fetchPublicWrite(
    addressOf(target, '/submissions'),
    headersOf(target, pass ? { 'X-Human-Verification': pass } : {}),
    submission,
    '提交未完成',
  );
}

/** Whether the submission of this key arrived. */
export function readPublicReceipt(
  target: VerificationTarget,
  key: string,
): Promise<PublicSubmissionReceipt> {
  return fetchPublicRead(
    addressOf(target, '/receipt'),
    headersOf(target, key ? { 'X-Submission-Key': key } : {}),
    '暂时无法核对',
  );
}
