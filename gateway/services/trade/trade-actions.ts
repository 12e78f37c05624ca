/*
 * Applies one requested action to a stored record in place: the returned function first runs
 * `act`, which checks the input and changes the record, and then sends news for the actions listed
 * in `told`. Refusals are thrown errors raised ahead of the writes, so a refused action leaves the
 * record as it was and sends no news. Status changes go through `tradeBook`, which also keeps the
 * history. Completing a visit additionally files a follow-up, and submitting repeats the contract
 * checks of `tradeFields`, because the contract may have changed since the draft was saved.
 */
import type { BusinessRecordAction } from '../../../src/api/sales/trade-records';
import type { ActivityType } from '../../../src/api/sales/follow-up-operations';
import {
  TRADE_IN_USE_TEXTS,
  TRADE_KIND_LABELS,
  VISIT_SATISFACTION_LABELS,
  toFieldText,
} from '../../../src/api/sales/trade-rules';
import { isDateText } from '../../../src/shared/date-range';
import { findFollowUpFault } from '../../../src/shared/follow-up-rules';
import { CLOCK_SLACK } from '../../core/clock';
import { GatewayError, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { contractDocumentBook } from '../documents/contract-documents';
import { followUpBook } from '../follow-ups';
import { tellOfChange } from '../owner-news';
import { numberOf, tradeKinds } from './stored-trade';
import type { AnyTrade, StoredTrade } from './stored-trade';
import { tradeBook } from './trade-book';
import { tradeFields } from './trade-fields';

type Fields = Record<string, unknown>;

/**
 * Turns the method of a visit into the type of the follow-up filed for it; a method without an
 * entry here becomes `MESSAGE` in `complete`.
 */
const activities: Readonly<Record<string, ActivityType>> = {
  EMAIL: 'EMAIL',
  IN_PERSON: 'MEETING',
  PHONE: 'CALL',
};

/** What owners hear of when somebody else does it */
const told: Partial<Record<BusinessRecordAction, string>> = {
  CANCEL: '取消',
  COMPLETE: '完成',
  ISSUE: '登记票号',
  VOID: '作废',
};

/** Carries out what a user may do with a record; whether that is so was looked at before. */
export function tradeActions(gateway: Gateway) {
  const trade = gateway.part(tradeBook);

  return (
    record: AnyTrade,
    action: BusinessRecordAction,
    fields: Fields,
    user: GatewayUser,
  ): void => {
    // Has to run first: when it throws, nobody is told of something that didn't happen.
    act(record, action, fields, user);
    const { id, kind, ownerUserId } = record;
    const done = told[action];
    // What somebody brought in is theirs, though whoever has its contract by now may end it.
    if (!done) return;
    // The path opens the record on the page of its kind: an invoice with the id `abc` gives
    // `/sales/invoices?tab=invoices&entityId=abc`.
    tellOfChange(gateway, user, {
      done,
      name: numberOf(record),
      noun: TRADE_KIND_LABELS[kind],
      ownerUserId,
      targetPath: `${tradeKinds[kind].page}?tab=${kind}&entityId=${id}`,
    });
  };

  // `EDIT` and `PLAN` have no case here and end in the refusal of the default branch.
  function act(
    record: AnyTrade,
    action: BusinessRecordAction,
    fields: Fields,
    user: GatewayUser,
  ): void {
    switch (action) {
      case 'CANCEL':
      case 'VOID': {
        const reason = textOf(fields, 'reason', 1000, '请填写原因，最多1000字。');
        // Only contracts and payments can be in use. Drafts that rest on them count as well;
        // voided and rejected records don't.
        if (action === 'VOID' && trade.isInUse(record)) {
          const message = TRADE_IN_USE_TEXTS[record.kind] ?? '';
          throw new GatewayError(400, { code: 'RECORD_IN_USE', message });
        }
        // Visits keep the reason among their fields too; for the other kinds it stands only in the
        // history.
        if (record.kind === 'visits') record.fields.cancelReason = reason;
        return trade.setStatus(record, action === 'VOID' ? 'VOIDED' : 'CANCELLED', reason);
      }
      case 'COMPLETE': {
        return record.kind === 'visits' ? complete(record, fields, user) : undefined;
      }
      case 'DEACTIVATE': {
        return trade.setStatus(record, 'INACTIVE');
      }
      case 'ISSUE': {
        return record.kind === 'invoices' ? issue(record, fields) : undefined;
      }
      case 'SUBMIT': {
        // Must come before the status changes, so that a draft that fails stays a draft and can be
        // corrected.
        expectStillSound(record);
        return trade.setStatus(record, 'PENDING_APPROVAL');
      }
      default: {
        throw invalid({ action: '该操作不能这样提交。' });
      }
    }
  }

  // Files what the visit brought as a follow-up of the customer, then copies it into the visit and
  // closes it. All input is checked before the first of these writes, so a fault leaves neither a
  // stray follow-up nor a half-completed visit.
  function complete(visit: StoredTrade<'visits'>, fields: Fields, user: GatewayUser) {
    const result = toFieldText(fields.result).trim();
    const completedAt = toFieldText(fields.completedAt);
    const nextFollowUpAt = toFieldText(fields.nextFollowUpAt) || null;
    /** None when nobody asked the customer */
    const satisfaction = toFieldText(fields.satisfaction) || null;
    const entry = { content: result, nextContactAt: nextFollowUpAt, occurredAt: completedAt };
    const fault = findFollowUpFault(entry, gateway.clock.now() + CLOCK_SLACK);
    // The follow-up rules name their own fields, so a fault is led back to the field of the visit
    // form: one on `occurredAt` is reported under `completedAt`.
    const names = { content: 'result', nextContactAt: 'nextFollowUpAt', occurredAt: 'completedAt' };
    if (fault) throw invalid({ [names[fault.field]]: fault.message });
    // `Object.hasOwn` keeps inherited names such as `toString` from passing as a level of
    // satisfaction.
    if (satisfaction && !Object.hasOwn(VISIT_SATISFACTION_LABELS, satisfaction)) {
      throw invalid({ satisfaction: '请选择满意度。' });
    }
    // Anything but an explicit `TEAM` keeps the result to the owner, so a missing or misspelt
    // value never shows it to more people.
    const visibility = fields.visibility === 'TEAM' ? 'TEAM' : 'OWNER_ONLY';
    const id = crypto.randomUUID();
    // The follow-up belongs to whoever completes the visit, which may be an administrator and not
    // the visit's owner.
    gateway.part(followUpBook).records.set(id, {
      ...entry,
      activityType: activities[visit.fields.method] ?? 'MESSAGE',
      attachmentKeys: [],
      createdAt: gateway.clock.iso(),
      deletedAt: null,
      deletedByUserId: null,
      id,
      lifecycleRevision: 1,
      ownerUserId: user.id,
      subjectId: visit.fields.customerId,
      subjectType: 'CUSTOMER',
      visibility,
    });
    Object.assign(visit.fields, {
      completedAt,
      completionFollowUpId: id,
      nextFollowUpAt,
      result,
      satisfaction,
      visibility,
    });
    // The result is also the reason in the history, which is why `historyOf` has to hide that
    // entry when the visit is `OWNER_ONLY`.
    trade.setStatus(visit, 'COMPLETED', result);
  }

  function issue(invoice: StoredTrade<'invoices'>, fields: Fields) {
    const number = textOf(fields, 'invoiceNumber', 100, '请填写实际票号，最多100字。');
    const { issuedDate } = fields;
    if (!isDateText(issuedDate)) throw invalid({ issuedDate: '请填写开票日期。' });
    // A number is unique among the tenant's invoices that aren't voided, so voiding one frees its
    // number. Applications not yet issued hold null here and never match.
    const taken = trade
      .of('invoices')
      .some(
        (other) =>
          other.tenantId === invoice.tenantId &&
          other.status !== 'VOIDED' &&
          other.fields.issuedInvoiceNumber === number,
      );
    if (taken) throw invalid({ invoiceNumber: '该票号已登记在另一份开票申请上。' });
    // Only `issueStatus` moves; the record stays `APPROVED` and gets no history entry, so `touch`
    // has to be called for it below.
    Object.assign(invoice.fields, {
      issuedDate,
      issuedInvoiceNumber: number,
      issueStatus: 'ISSUED',
      logisticsNumber: toFieldText(fields.logisticsNumber).trim() || null,
    });
    trade.touch(invoice);
  }

  /** Others may have used up the contract since the draft was written, or refused its scan. */
  function expectStillSound(record: AnyTrade) {
    if (record.kind === 'contracts' && gateway.part(contractDocumentBook).isOutdated(record)) {
      const message = '合同在生成购买合同文档后有修改，请重新生成文档后再提交审批。';
      throw new GatewayError(400, { code: 'DOCUMENT_OUTDATED', message });
    }
    if (record.kind !== 'payments' && record.kind !== 'invoices') return;
    // A contract that can't be found is refused in the same way as one that is no longer approved.
    const contract = trade.find('contracts', record.fields.contractId);
    if (contract?.status !== 'APPROVED') throw invalid({ contractId: '合同已不在生效状态。' });
    const { expectScan, expectWithinContract } = gateway.part(tradeFields);
    expectScan(record.kind, contract);
    expectWithinContract(record.kind, contract, record.amountText, record.id);
  }
}

/**
 * Trims before measuring, so blanks alone count as empty, and a text of exactly `max` characters
 * still passes.
 */
function textOf(fields: Fields, key: string, max: number, fault: string): string {
  const text = toFieldText(fields[key]).trim();
  if (!text || text.length > max) throw invalid({ [key]: fault });
  return text;
}
