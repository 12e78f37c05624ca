/*
 * Describes a trade record to its approvers as title, summary and applicant, with the current
 * owner as the applicant. It reads the record and the customer's name and changes neither.
 */
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import type { AnyTrade } from '../trade/stored-trade';
import { customerIdOf, numberOf } from '../trade/stored-trade';
import type { ApprovalSubject } from './stored-approval';

/**
 * Trade kinds are plural and lower case, business types singular and upper case; this is where the
 * one becomes the other.
 */
const types = { contracts: 'CONTRACT', invoices: 'INVOICE', payments: 'PAYMENT' } as const;

/** What the approvers of a business record read about it; nothing of kinds without approval. */
export function subjectOf(gateway: Gateway, record: AnyTrade): ApprovalSubject | undefined {
  if (record.kind === 'products' || record.kind === 'visits') return undefined;
  const { amountText, fields, id, kind, ownerUserId } = record;
  // An unknown customer gives an empty name, so the texts begin without one.
  const customer = gateway.part(customerBook).customers.get(customerIdOf(record))?.name ?? '';
  // Functions and not strings, so that just the title of the record's own kind is worked out.
  const title = {
    contracts: () => String('name' in fields ? fields.name : ''),
    invoices: () => `${customer}开票申请 · ${numberOf(record)}`,
    payments: () => `${customer}回款 · ${numberOf(record)}`,
  }[kind]();
  return {
    applicantUserId: ownerUserId,
    businessId: id,
    businessType: types[kind],
    summary: `${customer}，${numberOf(record)}，金额 ${amountText} ${fields.currency}。`,
    title,
  };
}
