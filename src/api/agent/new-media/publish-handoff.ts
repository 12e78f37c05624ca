import { postForList, postForAnswer, readMediaBytes } from './media-request';
import { planPath } from './plans';

/** What somebody needs to publish the work of a plan by hand, with the browser extension or a phone */
export interface PublishHandoffTicket {
  accountName: string;
  fullCopywriting: string;
  /** None for an article, as is its file name */
  mediaDownloadUrl: string;
  mediaFilename: string;
  /** A page with video and text that a phone opens */
  mobileEntryUrl: string;
  platformName: string;
  /** Where the platform takes new works */
  studioUploadUrl: string;
  title: string;
}

interface HandoffRequest {
  /** The phone first, or the browser extension */
  handoffChannel: 'DUAL_CHANNEL' | 'MOBILE_QR_H5';
  /** The addresses of the tickets are built on it. */
  publicEntryOrigin: string;
  requestId: string;
}

export type PlanHandoff = HandoffRequest;
export type BatchHandoff = HandoffRequest & { planIds: readonly string[] };

export function createPublishHandoffApi(
  planId: string,
  handoff: PlanHandoff,
): Promise<PublishHandoffTicket> {
  return postForAnswer(planPath(planId, 'publish-handoff'), handoff);
}

export function createBatchPublishHandoffApi(
  handoff: BatchHandoff,
): Promise<PublishHandoffTicket[]> {
  return postForList('distribution-plans/batch-handoff', handoff);
}

export function downloadBrowserExtensionApi(): Promise<ArrayBuffer> {
  return readMediaBytes('browser-extension.zip');
}
