/*
 * Lists, creates, previews and downloads written summaries of the figures. Listing and creating
 * share one root path, while previews and downloads use a path built from a document's id.
 * Creating answers with file names, a report code and frozen metrics but no document id, so the
 * list is what supplies the id for the other two calls.
 */
import type { DocumentPreviewResult } from '../document-preview';
import { encodePathSegment } from '../path-segment';
import { panelRequestClient } from '../request';
import { readOfficeFile } from '../sales/sales-documents';
import type { OfficeFileFormat } from '../sales/sales-documents';

type SummaryScope = 'SELF' | 'TENANT';

/** One file of a written summary of the figures. */
export interface BiSummaryDocument {
  compliancePassed: boolean;
  fileFormat: OfficeFileFormat;
  filename: string;
  id: string;
  periodLabel: string;
  reportTitle: string;
  scope: SummaryScope;
}

export interface BiSummaryRequest {
  currency: string;
  /**
   * The first day that no longer counts: a summary of March ends on 1 April.
   */
  endDateExclusive?: string;
  executiveHighlights: string[];
  generationNote?: string;
  reportTitle?: string;
  requestId: string;
  riskAndActions: string[];
  scope: SummaryScope;
  startDate?: string;
}

/** A figure as it was when the documents were written */
export interface FrozenMetric {
  formattedValue: string;
  metricKey: string;
  metricLabel: string;
  unit: string;
}

export interface BiSummaryGeneration {
  docx: { filename: string };
  frozenMetrics: FrozenMetric[];
  reportCode: string;
  xlsx: { filename: string };
}

const root = '/v1/bi/summary-documents';
const documentPath = (id: string) => `${root}/${encodePathSegment(id)}`;

export function listBiSummaryDocumentsApi(): Promise<BiSummaryDocument[]> {
  return panelRequestClient.get(root);
}

export function createBiSummaryDocumentApi(
  request: BiSummaryRequest,
): Promise<BiSummaryGeneration> {
  return panelRequestClient.post(root, request);
}

export function previewBiSummaryDocumentApi(documentId: string): Promise<DocumentPreviewResult> {
  return panelRequestClient.get(`${documentPath(documentId)}/preview`);
}

/**
 * Uses readOfficeFile instead of panelRequestClient, since the result is the file's raw bytes,
 * held in memory as a whole.
 */
export function downloadBiSummaryDocumentApi(documentId: string): Promise<ArrayBuffer> {
  return readOfficeFile(`${documentPath(documentId)}/download`);
}
