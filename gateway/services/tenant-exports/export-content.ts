/*
 * Gathers a tenant's sales and trade records and packs them into zip archives. recordsOf decides
 * which customers, leads, opportunities and follow-ups count, and both archives build on it, so
 * tables and attachments cover the same ones. business turns them into one CSV file per kind,
 * together with the trade records and the lines and payment plans of contracts. For attachments,
 * holdersOf names each record that may have files, attachmentsOf gives each file a path, and the
 * contents are packed under these paths.
 */
import type { RecordEntity } from '../../../src/api/record-files';
import { biStatusLabel } from '../../../src/records/bi-record-labels';
import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { fileNameOf } from '../../core/file-name';
import { csvFileOf } from '../../core/spreadsheet';
import type { Gateway, GatewayUser } from '../../core/types';
import { zipOf } from '../../core/zip';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { leadBook } from '../leads/lead-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import { fileBook, recordNames } from '../record-files/file-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { tradeKinds } from '../trade/stored-trade';
import type { AnyTrade } from '../trade/stored-trade';
import { tradeBook } from '../trade/trade-book';
import { lineTable, planTable } from './contract-tables';
import { tradeTable } from './trade-table';

type Rows = readonly (readonly string[])[];

/**
 * The keys choose which kinds of trade records are exported and in which order; the values become
 * the names of their CSV files.
 */
const tradeNames = {
  contracts: '合同',
  invoices: '发票',
  payments: '回款',
  products: '产品',
  visits: '客户回访',
} as const;

const tradeKindsInOrder = Object.keys(tradeNames) as (keyof typeof tradeNames)[];

/** A record with its files */
interface Holder {
  entity: RecordEntity;
  id: string;
  name: string;
}

/** As part of a path, which no system takes at any length; the file's ending stays */
const partOf = (name: string) => fileNameOf(name.replace(/^(.{80}).*?(\.\w{1,5})?$/su, '$1$2'));

/** Two files of one name are both kept. */
function freePath(taken: Set<string>, folder: string, filename: string): string {
  // The ending starts at the last dot, so "a.tar.gz" splits into "a.tar" and ".gz". A name without
  // a dot is all stem, with an empty ending.
  const [, stem = '', ending = ''] = /^(.*?)(\.[^.]*)?$/s.exec(filename) ?? [];
  let path = `${folder}/${filename}`;
  // Counting starts at 2 because the first file keeps its plain name. A path that is already
  // taken, even by a file really named "x (2).pdf", moves the next one on to 3.
  for (let nth = 2; taken.has(path); nth += 1) path = `${folder}/${stem} (${nth})${ending}`;
  // The caller has to pass the same set for all files of one archive, since a path is only known
  // as taken through it.
  taken.add(path);
  return path;
}

/** A tenant's data of sales and trade at this moment, packed; contacts of customers stay masked. */
export function exportContent(gateway: Gateway) {
  const contacts = gateway.part(contactBook);
  const customers = gateway.part(customerBook);
  const files = gateway.part(fileBook);
  const followUps = gateway.part(followUpBook);
  const leads = gateway.part(leadBook);
  const opportunities = gateway.part(opportunityBook);
  const people = gateway.part(directory);
  const plans = gateway.part(paymentPlanBook);
  const trade = gateway.part(tradeBook);
  const nameOf = (userId: null | string | undefined) => people.nameOf(userId ?? '') ?? '未分配';
  // The day is that of Shanghai: 2024-01-01T17:00:00Z counts as 2 January.
  const dayOf = (instant: string) => shanghaiToday(Date.parse(instant));

  return { attachments, attachmentsOf, business };

  function recordsOf(tenantId: null | string) {
    const own = customers.ofTenant(tenantId);
    const known = new Map(own.map(({ id, name }) => [id, name]));
    const ownLeads = leads.ofTenant(tenantId).filter(({ control }) => !control.deleted);
    // Opportunities are reached through the tenant's customers, not by a tenant of their own.
    const ownOpportunities = own.flatMap(({ id }) => opportunities.of(id));
    // Names by id of everything a follow-up can be about here. It serves both to select the
    // follow-ups and to name their subject in the table and in the folder.
    const followed = new Map([
      ...known,
      ...ownLeads.map(({ lead }): [string, string] => [lead.id, lead.name]),
      ...ownOpportunities.map(({ id, name }): [string, string] => [id, name]),
    ]);
    // The book is read across all its records, so the look into followed is what keeps follow-ups
    // to this tenant. Those not visible to the team stay out, and so do their files.
    const ownFollowUps = [...followUps.records.values()].filter(
      ({ deletedAt, subjectId, visibility }) =>
        !deletedAt && followed.has(subjectId) && visibility === 'TEAM',
    );
    return { followed, known, own, ownFollowUps, ownLeads, ownOpportunities };
  }

  // All rows are collected before the first await, so the tables agree with each other even if
  // records change while the archive is packed.
  async function business({ tenantId }: GatewayUser): Promise<Blob> {
    const { followed, known, own, ownFollowUps, ownLeads, ownOpportunities } = recordsOf(tenantId);
    const contracts = trade.of('contracts').filter((contract) => contract.tenantId === tenantId);
    // Each key becomes a file name and the first row of each table holds its titles. A column
    // added to the titles needs its value at the same position in the rows.
    const tables: Record<string, Rows> = {
      客户: [
        ['编号', '名称', '状态', '负责人', '创建日期'],
        ...own.map(({ createdAt, customerNumber, name, ownerUserId, status }) => [
          customerNumber ?? '',
          name,
          biStatusLabel('CUSTOMER', status),
          nameOf(ownerUserId),
          dayOf(createdAt),
        ]),
      ],
      联系人: [
        ['姓名', '客户', '业务角色', '状态', '联系方式（掩码）'],
        ...own.flatMap(({ id, name }) =>
          contacts.ofCustomer(id).map((contact) => [
            contact.displayName,
            name,
            contact.businessRole ?? '',
            biStatusLabel('CONTACT', contact.status),
            contacts
              .pointsOf(contact.id)
              .map((point) => contacts.masked(point).maskedValue)
              .join(' '),
          ]),
        ),
      ],
      线索: [
        ['名称', '状态', '负责人', '创建日期'],
        ...ownLeads.map(({ lead }) => [
          lead.name,
          biStatusLabel('LEAD', lead.status),
          nameOf(lead.ownerUserId),
          dayOf(lead.createdAt),
        ]),
      ],
      商机: [
        ['名称', '客户', '阶段', '预计金额', '币种', '负责人'],
        ...ownOpportunities.map((opportunity) => [
          opportunity.name,
          known.get(opportunity.customerId) ?? '',
          biStatusLabel('OPPORTUNITY', opportunity.stage),
          opportunity.expectedAmountText,
          opportunity.currency,
          nameOf(opportunity.ownerUserId),
        ]),
      ],
      跟进记录: [
        ['对象', '内容', '跟进人', '日期'],
        ...ownFollowUps.map(({ content, occurredAt, ownerUserId, subjectId }) => [
          followed.get(subjectId) ?? '',
          content,
          nameOf(ownerUserId),
          dayOf(occurredAt),
        ]),
      ],
      ...Object.fromEntries(
        tradeKindsInOrder.map((kind) => [
          tradeNames[kind],
          tradeTable(
            kind,
            trade.of(kind).filter((record) => record.tenantId === tenantId),
            {
              contract: (id) => trade.find('contracts', id)?.fields.number ?? '',
              // Only customers of this tenant are known here; another id leaves the cell empty.
              customer: (id) => known.get(id) ?? '',
              person: nameOf,
            },
          ),
        ]),
      ),
      合同明细: lineTable(contracts),
      回款计划: planTable(contracts, (contract) => plans.summaryOf(contract).plans),
    };
    const packed = Object.entries(tables).map(async ([name, rows]) => [
      `${name}.csv`,
      await csvFileOf(rows).text(),
    ]);
    return zipOf(Object.fromEntries(await Promise.all(packed)));
  }

  /** The files of every kind of record, each at a place of its own. */
  function attachmentsOf(tenantId: null | string) {
    // One set serves the whole call, not one record: two customers of the same name share a
    // folder, and their files must still not collide.
    const taken = new Set<string>();
    return holdersOf(tenantId).flatMap(({ entity, id, name }) =>
      files
        .shelf(entity, id)
        .files.filter(({ state }) => state === 'ACTIVE')
        .map((file) => {
          // Names are shortened and cleaned before freePath sees them. Two long names that differ
          // only after the 80th character become equal here, and are told apart only because the
          // check comes afterwards.
          const folder = `${recordNames[entity]}/${partOf(name)}`;
          return { ...file, path: freePath(taken, folder, partOf(file.filename)) };
        }),
    );
  }

  // Lists what may have files, in a fixed order that also settles which of two equal names gets
  // the number. A follow-up has no name of its own and takes that of its subject; a trade record
  // without a name goes by its number.
  function holdersOf(tenantId: null | string): Holder[] {
    const { followed, own, ownFollowUps, ownLeads, ownOpportunities } = recordsOf(tenantId);
    const named =
      (entity: RecordEntity) =>
      ({ id, name }: Omit<Holder, 'entity'>): Holder => ({ entity, id, name });
    const people = own.flatMap(({ id }) => contacts.ofCustomer(id));
    return [
      ...own.map(named('CUSTOMER')),
      ...people.map(({ displayName: name, id }) => named('CONTACT')({ id, name })),
      ...ownLeads.map(({ lead }) => named('LEAD')(lead)),
      ...ownOpportunities.map(named('OPPORTUNITY')),
      ...ownFollowUps.map(({ id, subjectId }) =>
        named('FOLLOWUP')({ id, name: followed.get(subjectId) ?? '' }),
      ),
      ...tradeKindsInOrder.flatMap((kind) =>
        trade
          .of(kind)
          .filter((record: AnyTrade) => record.tenantId === tenantId)
          .map(({ fields, id }: AnyTrade) =>
            named(tradeKinds[kind].entity)({
              id,
              name: 'name' in fields ? fields.name : fields.number,
            }),
          ),
      ),
    ];
  }

  async function attachments({ tenantId }: GatewayUser): Promise<Blob> {
    // Wrapping the content in a Blob brings whatever form it was stored in to plain bytes.
    const packed = attachmentsOf(tenantId).map(
      async ({ content, path }) =>
        [path, new Uint8Array(await new Blob([content]).arrayBuffer())] as const,
    );
    // Equal keys would overwrite each other here without a sign, which is why the paths have to be
    // unique.
    return zipOf(Object.fromEntries(await Promise.all(packed)));
  }
}
