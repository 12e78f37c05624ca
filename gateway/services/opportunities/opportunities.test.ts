/*
 * Tests opportunities through their routes together with the customers, follow-ups, documents and
 * files that they depend on. Each test opens its own services, picks a seeded opportunity in the
 * stage it needs and moves it on with small helpers. Where a situation cannot be had from the
 * seeds, the test alters the shared books directly and then looks at the result through the
 * routes. The version and stage that a caller last saw travel with the record, so reusing an old
 * record is how a conflict is provoked.
 */
import { beforeEach, expect, it } from 'vitest';

import type { ContactRecordPage } from '../../../src/api/sales/contact-records';
import type { GeneratedStageDocument } from '../../../src/api/sales/sales-documents';
import type {
  FollowUpOpportunityCheck,
  Opportunity,
  OpportunityRecord,
  OpportunityRecordPage,
  OpportunityStage,
} from '../../../src/api/sales/opportunity-records';
import { emptyStageEvidence } from '../../../src/api/sales/stage-gate-rules';
import type {
  RecordedStageEvidence,
  StageFile,
  StageHistoryEntry,
} from '../../../src/api/sales/stage-gates';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerOpportunities } from '.';
import { registerCustomers } from '../customers';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { registerDocuments } from '../documents';
import { followUpBook, registerFollowUps } from '../follow-ups';
import { registerRecordFiles } from '../record-files';
import { fileBook } from '../record-files/file-book';
import { opportunityBook } from './opportunity-book';

const { colleague, sales, stranger, tenantAdmin } = staff;
const api = '/crm-api/v1';

function open() {
  const services = openServices([
    registerCustomers,
    registerFollowUps,
    registerOpportunities,
    registerDocuments,
    registerRecordFiles,
  ]);
  const asSales = services.as(sales);
  // Asks for 200 at once, so that a search through `items` is not cut short by a small page.
  const list = async (query: string, user = sales) =>
    (await services.as(user)('GET', `${api}/opportunity-records/page?size=200&${query}`))
      .answer as OpportunityRecordPage;
  const own = async (stage: OpportunityStage) => {
    const { items } = await list(`status=${stage}&ownerUserId=${sales.id}`);
    // A won opportunity can no longer be edited, so for that stage the first one found will do.
    const record = items.find(({ canEdit }) => canEdit || stage === 'WON');
    if (!record) throw new Error(`No own opportunity in ${stage}`);
    return record;
  };
  const read = async <T>(path: string) => (await asSales('GET', `${api}/${path}`)).answer as T;
  // The expected stage and time come from the record handed in, not from the server. The reason is
  // always empty, so a stage that needs one has to be posted by hand.
  const advance = (record: OpportunityRecord, stage: OpportunityStage, evidence: object = {}) =>
    asSales('POST', `${api}/opportunities/${record.opportunity.id}/stage`, {
      changedByUserId: sales.id,
      evidence: { ...emptyStageEvidence(), ...evidence },
      expectedStage: record.opportunity.stage,
      expectedUpdatedAt: record.opportunity.updatedAt,
      reason: '',
      stage,
    });
  return { ...services, advance, asSales, list, own, read };
}

let world: ReturnType<typeof open>;
// Opened anew for each test, as the tests change stages, gates and owners.
beforeEach(() => {
  world = open();
});

it('belong to customers: read with them, followed up, and in the way of the pool while open', async () => {
  const { as, asSales, gateway, list } = world;
  const opened = await list(`pipeline=true&ownerUserId=${sales.id}`);
  const [first] = opened.items;
  // The later steps use `first?.`, so this also makes sure that there is a record at all.
  expect(first).toMatchObject({ canEdit: true, customerName: expect.stringMatching(/公司/) });
  expect(opened.items.some(({ opportunity }) => opportunity.stage === 'WON')).toBe(false);
  expect((await list(`id=${first?.opportunity.id}`)).total).toBe(1);
  expect((await list(`id=${first?.opportunity.id}`, stranger)).total).toBe(0);

  const subject = `subjectType=OPPORTUNITY&subjectId=${first?.opportunity.id}`;
  expect((await asSales('GET', `${api}/follow-ups?${subject}`)).status).toBe(200);

  const files = `${api}/record-files/OPPORTUNITY/${first?.opportunity.id}`;
  expect((await asSales('GET', files)).answer).toMatchObject({ editable: true });
  // For somebody outside, the files are answered as not found rather than forbidden.
  expect((await as(stranger)('GET', files)).status).toBe(404);

  const book = gateway.part(customerBook);
  const customer = book.inTenant(first?.opportunity.customerId, sales);
  // A function, because the same release is tried twice: it must fail while an opportunity is open
  // and succeed once none is.
  const release = () => book.enterPool(customer, sales, 'RELEASED', '长期没有计划', 'r1');
  expect(release).toThrow();
  // What was won there still counts, and opens for those who see the figure.
  for (const won of gateway.part(opportunityBook).of(customer.id)) won.stage = 'WON';
  // All of the customer's opportunities were set to WON directly in the book, past the gates; one
  // left open would still block the release.
  release();
  const found = `id=${first?.opportunity.id}`;
  // After the release the seller and the administrator still find the won opportunity, while a
  // colleague does not.
  expect((await list(found)).total).toBe(1);
  expect((await list(found, tenantAdmin)).total).toBe(1);
  expect((await list(found, colleague)).total).toBe(0);
});

it('a stage is entered with what its gates ask for, by whoever saw the present one', async () => {
  const { advance, asSales, own, read } = world;
  const record = await own('PROSPECTING');
  const { id } = record.opportunity;
  // The next stage and LOST are on offer, but WON is not yet; from PROPOSAL on it is.
  expect(record.availableStages).toEqual(['QUALIFICATION', 'LOST']);
  expect((await own('PROPOSAL')).availableStages).toEqual(['NEGOTIATION', 'WON', 'LOST']);
  // Two different refusals: the first skips a stage, the second goes to the right one but without
  // evidence.
  expect(await advance(record, 'PROPOSAL')).toMatchObject({ status: 400 });
  expect(await advance(record, 'QUALIFICATION')).toMatchObject({ status: 400 });

  // Generating the document also files its spreadsheet with the opportunity, and the id of that
  // file then serves as evidence of the demand.
  const { answer } = await asSales('POST', `${api}/opportunities/${id}/stage-documents`, {
    includeXlsx: true,
    requestId: 'd1',
    stageCode: 'QUALIFICATION',
  });
  const { companionXlsx } = answer as GeneratedStageDocument;
  const demandFileId = companionXlsx?.recordFileId ?? '';
  const [newest] = await read<StageFile[]>(`opportunities/${id}/stage-files`);
  expect(newest).toMatchObject({ id: demandFileId, sourceLabel: '商机业务附件' });
  const preview = `opportunities/${id}/stage-documents/${companionXlsx?.id}/preview`;
  expect(await read(preview)).toMatchObject({ preview: { sheets: [{}] } });

  const demandDetails = '两台设备，含安装调试与培训';
  const evidence = { demandDetails, demandFileId };
  // The rest of the evidence is enough, as the next call shows, so it is the unknown solution file
  // that gets this refused.
  expect(
    await advance(record, 'QUALIFICATION', { ...evidence, solutionFileId: 'x' }),
  ).toMatchObject({
    status: 400,
  });
  expect(await advance(record, 'QUALIFICATION', evidence)).toMatchObject({ status: 200 });
  // The same record again: the opportunity has left PROSPECTING, so the expected stage is out of
  // date.
  expect(await advance(record, 'QUALIFICATION', evidence)).toMatchObject({ status: 409 });
  const [change] = await read<StageHistoryEntry[]>(`opportunities/${id}/stage-history`);
  const [handedIn] = await read<RecordedStageEvidence[]>(`opportunities/${id}/stage-evidence`);
  expect(change).toMatchObject({ fromStage: 'PROSPECTING', toStage: 'QUALIFICATION' });
  // The time of the change ties the evidence to its entry in the history.
  expect(handedIn).toMatchObject({ changedAt: change?.changedAt, demandDetails });
});

it('offers for a stage what came while the customer was a lead', async () => {
  const { gateway, own, read } = world;
  const { customerId, id } = (await own('PROSPECTING')).opportunity;
  const talks = [...gateway.part(followUpBook).records.values()];
  // A follow-up on a lead that the team may see, so that visibility does not keep its file out.
  const talk = talks.find(({ subjectType, visibility }) => {
    return subjectType === 'LEAD' && visibility === 'TEAM';
  });
  const sources = [{ leadId: talk?.subjectId ?? '', name: '展会线索' }];
  // Makes the customer one that came from this lead, by changing the stored record itself.
  Object.assign(gateway.part(customerBook).customers.get(customerId) ?? {}, { sources });
  const files = gateway.part(fileBook);
  const upload = { reason: '现场取得', sensitive: false };
  const drawing = new File(['%PDF'], '图纸.pdf');
  // The file goes to the shelf of the follow-up and not to that of the opportunity; it can only be
  // offered below by way of the customer's source.
  await files.add(files.shelf('FOLLOWUP', talk?.id ?? ''), drawing, sales, upload);
  expect(await read<StageFile[]>(`opportunities/${id}/stage-files`)).toContainEqual(
    expect.objectContaining({ filename: '图纸.pdf', sourceLabel: '客户跟进附件' }),
  );
});

it('winning needs an approved contract and ends the opportunity', async () => {
  const { advance, asSales, own, read } = world;
  const record = await own('NEGOTIATION');
  const { id } = record.opportunity;
  const [contract] = await read<{ id: string }[]>(`opportunities/${id}/approved-contracts`);
  const evidence = { approvedContractId: contract?.id };
  // The contract alone is not enough, because `advance` sends an empty reason. The next request
  // differs from this one only in giving a reason.
  expect(await advance(record, 'WON', evidence)).toMatchObject({ status: 400 });
  const won = await asSales('POST', `${api}/opportunities/${id}/stage`, {
    changedByUserId: sales.id,
    evidence: { ...emptyStageEvidence(), ...evidence },
    expectedStage: 'NEGOTIATION',
    expectedUpdatedAt: record.opportunity.updatedAt,
    reason: '合同已签',
    stage: 'WON',
  });
  // The reason given for the last step is kept as the reason for closing.
  expect(won.answer).toMatchObject({ closeReason: '合同已签', stage: 'WON' });
  expect(await read(`opportunity-records/${id}`)).toMatchObject({ readOnlyReason: 'TERMINAL' });
});

it('the gates are the administrator’s, and the first of two saves wins', async () => {
  const { advance, as, own } = world;
  const gates = `${api}/opportunity-stage-gates`;
  // The gates start at version 1. The first save raises that to 2, so sending the same change
  // again meets a conflict.
  const change = { expectedVersion: 1, requireDemandDetails: true };
  expect(await as(sales)('PUT', gates, change)).toMatchObject({ status: 403 });
  const saved = await as(tenantAdmin)('PUT', gates, change);
  expect(saved.answer).toMatchObject({ requireSolutionAttachment: false, version: 2 });
  expect(await as(tenantAdmin)('PUT', gates, change)).toMatchObject({ status: 409 });
  // No solution attachment is required now, so PROPOSAL can be entered with empty evidence.
  expect(await advance(await own('QUALIFICATION'), 'PROPOSAL')).toMatchObject({ status: 200 });
});

it('a follow-up becomes one opportunity, of its own customer', async () => {
  const { as, asSales, gateway } = world;
  const customers = gateway.part(customerBook);
  // The customer has to belong to the seller too, not just the follow-up, or the conversion below
  // would be refused because of the customer.
  const record = [...gateway.part(followUpBook).records.values()].find(
    ({ ownerUserId, subjectId, subjectType }) =>
      subjectType === 'CUSTOMER' &&
      ownerUserId === sales.id &&
      customers.customers.get(subjectId)?.ownerUserId === sales.id,
  );
  const customerId = record?.subjectId ?? '';
  const path = `${api}/opportunities/from-follow-up/${record?.id}`;
  const check = async () =>
    (await asSales('GET', `${path}?customerId=${customerId}`)).answer as FollowUpOpportunityCheck;
  // The currency in lower case and the spaces around the name are deliberate: the answer must hold
  // `CNY` and the trimmed name.
  const body = {
    confirmed: true,
    currency: 'cny',
    customerId,
    expectedAmount: '12000',
    expectedCloseDate: '2027-03-01',
    name: ' 年度采购 ',
    primaryContactId: null,
  };
  // Another customer of the same enterprise: the follow-up is not found under it.
  const other = customers.ofTenant(sales.tenantId).find(({ id }) => id !== customerId);
  expect((await asSales('POST', path, { ...body, customerId: other?.id })).status).toBe(404);
  // Handed over since it was chosen
  const gone = customers
    .ofTenant(sales.tenantId)
    .find(({ ownerUserId }) => ownerUserId === colleague.id);
  // A customer of somebody else is reported as an error of its field, so that a form can show it
  // where the choice was made.
  expect(
    await asSales('POST', `${api}/opportunities`, { ...body, customerId: gone?.id }),
  ).toMatchObject({
    answer: { fieldErrors: [{ field: 'customerId' }] },
    status: 400,
  });
  const { answer } = await asSales('POST', path, body);
  const { id, name } = answer as Opportunity;
  expect(answer).toMatchObject({ currency: 'CNY', name: '年度采购', stage: 'PROSPECTING' });
  // The check now names the opportunity that was made, and a second conversion is refused.
  expect(await check()).toMatchObject({ existing: { id, name } });
  expect(await asSales('POST', path, body)).toMatchObject({ status: 409 });
  expect((await as(colleague)('PUT', `${api}/opportunities/${id}`, body)).status).not.toBe(200);
});

it('a main contact can be chosen, and taken away again', async () => {
  const { asSales, gateway, own } = world;
  // Reassigned in the loop, because each save needs the `updatedAt` that the one before it
  // returned.
  let { opportunity } = await own('PROSPECTING');
  const path = `${api}/opportunities/${opportunity.id}`;
  const [contact] = gateway.part(contactBook).ofCustomer(opportunity.customerId);
  // First sets the contact and then null, which must clear it and not count as left out.
  for (const primaryContactId of [contact?.id, null]) {
    const change = {
      ...opportunity,
      expectedAmount: '1200.50',
      expectedUpdatedAt: opportunity.updatedAt,
      primaryContactId,
    };
    const { answer } = await asSales('PUT', path, change);
    expect(answer).toMatchObject({ primaryContactId });
    opportunity = answer as Opportunity;
  }
});

it('contacts are found by themselves and by the owner of their customer', async () => {
  const { read } = world;
  const page = `contact-records/page?ownerUserId=${sales.id}`;
  const { items, total } = await read<ContactRecordPage>(page);
  expect(total).toBeGreaterThan(10);
  // The id narrows the same query, so both filters have to hold together.
  const found = await read<ContactRecordPage>(`${page}&id=${items[0]?.contact.id}`);
  expect(found.total).toBe(1);
});
