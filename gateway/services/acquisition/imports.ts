/*
 * Offers the routes for importing leads from files: schema, template, inspection, upload,
 * decisions, the steps of a run, and a report. An upload goes through readImportFile and mapRows
 * into the import book, which checks the rows and keeps the batch. Decisions then settle what
 * becomes of single rows, and each execute call works off one portion, so a long list needs
 * several calls. Changes to a kept batch name the updatedAt that the caller last saw, and answers
 * carry the batch with its current flags.
 */
import type { AcquisitionFileFormat } from '../../../src/api/sales/lead-files';
import type {
  AcquisitionPage,
  LeadImportBatch,
  LeadImportDecision,
} from '../../../src/api/sales/acquisition-records';
import { acquisitionLabel } from '../../../src/api/sales/acquisition-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { formatSalesDateTime, formatShanghaiDateTime } from '../../../src/shared/shanghai-time';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import { holdsButton } from '../../core/rights';
import { spreadsheetOf } from '../../core/spreadsheet';
import type { Gateway, GatewayUser } from '../../core/types';
import { governanceAudit } from '../configuration/governance-audit';
import { leadBook, leadKeeper } from '../leads/lead-book';
import type { ImportStep, StoredBatch } from './import-book';
import { importBook } from './import-book';
import { importColumns, mapRows, readImportFile } from './import-file';

const path = '/crm-api/v1/lead-import-batches';
const readers = { pages: ['/sales/lead-imports'] };
/**
 * Same pages as for reading, and the import button on top.
 */
const importers = { ...readers, buttons: ['CRM_LEAD_IMPORT'] };

/** The pages name a batch by its time, each face in a writing of its own. */
const writtenTimes = ({ createdAt }: Pick<LeadImportBatch, 'createdAt'>): string[] => [
  formatSalesDateTime(createdAt),
  formatShanghaiDateTime(createdAt),
];

/**
 * A missing or unknown format gives xlsx.
 */
const formatOf = (query: URLSearchParams): AcquisitionFileFormat =>
  query.get('format') === 'csv' ? 'csv' : 'xlsx';

/** Files of leads: looked at, kept with a decision for each row, and run step by step. */
export function registerLeadImports(gateway: Gateway): void {
  const audit = gateway.part(governanceAudit);
  const book = gateway.part(importBook);

  gateway.get('/crm-api/v1/lead-import-schema', () => ({ columns: importColumns }), readers);

  // A table with nothing but the header row, named like the fields themselves.
  gateway.get<never, Response>(
    '/crm-api/v1/lead-import-template',
    ({ query }) => spreadsheetOf([importColumns], formatOf(query)),
    readers,
  );

  // Keeps nothing: the caller learns the headers, chooses a mapping and sends the file again with
  // the upload.
  gateway.post<{ format: string }>(
    '/crm-api/v1/lead-import-inspection',
    async ({ body, files }) => {
      const { headers } = await readImportFile(files.get('file'), body.format);
      return { headers };
    },
    importers,
  );

  gateway.get<never, AcquisitionPage<LeadImportBatch>>(
    path,
    ({ query, tenantId, user }) => {
      const { is, names } = asked(query);
      // Unreadable batches are dropped before the page is cut, so they take up no places on it.
      // Newest come first.
      const found = book
        .ofTenant(tenantId)
        .filter(
          (stored) =>
            book.mayRead(stored, user) &&
            is('state', stored.batch.state) &&
            names(stored.batch.id, ...writtenTimes(stored.batch)),
        )
        .sort((a, b) => b.batch.createdAt.localeCompare(a.batch.createdAt));
      const page = pageOf(found, query);
      return {
        ...page,
        canCreate: holdsButton(user, 'CRM_LEAD_IMPORT'),
        items: page.items.map((stored) => book.recordOf(stored, user)),
      };
    },
    readers,
  );

  gateway.post<Record<string, string>, LeadImportBatch>(
    path,
    async ({ body, files, tenantId, user }) => {
      // Looked up before anything is checked, so an upload sent twice gives the batch of the first
      // time in its present state, and no second one. A key counts per tenant and uploader.
      const known = book
        .ofTenant(tenantId)
        .find((stored) => stored.uploadedBy === user.id && stored.uploadKey === body.uploadKey);
      if (known) return book.recordOf(known, user, true);
      if (body.templateVersion !== '1') throw invalid({ templateVersion: '模板版本不受支持。' });
      checkedReason(body.purpose);
      const file = files.get('file');
      // File and mapping are read in full before the book is touched, so a refused file leaves no
      // batch behind.
      const rows = mapRows(await readImportFile(file, body.format), body.mapping);
      const stored = book.add(user, {
        name: `线索导入 ${shanghaiToday(gateway.clock.now())}`,
        ownerUserId: leadKeeper(gateway, user, body.ownerUserId).id,
        rows,
        uploadKey: body.uploadKey ?? '',
      });
      return book.recordOf(stored, user, true);
    },
    importers,
  );

  gateway.get<never, LeadImportBatch>(
    `${path}/:id`,
    ({ params, user }) => book.recordOf(book.readable(params.id, user), user, true),
    readers,
  );

  gateway.put<{ expectedUpdatedAt: string; rows: LeadImportDecision[] }, LeadImportBatch>(
    `${path}/:id/decisions`,
    ({ body, params, user }) => {
      // The step decide is open in PREVIEW only; after the first run with rows left over,
      // decisions are fixed.
      const stored = book.unchanged(params.id, user, 'decide', body.expectedUpdatedAt);
      for (const decision of body.rows) decide(gateway, stored, user, decision);
      book.touch(stored);
      return book.recordOf(stored, user, true);
    },
    importers,
  );

  gateway.get<never, Response>(
    `${path}/:id/report`,
    ({ params, query, user }) => {
      // Goes through recordOf like the page does, so the report carries masked contact values as
      // well.
      const { rows = [] } = book.recordOf(book.readable(params.id, user), user, true);
      const columns = ['行号', '需求', '校验', '决策', '结果', '手机号（脱敏）', '邮箱（脱敏）'];
      const lines = rows.map((row) => [
        String(row.rowNumber),
        row.name,
        [acquisitionLabel(row.validation), row.validationMessage].filter(Boolean).join(' · '),
        acquisitionLabel(row.action),
        acquisitionLabel(row.status),
        row.mobileMask,
        row.emailMask,
      ]);
      // Noted for each download, as the report takes data out of the system.
      audit.note(user, { action_type: 'IMPORT_REPORT_DOWNLOAD', entity_kind: '线索导入' });
      return spreadsheetOf([columns, ...lines], formatOf(query));
    },
    readers,
  );

  // Registers one step as a route of its own. The batch, the right to the step and the reason are
  // dealt with before act runs, so a refused reason changes nothing.
  const command = (
    step: Exclude<ImportStep, 'decide'>,
    act: (stored: StoredBatch, user: GatewayUser) => void,
  ) =>
    gateway.post<{ expectedUpdatedAt: string; reason: string }, LeadImportBatch>(
      `${path}/:id/${step}`,
      ({ body, params, user }) => {
        const stored = book.unchanged(params.id, user, step, body.expectedUpdatedAt);
        checkedReason(body.reason);
        act(stored, user);
        return book.recordOf(stored, user, true);
      },
      importers,
    );
  command('execute', book.run);
  command('cancel', book.cancel);
  // Only puts failed rows back in line; an execute call must follow to work on them. Rows that
  // were created, linked or skipped stay untouched.
  command('retry', (stored) => {
    for (const row of stored.rows) if (row.status === 'ERROR') row.status = 'PENDING';
    // Needed because execute is not open in a DONE batch: with 3 errors it goes from DONE to
    // RUNNING with 3 waiting rows, and the next execute ends it again.
    stored.batch.state = 'RUNNING';
    book.touch(stored);
  });
  command('purge', book.purge);
}

function decide(
  gateway: Gateway,
  stored: StoredBatch,
  user: GatewayUser,
  { action, leadId, reason, rowId }: LeadImportDecision,
) {
  // Searched in this batch alone, so the id of a row from another batch is refused.
  const row = stored.rows.find(({ id }) => id === rowId);
  if (!row) throw invalid({ rowId: '导入行不存在。' });
  if (action !== 'SKIP') {
    // Faulty fields or an origin already received cannot be overruled. Repeats within the file and
    // rows with candidates can, if a reason is given.
    if (['INVALID_FIELDS', 'ORIGIN_EXISTS'].includes(row.validation)) {
      throw invalid({ action: '该行只能跳过。' });
    }
    checkedReason(reason);
  }
  row.action = action;
  // Any choice other than a link clears the target of an earlier decision. For a link the user
  // needs the right to edit the lead now, and runRow asks for it again.
  row.targetLeadId =
    action === 'LINK_LEAD'
      ? gateway.part(leadBook).allowed(leadId, user, 'edit').lead.id
      : undefined;
}
