/*
 * Drives the operator through its routes as an administrator and then looks into the books to see
 * what became of the records. Each test opens its own gateway, so desks and records do not carry
 * over. A gate is fetched before it is decided, because the decision has to send the version of
 * the facts then on show. The tests change records directly in the books where they need a state
 * that the seeded data lacks.
 */
import { expect, it } from 'vitest';

import type {
  OperatorDecision,
  OperatorGateApproval,
  OperatorGateType,
  OperatorOrchestrationWorkspace,
} from '../../../src/api/agent/operator-orchestration';
import { grant } from '../../core/pages';
import { people, staff } from '../../core/people';
import { openServices } from '../../testing';
import { services } from '..';
import { campaignBook } from '../campaigns/campaign-book';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import { tradeBook } from '../trade/trade-book';

const root = '/crm-agent/v1/assistant/commander/operator-orchestration';

/**
 * The first workspace call makes the desk and its first gates; a test needs a run only for the
 * campaign or for a further gate of a kind.
 */
function open() {
  const { as, gateway } = openServices(services);
  const call = as(staff.tenantAdmin);
  const workspace = async () =>
    (await call('GET', `${root}/workspace`)).answer as OperatorOrchestrationWorkspace;
  // Reads the workspace anew, so the gate has the current version and obstacle.
  const gateOf = async (type: OperatorGateType) =>
    (await workspace()).pendingApprovals.find(({ actionType }) => actionType === type);
  // The given decision is spread last and so can replace the approval, the version or the request
  // id. By default each call has a new request id and counts as a new request.
  const decide = (gate: OperatorGateApproval | undefined, decision: Partial<OperatorDecision>) =>
    call('POST', `${root}/approvals/${gate?.id}/decide`, {
      approved: true,
      factVersion: gate?.factVersion,
      requestId: crypto.randomUUID(),
      ...decision,
    });
  return { call, decide, gateOf, gateway, workspace };
}

it.each<[OperatorGateType, Partial<OperatorDecision>]>([
  ['APPROVE_CONTRACT_SCAN', {}],
  ['CONFIRM_BANK_REMITTANCE', { bankSerialNo: '202612188813' }],
  ['CONVERT_QUALIFIED_LEAD_BUNDLE', {}],
  ['ISSUE_INVOICE', { invoiceNo: '26312000009999' }],
  ['PUBLISH_CAMPAIGN_DRAFT', {}],
  [
    'RESOLVE_SERVICE_TICKET',
    { resolutionSummary: '已更换传感器，客户确认恢复。', satisfaction: 'SATISFIED' },
  ],
])('carries out what %s approves on the record itself, once', async (type, decision) => {
  const { call, decide, gateOf, gateway } = open();
  // Needed for the campaign, which is drafted by a sweep and not by the first look.
  await call('POST', `${root}/runs`, { requestId: crypto.randomUUID() });
  const gate = await gateOf(type);
  const trade = gateway.part(tradeBook);
  // Builds the states of all six kinds and picks one by type. The id belongs to one kind of
  // record, so the other lookups come out undefined.
  const stateOf = () => {
    const id = gate?.targetId ?? '';
    return {
      APPROVE_CONTRACT_SCAN: trade.find('contracts', id)?.fields.complianceStatus,
      CONFIRM_BANK_REMITTANCE: trade.find('payments', id)?.status,
      CONVERT_QUALIFIED_LEAD_BUNDLE: gateway.part(leadBook).records.get(id)?.lead.status,
      ISSUE_INVOICE: trade.find('invoices', id)?.fields.issuedInvoiceNumber,
      PUBLISH_CAMPAIGN_DRAFT: gateway.part(campaignBook).records.get(id)?.campaign.status,
      RESOLVE_SERVICE_TICKET: trade.find('visits', id)?.status,
    }[type];
  };
  // Fixes the request id so that the very same request can be sent again below.
  const request = { ...decision, requestId: crypto.randomUUID() };
  expect(await decide(gate, request)).toMatchObject({ answer: { title: gate?.title } });
  expect(stateOf()).toBe(
    {
      APPROVE_CONTRACT_SCAN: 'VERIFIED_EFFECTIVE',
      CONFIRM_BANK_REMITTANCE: 'APPROVED',
      CONVERT_QUALIFIED_LEAD_BUNDLE: 'CONVERTED',
      ISSUE_INVOICE: '26312000009999',
      PUBLISH_CAMPAIGN_DRAFT: 'ACTIVE',
      RESOLVE_SERVICE_TICKET: 'COMPLETED',
    }[type],
  );
  // The same request id is answered as before instead of meeting the decided gate; a new id for
  // the same gate then gets the conflict.
  expect((await decide(gate, request)).status).toBe(200);
  expect((await decide(gate, decision)).status).toBe(409);
  // Compares ids rather than expecting no gate, as the run may have brought up a second record of
  // this kind.
  expect((await gateOf(type))?.id).not.toBe(gate?.id);
});

it('turns a lead into a customer with its contact, unless there is one of that name', async () => {
  const { decide, gateOf, gateway } = open();
  const gate = await gateOf('CONVERT_QUALIFIED_LEAD_BUNDLE');
  const { control, lead } = gateway.part(leadBook).records.get(gate?.targetId ?? '') ?? {};
  const [other] = gateway.part(customerBook).ofTenant(staff.tenantAdmin.tenantId);
  const name = other?.name;
  // Gives an existing customer the company name of the lead. The lead then no longer counts as
  // waiting, and deciding about its gate ends in 409.
  Object.assign(other ?? {}, { name: control?.companyName });
  expect((await decide(gate, {})).status).toBe(409);
  // With the old name back the same gate is pending again, its facts and version unchanged, so the
  // decision made from the first reading goes through.
  Object.assign(other ?? {}, { name });
  expect((await decide(gate, {})).status).toBe(200);
  expect(gateway.part(contactBook).ofCustomer(lead?.convertedCustomerId ?? '')).toMatchObject([
    { displayName: control?.contactName },
  ]);
});

it('keeps a gate whose approval was refused, and leaves the record alone when it is rejected', async () => {
  const { decide, gateOf, gateway } = open();
  const gate = await gateOf('ISSUE_INVOICE');
  // No invoice number is given. The message comes from the invoice's own route as a field error
  // and arrives here as the one general message.
  expect(await decide(gate, {})).toMatchObject({
    answer: { message: '请填写实际票号，最多100字。' },
    status: 400,
  });
  // The refused approval has opened the gate again under the same id.
  expect((await gateOf('ISSUE_INVOICE'))?.id).toBe(gate?.id);
  await decide(gate, { approved: false });
  // No run has followed, so no other invoice can have taken the place of the rejected one.
  expect(await gateOf('ISSUE_INVOICE')).toBeUndefined();
  const invoice = gateway.part(tradeBook).find('invoices', gate?.targetId);
  expect(invoice?.fields.issueStatus).toBe('NOT_ISSUED');

  // Who has the page without being an administrator is shown nothing.
  const reader = { ...staff.manager, pages: grant(['/agent/operator-orchestration']) };
  // The manager is replaced in the list of people, and a second gateway is opened with that list
  // so that the granted page takes effect.
  const users = people.map((one) => (one.id === reader.id ? reader : one));
  const { answer } = await openServices(services, users).as(reader)('GET', `${root}/workspace`);
  expect(answer).toMatchObject({ operatorAuthorized: false, pendingApprovals: [] });
});

it('adds the bank’s number to the payment’s own remark, and takes each number once', async () => {
  const { call, decide, gateOf, gateway } = open();
  const first = await gateOf('CONFIRM_BANK_REMITTANCE');
  const trade = gateway.part(tradeBook);
  const paymentOf = (id = '') => trade.find('payments', id);
  // A remark that is there already shows that the number is added as a line and replaces nothing.
  Object.assign(paymentOf(first?.targetId)?.fields ?? {}, { remark: '尾款，含质保金' });
  const bankSerialNo = '202612188813';
  expect((await decide(first, { bankSerialNo })).status).toBe(200);
  expect(paymentOf(first?.targetId)?.fields.remark).toBe(
    '尾款，含质保金\n银行对公到账流水号：202612188813',
  );

  // One look brings up one payment, so a second gate needs another run.
  await call('POST', `${root}/runs`, { requestId: crypto.randomUUID() });
  const next = await gateOf('CONFIRM_BANK_REMITTANCE');
  expect(next?.id).not.toBe(first?.id);
  // The number stands on the first payment, which is approved, so it is refused before this one is
  // touched.
  expect(await decide(next, { bankSerialNo })).toMatchObject({
    answer: { message: expect.stringMatching(/^该流水号已登记在另一笔回款/) as string },
    status: 400,
  });
  const payment = paymentOf(next?.targetId);
  expect(payment?.status).toBe('DRAFT');
  // Changed to more than its contract still waits for
  const total = trade.find('contracts', payment?.fields.contractId)?.amountText ?? null;
  if (payment) payment.amountText = total;
  const decision = { bankSerialNo: '202612188814' };
  // The amount is part of the rationale, so the gate read earlier has an outdated version and gets
  // a conflict.
  expect((await decide(next, decision)).status).toBe(409);
  const changed = await gateOf('CONFIRM_BANK_REMITTANCE');
  expect(changed?.targetId).toBe(payment?.id);
  // Read again, the version fits. Now the payment's own submission refuses the amount, and the
  // payment stays in draft.
  expect((await decide(changed, decision)).status).toBe(400);
  expect(payment?.status).toBe('DRAFT');

  // Whoever still looks at the gate does not undo what was decided on the payment itself.
  if (payment) trade.setStatus(payment, 'VOIDED', '客户改为整笔支付');
  // The voided payment is no longer a draft and so has no pending gate, whatever version is sent.
  expect((await decide(changed, decision)).status).toBe(409);
  expect(payment?.status).toBe('VOIDED');

  // The money was entered on the wrong payment.
  const wrong = paymentOf(first?.targetId);
  // Voiding the first payment frees its number; the run then brings up a third one, which may take
  // it.
  if (wrong) trade.setStatus(wrong, 'VOIDED', '登记错了合同');
  await call('POST', `${root}/runs`, { requestId: crypto.randomUUID() });
  const right = await gateOf('CONFIRM_BANK_REMITTANCE');
  expect((await decide(right, { bankSerialNo })).status).toBe(200);
});

it('tells what the records say, and leaves one’s own payments to colleagues', async () => {
  const { call, decide, gateOf, gateway, workspace } = open();
  const trade = gateway.part(tradeBook);
  const scan = await gateOf('APPROVE_CONTRACT_SCAN');
  // The wording of the changed clause comes from the scan's check, so the approver sees the
  // difference without opening the contract.
  expect(scan?.aiDraftText).toContain('扫描件：验收期限改为“15 个工作日”');

  const gate = await gateOf('CONFIRM_BANK_REMITTANCE');
  const payment = trade.find('payments', gate?.targetId);
  const contract = trade.find('contracts', payment?.fields.contractId);
  expect(gate?.aiDraftText).toContain(`合同 ${contract?.fields.number}：盖章扫描件未核验通过`);
  const decision = { bankSerialNo: '202612188813', decisionNote: '已核对回单' };
  expect((await decide(gate, decision)).status).toBe(200);
  // The newest entry comes first, and the decision is noted after a visit that may have been
  // planned along with it.
  expect((await workspace()).actionLedger[0]?.summaryText).toMatch(/；备注：已核对回单$/);
  // The owner of the payment is told, with a link that contains the id of the record.
  const [news] = gateway.part(notificationBook).of(payment?.ownerUserId ?? '');
  expect(news?.targetPath).toContain(gate?.targetId);
  expect(news?.title).toMatch(/已批准并执行：核销对公到账：.+；备注：已核对回单$/);

  await call('POST', `${root}/runs`, { requestId: crypto.randomUUID() });
  const own = await gateOf('CONFIRM_BANK_REMITTANCE');
  // Makes the administrator the owner after the gate was read. The owner is not part of the
  // version, so the decision fails with 403 for the obstacle and not with 409.
  Object.assign(trade.find('payments', own?.targetId) ?? {}, { ownerUserId: staff.tenantAdmin.id });
  expect((await gateOf('CONFIRM_BANK_REMITTANCE'))?.obstacle).toMatch(/由您负责/);
  expect((await decide(own, { bankSerialNo: '202612188814' })).status).toBe(403);
});
