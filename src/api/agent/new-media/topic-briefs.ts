/*
 * Creates and rewrites topic briefs, posting the full set of fields each time.
 */
import { encodePathSegment } from '../../path-segment';
import type { TopicBrief } from './content';
import { postToMedia } from './media-request';

export interface TopicBriefUpdate {
  landingPagePath: string;
  primaryActionType: string;
  problemSourceType: string;
  problemStatement: string;
  productLineCode: string;
  requestId: string;
  sourceMaterialIds: readonly string[];
  targetAudience?: string;
  verifiedFeatureFact?: string;
}

/**
 * Adds only the origin, which the update type therefore does not offer.
 */
export interface TopicBriefCreate extends TopicBriefUpdate {
  createdVia: 'WORKBENCH';
}

export function createTopicBriefApi(brief: TopicBriefCreate): Promise<TopicBrief> {
  return postToMedia('topic-briefs', brief);
}

export function updateTopicBriefApi(briefId: string, brief: TopicBriefUpdate): Promise<TopicBrief> {
  // The brief goes out as given: blanks are neither trimmed nor dropped here, unlike in the form
  // uploads.
  return postToMedia(`topic-briefs/${encodePathSegment(briefId)}`, brief);
}
