/*
 * Makes sales summaries on request and serves their list, previews and downloads. A request is
 * checked, its figures are frozen once, and a text document and a workbook are built from them.
 * Both go into a list in memory that lives as long as this registration and is shared by all
 * routes. The list, preview and download routes all go through readable, so one rule decides who
 * sees what.
 */
import type { DocumentPreviewResult } from '../../../src/api/document-preview';
import type {
  BiSummaryDocument,
  BiSummaryRequest,
  BiSummaryGeneration,
} from '../../../src/api/bi/summary-documents';
import { summaryFaults } from '../../../src/api/bi/summary-rules';
import { notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { downloadOf, officeFiles, previewOf, refusal } from '../documents/office-files';
import type { OfficeFile } from '../documents/office-files';
import { cockpitPath, cockpitReaders } from './figures';
import { frozenFigures, namesOnly, sheetsOf, textOf } from './summary-content';
import type { SummaryRequest } from './summary-content';

const path = `${cockpitPath}/summary-documents`;

interface StoredSummary extends BiSummaryDocument {
  file: OfficeFile;
  tenantId: string;
  userId: string;
}

/** Written summaries of the sales figures: a text and a workbook, both made of the same frozen figures. */
export function registerSummaryDocuments(gateway: Gateway): void {
  const files = gateway.part(officeFiles);
  const freeze = gateway.part(frozenFigures);
  /** Newest first */
  const written: StoredSummary[] = [];
  // Runs on across tenants and months, so the serial part of a report code does not start over.
  let count = 0;

  /** One's own; those about the whole tenant also for its administrators */
  const readable = (user: GatewayUser): StoredSummary[] =>
    written.filter(
      ({ scope, tenantId, userId }) =>
        userId === user.id ||
        (scope === 'TENANT' && tenantId === user.tenantId && isAdministrator(user)),
    );

  // Looks only among what the user may read, so someone else's document and an unknown id get the
  // same answer.
  function own(id: string | undefined, user: GatewayUser): OfficeFile {
    const document = readable(user).find((stored) => stored.id === id);
    if (!document) throw notFound('文档不存在或已不可访问。');
    return document.file;
  }

  // The file, the tenant and the user id are taken out here, since the stored entries hold more
  // than the client is meant to get.
  gateway.get<never, BiSummaryDocument[]>(
    path,
    ({ user }) =>
      readable(user).map(({ file: _, tenantId: __, userId: ___, ...document }) => document),
    cockpitReaders,
  );

  gateway.post<BiSummaryRequest, BiSummaryGeneration>(
    path,
    ({ body, tenantId, user }) => {
      const request = checked(body, user);
      const { endDateExclusive: end, scope, startDate: start } = request;
      const pool = freeze(user, request);
      // Raised after the checks and the freeze, so a refused request uses up no number.
      count += 1;
      // The month loses its hyphen and the number is padded to four digits: the seventh report,
      // with a start in 2024-05, ends in 202405-0007. From 10,000 on the number simply gets
      // longer.
      const reportCode = `XSZJ-${start.slice(0, 7).replace('-', '')}-${String(count).padStart(4, '0')}`;
      const periodLabel = `${start} 至 ${end}（止日不含）`;
      // A title of blanks trims to an empty string, which || treats as missing; ?? would keep it.
      const reportTitle = request.reportTitle?.trim() || `${start.slice(0, 7)} 阶段销售总结`;
      const about = { periodLabel, pool, reportCode, reportTitle, request };
      const draft = (name: string) => ({
        facts: { title: reportTitle },
        name: `${reportTitle}-${name}-${reportCode}`,
      });
      const text = files.text(draft('总结报告'), textOf(about));
      // An amount in the prose that matches no frozen figure sets passed to false, but the
      // document is still made and stored.
      const docx = { ...text, passed: text.passed && namesOnly(pool, request) };
      const xlsx = files.workbook(draft('统计表'), sheetsOf(about));
      // Put in front to keep the newest first. The two files become separate entries, each with
      // its own id, and share title, period and scope.
      written.unshift(
        ...[docx, xlsx].map((file) => ({
          compliancePassed: file.passed,
          file,
          fileFormat: file.fileFormat,
          filename: file.filename,
          id: file.id,
          periodLabel,
          reportTitle,
          scope,
          tenantId,
          userId: user.id,
        })),
      );
      return {
        docx: { filename: docx.filename },
        frozenMetrics: pool.metrics,
        reportCode,
        xlsx: { filename: xlsx.filename },
      };
    },
    cockpitReaders,
  );

  gateway.get<never, DocumentPreviewResult>(
    `${path}/:id/preview`,
    ({ params, user }) => previewOf(own(params.id, user)),
    cockpitReaders,
  );

  gateway.get(
    `${path}/:id/download`,
    ({ params, user }) => downloadOf(own(params.id, user)),
    cockpitReaders,
  );
}

/**
 * Only the first fault is reported. The role is tested after the content, so an invalid request
 * for the whole tenant is refused for its fault and not for the missing role.
 */
function checked(request: BiSummaryRequest, user: GatewayUser): SummaryRequest {
  const [fault] = Object.values(summaryFaults(request));
  if (fault) throw refusal(fault);
  if (request.scope === 'TENANT' && !isAdministrator(user)) {
    throw refusal('只有租户管理员可以按全租户范围生成总结。', 403);
  }
  // The defaults turn optional fields into required ones. Missing highlights or actions become
  // empty lists, for which the text prints its default sentence.
  const { endDateExclusive = '', executiveHighlights = [], riskAndActions = [] } = request;
  const { startDate = '' } = request;
  return { ...request, endDateExclusive, executiveHighlights, riskAndActions, startDate };
}
