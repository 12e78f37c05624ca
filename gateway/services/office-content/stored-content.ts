/*
 * These are the shapes in which office content is held, with no behaviour of their own. What a
 * document says is a separate type, and the full record extends it with identity, state, version
 * and what others have left on it.
 */
import type {
  ContentPeriodType,
  ContentRecordKind,
  ContentRecordStatus,
  ContentReference,
} from '../../../src/api/office/office-content';

export interface StoredRecipient {
  readAt: null | string;
  reviewComment: null | string;
  reviewedAt: null | string;
  userId: string;
}

interface StoredRemark {
  content: string;
  createdAt: string;
  id: string;
  userId: string;
}

interface StoredAudit {
  action: string;
  actorUserId: string;
  comment: string;
  createdAt: string;
}

/** What a document says; frozen once it is published. */
export interface StoredText {
  /** Of a report the first day of its period */
  businessDate: string;
  content: string;
  nextPlan: string;
  periodEnd: null | string;
  periodType: ContentPeriodType;
  recipients: StoredRecipient[];
  references: ContentReference[];
  title: string;
}

export interface StoredContent extends StoredText {
  audits: StoredAudit[];
  comments: StoredRemark[];
  /**
   * Null while the record is not deleted; otherwise all three values are there together.
   */
  deleted: null | { at: string; by: string; retainUntil: string };
  id: string;
  kind: ContentRecordKind;
  /** User ids */
  likes: string[];
  ownerUserId: string;
  status: ContentRecordStatus;
  tenantId: string;
  updatedAt: string;
  version: number;
}
