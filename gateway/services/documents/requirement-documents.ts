/*
 * Writes a customer's requirements, gathered from follow-ups or handed in by a caller, as a
 * workbook or CSV and serves them for preview and download. The function write makes two halves
 * with one id: an attachment entry, which goes on the customer's shelf, and a document, which goes
 * in the map obtained through gateway.part. Both have to be stored, since the attachment list
 * shows the first and the routes here look up the second.
 */
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import { csvFileOf } from '../../core/spreadsheet';
import type { Gateway, GatewayCall } from '../../core/types';
import { sheetPreviewOf, workbookFileOf, type Sheet } from '../../core/workbook';
import { customerBook, keeperOf, type StoredCustomer } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { fileBook } from '../record-files/file-book';
import { downloadOf, officeFiles, previewOf, type OfficeFile } from './office-files';

interface RequirementDocument extends OfficeFile {
  /**
   * Compared with the customer in the path before a document is handed out.
   */
  customerId: string;
  /**
   * Kept beside the packed content so that a download can be built in either format, whichever one
   * was archived.
   */
  sheets: readonly Sheet[];
}

/** Samples are the same in every gateway: tests make hundreds of those. */
const samples = new Map<string, Blob>();

/**
 * The key is the whole content of the sheets, including customer name and day, so a change in any
 * of them packs a new workbook. Sharing one Blob between gateways works because a Blob cannot be
 * changed.
 */
function sampleOf(sheets: readonly Sheet[]): Blob {
  const key = JSON.stringify(sheets);
  const sample = samples.get(key) ?? workbookFileOf(sheets);
  samples.set(key, sample);
  return sample;
}

/** The confirmed requirements of each customer: a workbook among its attachments, with their id. */
export function requirementDocuments(gateway: Gateway): Map<string, RequirementDocument> {
  const customers = [...gateway.part(customerBook).customers.values()];
  return new Map(
    customers.map((customer, index) => {
      const id = seedId('requirement-document', index);
      const sheets = known(gateway, customer);
      const { document, file } = write(gateway, customer, {
        content: sampleOf(sheets),
        id,
        sheets,
      });
      // Building the map also fills the shelves, so the sample attachments appear once this part
      // is first built. Samples go to the end of a shelf, later documents to the front.
      gateway.part(fileBook).shelf('CUSTOMER', customer.id).files.push(file);
      return [id, document];
    }),
  );
}

/** Writes down what is known of a customer's requirements by now. */
export const writeRequirements = (gateway: Gateway, customer: StoredCustomer) =>
  archiveRequirements(gateway, customer, { sheets: known(gateway, customer) });

/** Puts requirements among a customer's attachments, where a link to follow-ups finds them. */
export function archiveRequirements(
  gateway: Gateway,
  customer: StoredCustomer,
  wanted: { format?: 'CSV' | 'XLSX'; sheets: readonly Sheet[]; uploadedBy?: string },
): RequirementDocument {
  const documents = gateway.part(requirementDocuments);
  // A random id, unlike the seeded ones of the samples, lets a customer have any number of
  // archived documents.
  const { document, file } = write(gateway, customer, { ...wanted, id: crypto.randomUUID() });
  gateway.part(fileBook).shelf('CUSTOMER', customer.id).files.unshift(file);
  documents.set(document.id, document);
  return document;
}

/**
 * Makes both halves but stores neither; that is left to the callers. Without uploadedBy, the
 * customer's keeper counts as the uploader.
 */
function write(
  gateway: Gateway,
  customer: StoredCustomer,
  {
    content: packed,
    format = 'XLSX',
    id,
    sheets,
    uploadedBy = keeperOf(customer),
  }: { content?: Blob; id: string } & Parameters<typeof archiveRequirements>[2],
) {
  const draft = { facts: { buyerName: customer.name }, name: `${customer.name}-需求确认清单` };
  const workbook = gateway.part(officeFiles).workbook(draft, sheets, packed);
  const document = { ...workbook, customerId: customer.id, id, sheets };
  // A CSV starts out as the workbook document and then has its content and the ending of its
  // filename replaced.
  if (format === 'CSV') {
    document.content = csvFileOf(linesOf(sheets));
    document.filename = document.filename.replace(/xlsx$/, 'csv');
  }
  // Read after the CSV replacement, so that name, size and type in the attachment entry describe
  // the final content.
  const { content, filename } = document;
  const file = {
    content,
    createdAt: gateway.clock.iso(),
    filename,
    id,
    purgeAfter: null,
    revision: 1,
    sensitive: false,
    size: content.size,
    state: 'ACTIVE' as const,
    type: content.type,
    uploadedBy,
  };
  return { document, file };
}

export function registerRequirementDocuments(gateway: Gateway): void {
  const path = '/crm-api/v1/customer-records/:customerId/requirement-documents/:documentId';
  const customers = gateway.part(customerBook);
  const documents = gateway.part(requirementDocuments);

  function readable({ params, user }: GatewayCall<unknown>): RequirementDocument {
    const customer = customers.readable(params.customerId ?? '', user);
    const document = documents.get(params.documentId ?? '');
    // For an unknown document the left side is undefined and differs from the id too, so a missing
    // document and one of another customer end in the same error.
    if (document?.customerId !== customer.id) throw notFound('文档不存在。');
    return document;
  }

  gateway.get(`${path}/preview`, (call) => {
    const document = readable(call);
    return { ...previewOf(document), document: { filename: document.filename } };
  });

  gateway.get(`${path}/download`, (call) => {
    const document = readable(call);
    // Built from the sheets on each download: the query decides the format, and without format=csv
    // even a document archived as CSV comes as a workbook.
    const content =
      call.query.get('format') === 'csv'
        ? csvFileOf(linesOf(document.sheets))
        : workbookFileOf(document.sheets);
    return downloadOf({ content });
  });
}

/** All sheets below each other */
function linesOf(sheets: readonly Sheet[]): string[][] {
  // Each banner becomes a row of one cell, followed by the headers and the rows; empty cells turn
  // into empty text. Three banners, one header row and three rows make seven lines.
  return sheets
    .map(sheetPreviewOf)
    .flatMap(({ bannerLines = [], headers = [], rows = [] }) =>
      [...bannerLines.map((line) => [line]), headers, ...rows].map((cells) =>
        cells.map((cell) => cell ?? ''),
      ),
    );
}

/** A note that begins with a name is no matter of the customer. */
export const isForColleague = ({ content }: { content: string }): boolean =>
  content.trim().startsWith('@');

/** What follow-ups that the team may read say of a customer's wishes */
function known(gateway: Gateway, { id, name }: StoredCustomer): Sheet[] {
  const day = shanghaiDayOf(new Date(gateway.clock.now()));
  // Three things keep a follow-up out: a deletion mark, a visibility other than TEAM, and a text
  // that begins with "@".
  const shared = gateway
    .part(followUpBook)
    .of({ subjectId: id, subjectType: 'CUSTOMER' })
    .filter(({ deletedAt, visibility }) => !deletedAt && visibility === 'TEAM')
    .filter((talk) => !isForColleague(talk));
  // The closing row on delivery and service is added in any case and continues the numbering: it
  // is number 3 after two follow-ups and number 1 when there are none.
  return [
    {
      banners: ['客户需求确认清单', `客户：${name}`, `整理日期：${day}`],
      headers: ['序号', '需求事项', '依据', '确认状态'],
      name: '需求确认清单',
      rows: [
        ...shared.map(({ content, occurredAt }, index) => [
          String(index + 1),
          content,
          `${shanghaiDayOf(occurredAt)} 跟进记录`,
          '待客户确认',
        ]),
        [String(shared.length + 1), '交付周期与售后响应要求', '尚无记录', '待补充'],
      ],
    },
  ];
}
