import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { notFound } from '../../core/error';
import { seedId } from '../../core/seed';
import { spreadsheetOf } from '../../core/spreadsheet';
import type { Gateway, GatewayCall } from '../../core/types';
import { sheetPreviewOf, type Sheet } from '../../core/workbook';
import { customerBook, type StoredCustomer } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { fileBook } from '../record-files/file-book';
import { downloadOf, officeFiles, previewOf, type OfficeFile } from './office-files';

interface RequirementDocument extends OfficeFile {
  customerId: string;
  sheet: Sheet;
}

/** The confirmed requirements of each customer: a workbook among its attachments, with their id. */
export function requirementDocuments(gateway: Gateway): Map<string, RequirementDocument> {
  const customers = [...gateway.part(customerBook).customers.values()];
  return new Map(
    customers.map((customer, index) => {
      const document = write(gateway, customer, seedId('requirement-document', index));
      return [document.id, document];
    }),
  );
}

/** Writes down what is known of a customer's requirements by now. */
export function writeRequirements(gateway: Gateway, customer: StoredCustomer): RequirementDocument {
  const document = write(gateway, customer, crypto.randomUUID());
  gateway.part(requirementDocuments).set(document.id, document);
  return document;
}

function write(gateway: Gateway, customer: StoredCustomer, id: string): RequirementDocument {
  const talks = gateway.part(followUpBook).of({ subjectId: customer.id, subjectType: 'CUSTOMER' });
  const day = shanghaiDayOf(new Date(gateway.clock.now()));
  const sheet = requirementSheet(customer, day, talks);
  const draft = { facts: { buyerName: customer.name }, name: `${customer.name}-需求确认清单` };
  const office = gateway.part(officeFiles);
  const document = { ...office.workbook(draft, [sheet]), customerId: customer.id, id, sheet };
  gateway
    .part(fileBook)
    .shelf('CUSTOMER', customer.id)
    .files.push({
      content: document.content,
      createdAt: gateway.clock.iso(),
      filename: document.filename,
      id,
      purgeAfter: null,
      revision: 1,
      sensitive: false,
      size: document.content.size,
      state: 'ACTIVE',
      type: document.content.type,
      uploadedBy: customer.ownerUserId ?? '',
    });
  return document;
}

export function registerRequirementDocuments(gateway: Gateway): void {
  const path = '/crm-api/v1/customer-records/:customerId/requirement-documents/:documentId';
  const customers = gateway.part(customerBook);
  const documents = gateway.part(requirementDocuments);

  function readable({ params, user }: GatewayCall<unknown>): RequirementDocument {
    const customer = customers.readable(params.customerId ?? '', user);
    const document = documents.get(params.documentId ?? '');
    if (document?.customerId !== customer.id) throw notFound('文档不存在。');
    return document;
  }

  gateway.get(`${path}/preview`, (call) => {
    const document = readable(call);
    return { ...previewOf(document), document: { filename: document.filename } };
  });

  gateway.get(`${path}/download`, (call) => {
    const document = readable(call);
    if (call.query.get('format') !== 'csv') return downloadOf(document);
    const { bannerLines = [], headers = [], rows = [] } = sheetPreviewOf(document.sheet);
    const lines = [...bannerLines.map((line) => [line]), headers, ...rows];
    return spreadsheetOf(
      lines.map((cells) => cells.map((cell) => cell ?? '')),
      'csv',
    );
  });
}

function requirementSheet(
  { name }: StoredCustomer,
  day: string,
  talks: readonly { content: string; occurredAt: string; visibility: string }[],
): Sheet {
  const shared = talks.filter(({ visibility }) => visibility === 'TEAM');
  return {
    banners: ['客户需求确认清单', `客户：${name}`, `整理日期：${day}`],
    headers: ['序号', '需求事项', '依据', '确认状态'],
    name: '需求确认清单',
    rows: [
      ...shared.map(({ content, occurredAt }, index) => [
        String(index + 1),
        content,
        `${shanghaiDayOf(occurredAt)} 跟进记录`,
        index === 0 ? '待客户确认' : '已确认',
      ]),
      [String(shared.length + 1), '交付周期与售后响应要求', '尚无记录', '待补充'],
    ],
  };
}
