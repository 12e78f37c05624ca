import { panelRequestClient } from '../request';
import type { BiMetricReport } from './bi-analytics';

export interface BiAskRequest {
  /** Of several people with the name in the question */
  personId?: string;
  /** The `context` of an earlier answer, which the question may go on from */
  previous?: unknown;
  question: string;
}

export type BiApprovalType = 'CONTRACT' | 'INVOICE' | 'PAYMENT';

export interface BiFact {
  label: string;
  note?: string;
  value: string;
}

export interface BiAskAnswer {
  /** A metric snapshot that can be explained */
  analysisReferenceId?: null | string;
  /** What is asked about approvals is looked up by the client, with the user's own tasks. */
  approvalTypes: BiApprovalType[];
  /** Other questions that can be asked instead */
  choices: string[];
  /** What the service understood, in words */
  conditions: string;
  context?: unknown;
  /** `CLARIFY`: the question has to be put differently, or a person chosen. */
  disposition: 'ANSWER' | 'CLARIFY';
  facts: BiFact[];
  followUpQuestion: null | string;
  message: string;
  people: { accountName: string; id: string; name: string }[];
  reports: BiMetricReport[];
}

export interface BiAskExample {
  category: string;
  question: string;
}

export interface BiAskDetailItem {
  day: string;
  id: string;
  label: string;
  status: string;
  value: number | string;
}

export interface BiAskDetails {
  /** None where the user may not read the records */
  details?: null | { items: BiAskDetailItem[]; page: number; total: number };
  message: string;
}

const path = '/v1/bi/assistant-query';

export async function askBiQuestionApi(ask: BiAskRequest): Promise<BiAskAnswer> {
  const answer = await panelRequestClient.post<BiAskAnswer | null>(`${path}/ask`, ask);
  // One that is cut off answers nothing.
  if (!answer?.disposition) throw new Error('No answer to the question');
  return answer;
}

export function listBiQuestionExamplesApi(): Promise<BiAskExample[]> {
  return panelRequestClient.get(`${path}/examples`);
}

/** The records behind one metric of an answer, 20 a page; pages count from 1. */
export function getBiAskDetailsApi(
  ask: BiAskRequest,
  metric: string,
  page: number,
): Promise<BiAskDetails> {
  return panelRequestClient.post(`${path}/ask/details`, { ask, metric, page });
}
