/*
 * Drives the trade routes as several people and checks both what they answer and what the books
 * then hold. Each test works on a gateway of its own in `world`, so it may change stored records
 * or move the clock without disturbing the next. Requests go through `as(person)(method, path,
 * body)`; states that would take a longer road, such as an approval or a finished scan, are set
 * directly on the stored records. Changes to a record send the `updatedAt` last seen, so a test
 * has to pick up the current one after each change.
 */
import { beforeEach, describe, expect, it } from 'vitest';

import type { PaymentPlanSummary } from '../../../src/api/sales/payment-plans';
import type {
  BusinessRecord,
  BusinessRecordPage,
  TradeOptions,
} from '../../../src/api/sales/trade-records';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerTrade } from '.';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';
import { tradeBook } from './trade-book';

/**
 * All five users get the same pages, so where their answers differ it is due to tenant, role,
 * ownership or shares and not to a missing page.
 */
const pages = grant([
  '/sales/commercial',
  '/sales/customers',
  '/sales/follow-ups',
  '/sales/invoices',
  '/sales/visits',
]);
const sales = { ...staff.sales, pages };
const colleague = { ...staff.colleague, pages };
const administrator = { ...staff.tenantAdmin, pages };
const stranger = { ...staff.stranger, pages };
const api = '/crm-api/v1/business-records';

function open() {
  const users = [sales, colleague, { ...staff.manager, pages }, administrator, stranger];
  const { as, gateway } = openServices([registerTrade], users);
  // Hands back the answer alone, cast and unchecked: a refusal would show up as a body of the
  // wrong shape. Tests that care about the status call `as` themselves.
  const read = async <T>(path: string, user = sales) =>
    (await as(user)('GET', `${api}/${path}`)).answer as T;
  // `trade` gives out the stored records themselves, not copies. Tests rely on this both to change
  // a record and to see what a request did to it.
  return { as, gateway, read, trade: gateway.part(tradeBook) };
}

describe('trade records of the local gateway', () => {
  let world: ReturnType<typeof open>;
  beforeEach(() => {
    world = open();
  });

  // Writes a draft as the sales user and also returns the fields it sent, so that a test can send
  // them again with one change. It does not check the status itself, as one caller expects a
  // refusal.
  async function writeContract(number: string) {
    const { as, gateway, read } = world;
    const { customers } = await read<TradeOptions>('options');
    // An unknown customer gives undefined, which is not 0 either, and so counts as shared and is
    // passed over. A customer without shares is needed because a colleague must later not find the
    // contract.
    const shared = (id: string) => gateway.part(customerBook).customers.get(id)?.shares.size !== 0;
    const [product] = await read<BusinessRecord<'products'>[]>(
      'products/selections?onDate=2026-12-18&currency=cny',
    );
    // 2 × 1000.01 is 2000.02; less 5 percent that is 1900.019, rounded to 1900.02. The amounts in
    // the tests below are chosen around this total.
    const line = { discountRate: '5', productId: product?.id, quantity: '2', unitPrice: '1000.01' };
    // The currency goes out in lower case, and the contract is expected back with CNY.
    const fields = {
      currency: 'cny',
      customerId: customers.find(({ canCreate, id }) => canCreate && !shared(id))?.id,
      lines: [line],
      name: '年度供货合同',
      number,
      orderDate: '2026-12-18',
    };
    const { answer, status } = await as(sales)('POST', `${api}/contracts`, { fields });
    return { answer: answer as BusinessRecord<'contracts'>, fields, status };
  }

  it('samples hang together', async () => {
    const { gateway, read, trade } = world;
    const own = trade.of('contracts').filter(({ ownerUserId }) => ownerUserId === sales.id);
    const states = own.map(({ status }) => status);
    expect(states).toEqual(
      expect.arrayContaining(['APPROVED', 'DRAFT', 'PENDING_APPROVAL', 'REJECTED']),
    );
    // One request for each own contract; the order of the totals does not matter, as long as one
    // of them is 25.
    const paid = await Promise.all(
      own.map(({ id }) => read<BusinessRecordPage>(`payments/page?contractId=${id}`)),
    );
    expect(paid.map(({ total }) => total)).toContain(25);

    const customers = gateway.part(customerBook);
    // The first own contract in the order of the book has to be one whose customer still owes an
    // instalment, so reordering the samples can break this.
    const [first] = own;
    const customer = customers.inTenant(first?.fields.customerId, sales);
    expect(customers.blockersOf(customer)).toContain('OUTSTANDING_PAYMENT_PLAN');
    expect(trade.seenBy(stranger, 'contracts').every(({ tenantId }) => tenantId !== '1001')).toBe(
      true,
    );
  });

  it('an approved contract can be tied to its opportunity, once, and changes in nothing else', async () => {
    const { as, gateway, trade } = world;
    const opportunities = gateway.part(opportunityBook);
    // Three things must meet in one sample: it belongs to the sales user, is approved, and its
    // customer has an opportunity that is still open. The samples have to keep offering one.
    const contract = trade
      .of('contracts')
      .find(
        ({ fields, ownerUserId, status }) =>
          ownerUserId === sales.id &&
          status === 'APPROVED' &&
          opportunities.of(fields.customerId).some(isOpen),
      );
    if (!contract) throw new Error('No contract to tie');
    const [opportunity] = opportunities.of(contract.fields.customerId).filter(isOpen);
    // Seeded contracts are already tied to an opportunity, so the tie is undone on the stored
    // record first.
    contract.fields.opportunityId = null;
    // Has to be a deep copy, taken after the tie was undone: the request changes the stored
    // fields, and a plain reference would later be compared with itself.
    const before = structuredClone(contract.fields);
    // Sends a new name and empty lines along with the tie, to show that neither gets through.
    // `updatedAt` is read at each call, so a refusal is never due to an old version.
    const name = async (opportunityId?: string) => {
      const fields = { lines: [], name: '另一名称', opportunityId };
      const body = { expectedUpdatedAt: contract.updatedAt, fields };
      return (await as(sales)('PUT', `${api}/contracts/${contract.id}`, body)).status;
    };
    const others = [...opportunities.opportunities.values()];
    const other = others.find(({ customerId }) => customerId !== before.customerId);
    const ended = opportunities.of(before.customerId).find((known) => !isOpen(known));
    // Refused in turn: an opportunity of another customer, one that has ended, and none at all.
    expect([await name(other?.id), await name(ended?.id), await name()]).toEqual([400, 400, 400]);
    expect(await name(opportunity?.id)).toBe(200);
    expect(contract.fields).toEqual({ ...before, opportunityId: opportunity?.id });
    // The same request without an opportunity was a 400 before the tie and is a 403 after it: once
    // tied, the contract is closed to this change altogether.
    expect(await name()).toBe(403);
  });

  it('a contract is written once under its number, and only on the version that was seen', async () => {
    const { as, read, trade } = world;
    const { answer: contract, fields } = await writeContract('HT-TEST');
    expect(contract).toMatchObject({
      actions: expect.arrayContaining(['EDIT', 'SUBMIT', 'VOID']),
      amountText: '1900.02',
      data: { currency: 'CNY', status: 'DRAFT' },
    });
    // Same number, same tenant and same kind, so the refusal names the field `number` and does not
    // fail in general.
    expect(await writeContract('HT-TEST')).toMatchObject({
      answer: { fieldErrors: [{ field: 'number' }] },
      status: 400,
    });

    const path = `${api}/contracts/${contract.id}`;
    // Kept as it was at creation. The first PUT moves the stored version on, so the second, though
    // identical, comes too late and gets 409.
    const seen = contract.data.updatedAt;
    const renamed = { ...fields, name: '新的名称' };
    const put = (body: object) => as(sales)('PUT', path, { expectedUpdatedAt: seen, ...body });
    expect((await put({ fields: renamed })).status).toBe(200);
    expect((await put({ fields: renamed })).status).toBe(409);
    // To a colleague without a share the contract does not exist, hence 404 and not 403; the
    // administrator of the tenant may read it.
    expect((await as(colleague)('GET', path)).status).toBe(404);
    expect((await as(administrator)('GET', path)).status).toBe(200);
    // The number was written in capitals; the search has to find it in lower case too.
    const found = await read<BusinessRecordPage>('contracts/page?keyword=ht-test');
    expect(found.items).toMatchObject([{ data: { name: '新的名称' } }]);

    // `seen` is out of date after the rename, so the version for submitting is taken from the
    // search result.
    const submit = { expectedUpdatedAt: found.items[0]?.data.updatedAt, fields: {} };
    expect((await as(sales)('POST', `${path}/actions/SUBMIT`, submit)).status).toBe(200);
    const stored = trade.readable('contracts', contract.id, sales);
    expect(stored.status).toBe('PENDING_APPROVAL');
    // While the contract waits for approval, its owner can do nothing with it.
    expect(trade.recordOf(stored, sales).actions).toEqual([]);
  });

  it('plans and receipts keep within their contract, invoices wait for its scan', async () => {
    const { as, gateway, read, trade } = world;
    const { answer: contract } = await writeContract('HT-PLAN');
    const stored = trade.readable('contracts', contract.id, sales);
    // Approves without going through the route. This also puts the compliance status on
    // PENDING_SCAN, which holds back the invoice further down.
    trade.setStatus(stored, 'APPROVED');
    expect(stored.fields.complianceStatus).toBe('PENDING_SCAN');

    const plans = `${api}/contracts/${contract.id}/payment-plans`;
    const instalment = (plannedAmount: string) => ({
      dueDate: '2026-12-20',
      paymentMethod: '',
      plannedAmount,
      reminderDays: 7,
      remark: '',
    });
    const plan = (...amounts: string[]) =>
      as(sales)('POST', plans, {
        expectedUpdatedAt: stored.updatedAt,
        fields: { plans: amounts.map(instalment) },
      });
    // 1900.00 and 0.03 make 1900.03, one cent above the contract; 1000.00 and 900.02 make exactly
    // 1900.02 and pass. The limit itself is allowed.
    expect((await plan('1900.00', '0.03')).status).toBe(400);
    expect((await plan('1000.00', '900.02')).status).toBe(200);

    // Meant for the first instalment of 1000.00, whose id is read once the plans are stored;
    // before that there would be none to name.
    const payment = {
      amount: '1000',
      contractId: contract.id,
      number: 'HK-1',
      paymentDate: '2026-12-18',
      paymentMethod: '银行转账',
      paymentPlanId: (await read<PaymentPlanSummary>(`contracts/${contract.id}/payment-plans`))
        .plans[0]?.id,
    };
    const pay = (fields: object) =>
      as(sales)('POST', `${api}/payments`, { fields: { ...payment, ...fields } });
    // Again one cent more than the whole contract, this time as a receipt.
    expect((await pay({ amount: '1900.03' })).status).toBe(400);
    const { answer } = await pay({});
    const receipt = trade.readable('payments', (answer as BusinessRecord).id, sales);
    const summary = () => read<PaymentPlanSummary>(`contracts/${contract.id}/payment-plans`);
    // The receipt of 1000 exists but is not approved yet, so nothing counts as received.
    expect(await summary()).toMatchObject({ summary: { approvedReceivedAmount: '0.00' } });
    trade.setStatus(receipt, 'APPROVED');
    // Five days take the clock past the due date, 2026-12-20. The paid instalment stays PAID, the
    // open one turns OVERDUE with its 900.02.
    gateway.clock.advance(5 * 24 * 60 * 60 * 1000);
    expect(await summary()).toMatchObject({
      plans: [{ status: 'PAID' }, { outstandingAmount: '900.02', status: 'OVERDUE' }],
      summary: { approvedReceivedAmount: '1000.00', outstandingAmount: '900.02' },
    });
    // Paid for no instalment in particular, the rest settles what is still open.
    const rest = await pay({ amount: '900.02', number: 'HK-2', paymentPlanId: null });
    trade.setStatus(
      trade.readable('payments', (rest.answer as BusinessRecord).id, sales),
      'APPROVED',
    );
    // 1000.00 and 900.02 together cover the contract, so the second instalment is PAID although no
    // receipt names it.
    expect(await summary()).toMatchObject({
      plans: [{ status: 'PAID' }, { outstandingAmount: '0.00', status: 'PAID' }],
      summary: { outstandingAmount: '0.00' },
    });

    const profile = await as(sales)(
      'POST',
      `${api}/customers/${contract.data.customerId}/profiles`,
      { invoiceTitle: '王女士', titleType: 'INDIVIDUAL' },
    );
    const invoice = {
      amount: '10',
      applicationDate: '2026-12-18',
      contractId: contract.id,
      invoiceProfileId: (profile.answer as { id: string }).id,
      invoiceType: 'VAT_GENERAL',
      number: 'KP-1',
    };
    // The same application goes out twice: refused while the scan is pending, accepted once it is
    // verified. The number KP-1 is not used up by the refusal.
    const apply = () => as(sales)('POST', `${api}/invoices`, { fields: invoice });
    expect((await apply()).status).toBe(400);
    stored.fields.complianceStatus = 'VERIFIED_EFFECTIVE';
    const applied = await apply();
    expect(applied).toMatchObject({ answer: { data: { invoiceTitle: '王女士' } }, status: 200 });
    const draft = applied.answer as BusinessRecord;
    // A newer scan was refused since the draft was written.
    stored.fields.complianceStatus = 'NON_COMPLIANT_BLOCK';
    // Compliance is checked again on submitting, so having been written in time does not help a
    // draft.
    const submitted = await as(sales)('POST', `${api}/invoices/${draft.id}/actions/SUBMIT`, {
      expectedUpdatedAt: draft.data.updatedAt,
      fields: {},
    });
    expect(submitted).toMatchObject({
      answer: { fieldErrors: [{ field: 'contractId' }] },
      status: 400,
    });
    // Receipts and an invoice hang on the contract by now, so voiding is refused, and the action
    // is no longer offered either.
    const voiding = { expectedUpdatedAt: stored.updatedAt, fields: { reason: '重签' } };
    const refused = await as(sales)(
      'POST',
      `${api}/contracts/${contract.id}/actions/VOID`,
      voiding,
    );
    expect(refused.status).toBe(400);
    const offered = await read<BusinessRecord>(`contracts/${contract.id}`);
    expect(offered).toMatchObject({ actions: expect.not.arrayContaining(['VOID']), inUse: true });

    // Set in the book, past the refusal the route has just given. With the contract voided nothing
    // is owed any more, even though the receipts are gone as well.
    const paid = trade.of('payments').filter(({ fields }) => fields.contractId === contract.id);
    for (const ended of [...paid, stored]) trade.setStatus(ended, 'VOIDED');
    expect(await summary()).toMatchObject({
      plans: [{ status: 'VOIDED' }, { outstandingAmount: '0.00', status: 'VOIDED' }],
      summary: { outstandingAmount: '0.00', unplannedAmount: '0.00' },
    });
  });

  it('the number of an invoice is taken once, and free again when it was entered on the wrong application', async () => {
    const { as, trade } = world;
    // Two own invoices are needed, both approved and not yet issued, so the samples must hold at
    // least that many.
    const [wrong, right] = trade.of('invoices').filter(({ fields, ownerUserId, status }) => {
      return ownerUserId === sales.id && status === 'APPROVED' && fields.issueStatus !== 'ISSUED';
    });
    // Both actions get the same fields. `updatedAt` is read when the call is made, because issuing
    // the first invoice changes the version that voiding it must name.
    const act = (invoice: typeof wrong, action: string) =>
      as(sales)('POST', `${api}/invoices/${invoice?.id}/actions/${action}`, {
        expectedUpdatedAt: invoice?.updatedAt,
        fields: { invoiceNumber: '26312000009999', issuedDate: '2026-12-18', reason: '登记有误' },
      });
    expect((await act(wrong, 'ISSUE')).status).toBe(200);
    // The same number on a second invoice is refused until the first is voided; then the identical
    // request succeeds.
    expect((await act(right, 'ISSUE')).status).toBe(400);
    expect((await act(wrong, 'VOID')).status).toBe(200);
    expect((await act(right, 'ISSUE')).status).toBe(200);
  });

  it('a completed visit leaves a follow-up; its result stays with the owner if wanted so', async () => {
    const { as, gateway, trade } = world;
    const visit = trade
      .of('visits')
      .find(({ ownerUserId, status }) => ownerUserId === sales.id && status === 'PLANNED');
    if (!visit) throw new Error('No planned visit');
    // The share lets the colleague open the visit at all; what is tested is that its result stays
    // hidden even so.
    gateway.part(customerBook).customers.get(visit.fields.customerId)?.shares.set('2002', 'READ');
    const path = `${api}/visits/${visit.id}`;
    const done = await as(sales)('POST', `${path}/actions/COMPLETE`, {
      expectedUpdatedAt: visit.updatedAt,
      fields: {
        attachmentKeys: [],
        completedAt: gateway.clock.iso(),
        nextFollowUpAt: null,
        result: '设备运行正常',
        satisfaction: 'SATISFIED',
        visibility: 'OWNER_ONLY',
      },
    });
    expect(done.status).toBe(200);
    // The id is read from the stored visit after the request, which is what fills it in.
    const followUp = gateway
      .part(followUpBook)
      .records.get(visit.fields.completionFollowUpId ?? '');
    expect(followUp).toMatchObject({
      content: '设备运行正常',
      subjectId: visit.fields.customerId,
    });
    // The colleague gets no actions and a null result, with a flag telling it apart from a visit
    // that has no result.
    expect((await as(colleague)('GET', path)).answer).toMatchObject({
      actions: [],
      data: { result: null, resultHidden: true },
    });
    // The reason of the completing step is held back as well, or the history would be a way round
    // the hidden result. Newest entry first.
    expect((await as(colleague)('GET', `${path}/history`)).answer).toMatchObject([
      { reason: null, reasonHidden: true },
      { toStatus: 'PLANNED' },
    ]);
  });

  it('a new visit names a contact who is in use; who goes out of use later stays on it, with the name', async () => {
    const { as, gateway, read } = world;
    const { customers } = await read<TradeOptions>('options');
    const customerId = customers.find(({ canCreate }) => canCreate)?.id ?? '';
    const [contact] = gateway.part(contactBook).ofCustomer(customerId);
    if (!contact) throw new Error('No contact to visit');
    const fields = {
      ...{ contactId: contact.id, customerId, method: 'PHONE', number: 'HF-1' },
      ...{ plannedAt: '2026-12-20T02:30:00.000Z', purpose: '确认使用情况' },
    };
    // Called twice with the number HF-1; the refused first attempt must not take it.
    const create = () => as(sales)('POST', `${api}/visits`, { fields });
    contact.status = 'INACTIVE';
    expect(await create()).toMatchObject({
      answer: { fieldErrors: [{ field: 'contactId' }] },
      status: 400,
    });
    contact.status = 'ACTIVE';
    const visit = (await create()).answer as BusinessRecord<'visits'>;
    contact.status = 'INACTIVE';
    // Names the same contact, now inactive. That is accepted because the visit already had it,
    // while a new visit was refused for it above.
    const change = { expectedUpdatedAt: visit.data.updatedAt, fields };
    expect(await as(sales)('PUT', `${api}/visits/${visit.id}`, change)).toMatchObject({
      answer: { contactName: contact.displayName },
      status: 200,
    });
  });

  it.each(['invoices', 'payments', 'visits'] as const)(
    'after the customer was handed over, own %s tell the number of their contract, and no more of it',
    async (kind) => {
      const { gateway, read, trade } = world;
      const own = trade.of(kind).find(({ ownerUserId }) => ownerUserId === sales.id);
      const contract = trade.find('contracts', own?.fields.contractId);
      const customer = gateway.part(customerBook).customers.get(own?.fields.customerId ?? '');
      if (!contract || !customer || !own) throw new Error('No record with a contract');
      // Customer and contract go to the manager, while the invoice, payment or visit stays with
      // the sales user.
      customer.ownerUserId = contract.ownerUserId = staff.manager.id;
      expect(await read(`${kind}/${own.id}`)).toMatchObject({
        contractNumber: contract.fields.number,
      });
      // Just the number is passed on through the own record; opening the contract itself throws.
      expect(() => trade.readable('contracts', contract.id, sales)).toThrow();
    },
  );

  it('a refused invoice still tells the payment that was voided since', async () => {
    const { read, trade } = world;
    const [payment] = trade.of('payments').filter(({ ownerUserId }) => ownerUserId === sales.id);
    const invoice = trade.of('invoices').find(({ ownerUserId }) => ownerUserId === sales.id);
    if (!invoice || !payment) throw new Error('No invoice of a payment');
    // Put straight on the stored records, so the end state is there at once: a rejected invoice
    // pointing to a voided payment, whose number must still be shown.
    invoice.fields.paymentReceiptId = payment.id;
    invoice.status = 'REJECTED';
    payment.status = 'VOIDED';
    expect(await read(`invoices/${invoice.id}`)).toMatchObject({
      paymentNumber: payment.fields.number,
    });
  });
});
