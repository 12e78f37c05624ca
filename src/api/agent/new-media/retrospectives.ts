import { postToMedia } from './media-request';

/** The figures are those that the service finds for the window. */
export interface RetrospectiveWrite {
  cohortTitle?: string;
  createdVia: 'WORKBENCH';
  missingCostItems?: string;
  requestId: string;
  singleVariableChange: string;
  summaryMarkdown?: string;
  windowDays: number;
}

export function createRetrospectiveApi(retrospective: RetrospectiveWrite): Promise<unknown> {
  return postToMedia('retrospectives', retrospective);
}
