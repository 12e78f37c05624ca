import { encodePathSegment } from '../path-segment';
import type { CrmRequestConfig } from '../request';
import { requestClient } from '../request';
import type { OpportunityStage } from './opportunity-records';

/** What the tenant asks for before an opportunity enters a stage. */
export interface StageGates {
  /** To win it */
  requireApprovedContract: boolean;
  /** Settings from before this gate do not name it. */
  requireDemandAttachment?: boolean;
  requireDemandDetails: boolean;
  requireNegotiationDetails: boolean;
  requireQuotationAttachment: boolean;
  requireRevisedQuotation: boolean;
  requireSolutionAttachment: boolean;
}

export interface StageGateSettings extends StageGates {
  version: number;
}

export type QuotationSlot = 'quotationFileId' | 'revisedQuotationFileId';
/** The parts of the evidence that are attachments. */
export type StageFileSlot = 'demandFileId' | 'solutionFileId' | QuotationSlot;

/** What is handed in with a change of the stage; empty texts where nothing is. */
export interface StageEvidence extends Record<StageFileSlot, string> {
  approvedContractId: string;
  demandDetails: string;
  negotiationDetails: string;
}

/** `changedAt` is that of the change in the history. */
export type RecordedStageEvidence = Partial<StageEvidence> & { changedAt: string };

export interface StageChange {
  changedByUserId: string;
  evidence: StageEvidence;
  /** The stage that the user saw; a repeated change fails on it. */
  expectedStage: OpportunityStage;
  expectedUpdatedAt: string;
  reason: string;
  stage: OpportunityStage;
}

export interface StageHistoryEntry {
  changedAt: string;
  changedByUserId: string;
  /** None for the entry of the creation */
  fromStage?: null | OpportunityStage;
  id: string;
  reason?: null | string;
  toStage: OpportunityStage;
}

export interface ApprovedContract {
  id: string;
  name: string;
  number: string;
}

export interface StageFile {
  filename: string;
  id: string;
  /** The record or channel that the file comes from */
  sourceLabel: string;
}

const gatesPath = '/v1/opportunity-stage-gates';
const partOf = (id: string, part: string) => `/v1/opportunities/${encodePathSegment(id)}/${part}`;

export function getStageGateSettingsApi(config?: CrmRequestConfig): Promise<StageGateSettings> {
  return requestClient.get(gatesPath, config);
}

export function saveStageGateSettingsApi(
  settings: StageGates & { expectedVersion: number },
): Promise<StageGateSettings> {
  return requestClient.put(gatesPath, settings);
}

export function changeOpportunityStageApi(id: string, change: StageChange): Promise<unknown> {
  return requestClient.post(partOf(id, 'stage'), change);
}

export function listOpportunityStageHistoryApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<StageHistoryEntry[]> {
  return requestClient.get(partOf(id, 'stage-history'), config);
}

export function listOpportunityStageEvidenceApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<RecordedStageEvidence[]> {
  return requestClient.get(partOf(id, 'stage-evidence'), config);
}

export function listApprovedContractsApi(
  id: string,
  config?: CrmRequestConfig,
): Promise<ApprovedContract[]> {
  return requestClient.get(partOf(id, 'approved-contracts'), config);
}

export function listStageFilesApi(id: string, config?: CrmRequestConfig): Promise<StageFile[]> {
  return requestClient.get(partOf(id, 'stage-files'), config);
}
