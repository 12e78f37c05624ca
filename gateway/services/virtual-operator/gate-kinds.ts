/*
 * Builds a table that says, for six kinds of decision, which records of a tenant wait for it now
 * and what approving one does. The targets functions read the books afresh on every call and store
 * nothing, so a record leaves the list as soon as its status no longer fits. The approve functions
 * mostly send the same API requests as the record's page, in the name of the approver; a bank
 * remittance is booked straight into the trade book instead. Whether the approver is responsible
 * for the record is not checked here: forOthers only tells the caller to do so. An approve that
 * throws means the decision did not take effect.
 */
import type {
  OperatorDecision,
  OperatorGateType,
} from '../../../src/api/agent/operator-orchestration';
import type { LeadConversionResult } from '../../../src/api/sales/leads';
import type { ComplianceWorkbench } from '../../../src/api/sales/contract-compliance';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { formatMoney } from '../../../src/shared/money';
import { formatSalesDateTime } from '../../../src/shared/shanghai-time';
import { invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { campaignBook } from '../campaigns/campaign-book';
import { customerBook } from '../customers/customer-book';
import { contractScanBook } from '../documents/contract-scans';
import { leadBook } from '../leads/lead-book';
import type { StoredLead } from '../leads/lead-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import { paymentPlanBook } from '../trade/payment-plan-book';
import { hasSoundScan } from '../trade/stored-trade';
import type { StoredTrade } from '../trade/stored-trade';
import { tradeActions } from '../trade/trade-actions';
import { tradeBook } from '../trade/trade-book';

/** A record that a person has to decide about, told by what stands in the system */
export interface GateTarget {
  /**
   * Shown as the gate's text until a draft is written for it. Together with title and rationale it
   * makes up the version of the facts, so a change in one of the three makes a decision on the
   * older text out of date.
   */
  draft: string;
  /**
   * Kept by the operator's desk to find the record again, and appended to page to link to it.
   */
  id: string;
  /** Hears of the decision */
  ownerUserId: null | string;
  rationale: string;
  /**
   * Also goes into the ledger and the notification, so it has to make sense without the rationale
   * beside it.
   */
  title: string;
}

export interface GateKind {
  /**
   * Rejects when a rule refuses the decision, and the caller then opens the gate again. The
   * resolved value is not used, so a refusal has to be thrown rather than returned.
   */
  approve: (targetId: string, decision: OperatorDecision, user: GatewayUser) => Promise<unknown>;
  /** Whoever is responsible for the record leaves the decision to somebody else. */
  forOthers?: boolean;
  /** The address of a record, up to its id */
  page: string;
  /** The records of a tenant that wait for such a decision now */
  targets: (tenantId: string) => GateTarget[];
}

const api = '/crm-api/v1';

/** What the operator stops at. Approving does what the record's own page would do, with its rules. */
export function gateKinds(gateway: Gateway): Readonly<Record<OperatorGateType, GateKind>> {
  // The order of the keys in the table returned below matters a little: the operator goes through
  // the kinds in that order when it looks for new gates.
  const trade = gateway.part(tradeBook);
  const { customers, ofTenant: customersOf } = gateway.part(customerBook);
  // A customer that is not found gives an empty name, so a missing customer does not stop the
  // whole list from being built.
  const nameOf = (customerId: string) => customers.get(customerId)?.name ?? '';
  // A function and not a constant, because the gateway may run past midnight; the day is the one
  // in Shanghai.
  const today = () => shanghaiToday(gateway.clock.now());

  /** What the check of the scan has found */
  function findingsOf(contract: StoredTrade<'contracts'>): string {
    // Takes the first check the scan book returns. Without one both lists below are empty and the
    // draft is an empty string.
    const [check] = gateway.part(contractScanBook).checksOf(contract);
    // Whatever is not PASS counts as a flaw, including a status added later.
    const flaws = (check?.ruleResults ?? []).filter(({ status }) => status !== 'PASS');
    // One finding a line, the rule messages first and then the differing clauses: one failed rule
    // and a change in clause 3 give two lines, the second beginning with 第 3 条定稿.
    return [
      ...flaws.map(({ message }) => message),
      ...(check?.clauseDiffs ?? []).map(
        ({ actualText, clauseIndex, expectedText }) =>
          `第 ${clauseIndex} 条定稿：${expectedText}；扫描件：${actualText}`,
      ),
    ].join('\n');
  }

  /** What the contract of a payment says about it */
  function groundsOf({ fields }: StoredTrade<'payments'>): string {
    const contract = trade.find('contracts', fields.contractId);
    const { instalmentOf, of } = gateway.part(paymentPlanBook);
    // The plan is looked up among those of the payment's own contract; a payment without a
    // matching plan gets a line that says so instead of an open amount.
    const plan = of(fields.contractId).find(({ id }) => id === fields.paymentPlanId);
    // A contract that cannot be found counts as not verified.
    const scan = contract && hasSoundScan(contract) ? '已核验' : '未核验通过';
    return [
      `合同 ${contract?.fields.number}：盖章扫描件${scan}`,
      plan
        ? `回款计划第 ${plan.sequenceNumber} 期，未收 ${formatMoney(instalmentOf(plan).outstandingAmount, fields.currency)}`
        : '没有对应的回款计划',
      '付款方与到账金额请以银行回单为准。',
    ].join('\n');
  }

  return {
    APPROVE_CONTRACT_SCAN: {
      // Reads the latest check first and then reviews it, because the review is addressed by the
      // id of the check and a gate knows only the contract.
      async approve(id, { decisionNote }, user) {
        const ask = gateway.actFor(user);
        const path = `${api}/contracts/${id}/compliance-checks`;
        const { latestCheck } = await ask<ComplianceWorkbench>('GET', path);
        // The fixed sentence marks where the review came from; a missing note adds nothing, rather
        // than the word undefined.
        const comment = `已在虚拟运营专员门禁中人工复核通过。${decisionNote ?? ''}`;
        return ask('POST', `${path}/${latestCheck?.id}/review`, { approved: true, comment });
      },
      forOthers: true,
      page: '/sales/commercial?tab=contracts&entityId=',
      // The record's tenantId is renamed to owner because it would otherwise hide the parameter
      // and the comparison would hold for every tenant. The other lists do the same.
      targets: (tenantId) =>
        trade
          .of('contracts')
          .filter(
            ({ fields, status, tenantId: owner }) =>
              owner === tenantId &&
              status === 'APPROVED' &&
              fields.complianceStatus === 'MANUAL_REVIEW_REQUIRED',
          )
          .map((contract) => {
            const { amountText, fields, id, ownerUserId } = contract;
            return {
              draft: findingsOf(contract),
              id,
              ownerUserId,
              rationale: `${nameOf(fields.customerId)}，合同金额 ${formatMoney(amountText, fields.currency)}，盖章扫描件需人工复核。`,
              title: `复核合同盖章扫描件：${fields.number}`,
            };
          }),
    },
    CONFIRM_BANK_REMITTANCE: {
      // Works on the book itself, so the order is its only protection: every check that can throw
      // comes before the first change to the remark and the status.
      async approve(id, { bankSerialNo }, user) {
        const payment = trade.find('payments', id);
        const serial = bankSerialNo?.trim();
        // Trimming comes first, so a number made of spaces is refused like a missing one.
        if (!serial) throw invalid({ bankSerialNo: '请填写银行对公到账流水号。' });
        // The gate was found through targets in the same turn, so the payment is there; this
        // mainly narrows the type for the lines below.
        if (!payment) return;
        // The number has no field of its own but is kept as a line of the remark. The duplicate
        // check compares this exact text, so changing the wording would hide numbers entered
        // before.
        const line = `银行对公到账流水号：${serial}`;
        // An empty remark has to give no lines: splitting an empty string gives one empty line,
        // and the joined remark would then start with a blank one.
        const linesOf = ({ fields }: typeof payment) =>
          fields.remark ? fields.remark.split('\n') : [];
        // Compares whole lines, so 1234 is not mistaken for part of 12345. Voided payments do not
        // count, which frees the number of a payment that was booked by mistake, and another
        // tenant may have the same number.
        const taken = trade
          .of('payments')
          .find(
            (other) =>
              other.tenantId === payment.tenantId &&
              other.status !== 'VOIDED' &&
              linesOf(other).includes(line),
          );
        if (taken) {
          throw invalid({
            bankSerialNo: `该流水号已登记在另一笔回款（${taken.fields.number}）上。`,
          });
        }
        // Never more than its contract still waits for
        gateway.part(tradeActions)(payment, 'SUBMIT', {}, user);
        // Comes after SUBMIT, so a refused payment keeps its old remark and the number stays free
        // for another try. Earlier remarks are kept and the new line goes last.
        payment.fields.remark = [...linesOf(payment), line].join('\n');
        // Goes on to APPROVED without a second approval, as the decision at the gate is that
        // approval. With DRAFT gone the payment also leaves the list below.
        trade.setStatus(payment, 'APPROVED', '对公到账核销');
      },
      forOthers: true,
      page: '/sales/commercial?tab=payments&entityId=',
      targets: (tenantId) =>
        trade
          .of('payments')
          .filter(({ status, tenantId: owner }) => owner === tenantId && status === 'DRAFT')
          .map((payment) => {
            const { amountText, fields, id, ownerUserId } = payment;
            return {
              draft: groundsOf(payment),
              id,
              ownerUserId,
              rationale: `${nameOf(fields.customerId)}，回款 ${formatMoney(amountText, fields.currency)}，待核实银行到账。`,
              title: `核销对公到账：${fields.number}`,
            };
          }),
    },
    CONVERT_QUALIFIED_LEAD_BUNDLE: {
      // Two steps: the lead's own route makes the customer, then the opportunity is added for it.
      // If the conversion is refused, the second step is not reached.
      async approve(id, _decision, user) {
        const stored = gateway.part(leadBook).records.get(id);
        if (!stored) return;
        const { customer } = await gateway.actFor(user)<LeadConversionResult>(
          'POST',
          `${api}/leads/${id}/workflow-action`,
          {
            action: 'CONVERT',
            contactDisplayName: stored.control.contactName,
            customerName: customerNameOf(stored),
            expectedUpdatedAt: stored.lead.updatedAt,
          },
        );
        // The opportunity belongs to whoever owns the new customer; the approver takes it only if
        // that owner is not among the users.
        const owner =
          gateway.users.find(({ id: member }) => member === customer.ownerUserId) ?? user;
        // Amount and closing date are placeholders, zero and 60 days from today, which the draft
        // text asks to have filled in afterwards.
        gateway.part(opportunityBook).create(owner, customer.id, {
          currency: 'CNY',
          expectedAmount: '0.00',
          expectedCloseDate: addDays(today(), 60),
          name: `${customer.name}新需求`,
          primaryContactId: null,
        });
      },
      page: '/sales/leads?entityId=',
      /** Whether one goes to a customer that is there already is asked on the lead's own page. */
      targets(tenantId) {
        // Compares exact names, so a lead is left out as soon as a customer of the tenant bears
        // the name it would get.
        const taken = new Set(customersOf(tenantId).map(({ name }) => name));
        return gateway
          .part(leadBook)
          .ofTenant(tenantId)
          .filter(
            ({ control, lead }) =>
              lead.status === 'QUALIFIED' && control.enabled && !control.deleted,
          )
          .filter((stored) => !taken.has(customerNameOf(stored)))
          .map((stored) => ({
            draft: `批准后新建客户“${customerNameOf(stored)}”和一个商机；商机的金额与预计成交日期请随后补充。`,
            id: stored.lead.id,
            ownerUserId: stored.lead.ownerUserId,
            rationale: stored.control.intention || '线索已确认有效，尚未转为客户。',
            title: `线索转客户与商机：${stored.lead.name}`,
          }));
      },
    },
    ISSUE_INVOICE: {
      // The number is passed on as it came; the route refuses a missing one and the gate then
      // stays open.
      async approve(id, { invoiceNo }, user) {
        const invoice = trade.find('invoices', id);
        return gateway.actFor(user)(
          'POST',
          `${api}/business-records/invoices/${id}/actions/ISSUE`,
          {
            expectedUpdatedAt: invoice?.updatedAt,
            fields: { invoiceNumber: invoiceNo, issuedDate: today() },
          },
        );
      },
      page: '/sales/invoices?entityId=',
      // Two states have to fit: status says that the application was approved, issueStatus that no
      // invoice has been issued for it yet.
      targets: (tenantId) =>
        trade
          .of('invoices')
          .filter(
            ({ fields, status, tenantId: owner }) =>
              owner === tenantId && status === 'APPROVED' && fields.issueStatus === 'NOT_ISSUED',
          )
          .map(({ amountText, fields, id, ownerUserId }) => ({
            draft: `开票抬头：${fields.invoiceTitle}；金额 ${formatMoney(amountText, fields.currency)}。`,
            id,
            ownerUserId,
            rationale: `${fields.invoiceTitle}的开票申请已通过审批，等待税控系统开具。`,
            title: `核发增值税发票：${fields.number}`,
          })),
    },
    PUBLISH_CAMPAIGN_DRAFT: {
      async approve(id, { decisionNote }, user) {
        const updatedAt = gateway.part(campaignBook).records.get(id)?.campaign.updatedAt;
        // The default reason stands in for a missing note only; an empty string is sent as it is.
        return gateway.actFor(user)('POST', `${api}/marketing-records/${id}/actions`, {
          action: 'ACTIVATE',
          expectedUpdatedAt: updatedAt,
          reason: decisionNote ?? '推广草稿已人工核对',
        });
      },
      page: '/sales/marketing?entityId=',
      // Takes in any draft of the tenant, whoever wrote it, not just the one the operator drafts
      // itself.
      targets: (tenantId) =>
        gateway
          .part(campaignBook)
          .ofTenant(tenantId)
          .filter(({ campaign }) => campaign.status === 'DRAFT')
          .map(({ campaign: { id, name, ownerUserId, summary } }) => ({
            draft: summary,
            id,
            ownerUserId,
            rationale: '活动内容已草拟，发布后对外可见。',
            title: `发布推广活动：${name}`,
          })),
    },
    RESOLVE_SERVICE_TICKET: {
      // What came of the visit and how satisfied the customer was come from the decision; the time
      // of completion is the moment of approval.
      async approve(id, { resolutionSummary, satisfaction }, user) {
        const visit = trade.find('visits', id);
        return gateway.actFor(user)(
          'POST',
          `${api}/business-records/visits/${id}/actions/COMPLETE`,
          {
            expectedUpdatedAt: visit?.updatedAt,
            fields: {
              completedAt: gateway.clock.iso(),
              result: resolutionSummary,
              satisfaction,
              visibility: 'TEAM',
            },
          },
        );
      },
      page: '/sales/visits?entityId=',
      // This list grows by the clock alone: a planned visit appears once its time has passed,
      // without a change to the record. One due at this very moment is not late yet.
      targets: (tenantId) =>
        trade
          .plannedVisits()
          .filter(
            ({ fields, tenantId: owner }) =>
              owner === tenantId && Date.parse(fields.plannedAt) < gateway.clock.now(),
          )
          .map(({ fields, id, ownerUserId }) => ({
            // Only what is known: what came of it is for whoever has talked to the customer.
            draft: `回访目的：${fields.purpose}；约定时间：${formatSalesDateTime(fields.plannedAt)}。`,
            id,
            ownerUserId,
            rationale: `${nameOf(fields.customerId)}的回访已超过约定时间：${fields.purpose}。`,
            title: `办结售后工单：${fields.number}`,
          })),
    },
  };
}

/**
 * An empty company name falls back to the lead's name as well. The duplicate check, the draft and
 * the conversion all have to use this one function, or a lead could be offered under one name and
 * converted under another.
 */
const customerNameOf = ({ control, lead }: StoredLead): string => control.companyName || lead.name;
