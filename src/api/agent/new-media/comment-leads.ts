/*
 * Records a lead from a comment under a plan's content and later saves how the follow-up went. The
 * capture answers with a `CommentLeadCapture`; the follow-up's answer is untyped.
 */
import { encodePathSegment } from '../../path-segment';
import type { CommentLeadCapture, FollowupOutcome, LeadIntent } from './distribution';
import { postForAnswer, postToMedia } from './media-request';

export interface CommentLeadWrite {
  assigneeName?: string;
  commentText: string;
  commenterDisplayName: string;
  companyName?: string;
  /** The visitor knows what the contact values are used for. */
  contactPurposeConfirmed: boolean;
  intentLevel: LeadIntent;
  /**
   * Email and mobile are both optional in the type, so a lead without either one compiles.
   */
  plainEmail?: string;
  plainMobile?: string;
  planId: string;
  preferredContactWindow?: string;
  requestId: string;
}

export interface CommentLeadFollowup {
  assigneeName?: string;
  followupNote?: string;
  /**
   * The one thing a follow-up must state besides its request id; note, assignee and contact window
   * may be left out.
   */
  followupOutcome: FollowupOutcome;
  preferredContactWindow?: string;
  requestId: string;
}

export function captureCommentLeadApi(lead: CommentLeadWrite): Promise<CommentLeadCapture> {
  return postForAnswer('comment-leads', lead);
}

export function saveCommentLeadFollowupApi(
  leadId: string,
  followup: CommentLeadFollowup,
): Promise<unknown> {
  return postToMedia(`comment-leads/${encodePathSegment(leadId)}/followup`, followup);
}
