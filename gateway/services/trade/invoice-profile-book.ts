/*
 * Keeps the invoice profiles of the customers in one array: seeded ones for customers with a won
 * or negotiated opportunity, and those added later. It also joins the customer book's belongings,
 * so that profiles are counted with their customer and can move to another one.
 */
import type { InvoiceProfile, InvoiceProfileDraft } from '../../../src/api/sales/trade-records';
import { invalid } from '../../core/error';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { opportunityBook } from '../opportunities/opportunity-book';

interface StoredProfile extends InvoiceProfile {
  customerId: string;
}

/**
 * Derived from the customer alone, so the seeded invoices can point to a profile without looking
 * it up.
 */
export const profileIdOf = (customerId: string) => seedId(`invoice-profile ${customerId}`, 0);

const parts = [
  ...(['bankAccount', 'bankName', 'invoiceTitle', 'registeredAddress'] as const),
  ...(['registeredPhone', 'remark', 'taxNumber'] as const),
];

/** To whom the invoices of a customer are made out. */
export function invoiceProfileBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  // A set, because a customer with several such opportunities still gets a single profile.
  const buyers = new Set(
    [...gateway.part(opportunityBook).opportunities.values()]
      .filter(({ stage }) => stage === 'WON' || stage === 'NEGOTIATION')
      .map(({ customerId }) => customerId),
  );
  const profiles = [...buyers].map((customerId, index): StoredProfile => ({
    bankAccount: `6222 0${String(2_610_000 + index * 137)}`,
    bankName: '中国工商银行',
    customerId,
    id: profileIdOf(customerId),
    invoiceTitle: customers.customers.get(customerId)?.name ?? '',
    registeredAddress: '',
    registeredPhone: '',
    remark: '',
    taxNumber: `9133010${String(6_004_120 + index * 911)}XH`,
    titleType: 'ORGANIZATION',
  }));

  customers.belongings.push({
    count: (customerId) => of(customerId).length,
    kind: 'invoiceProfiles',
    move(from, to) {
      // The id stays as it was, so invoices that refer to the profile still find it after the
      // move.
      for (const profile of of(from)) profile.customerId = to;
    },
  });

  return { add, of };

  function of(customerId: string): StoredProfile[] {
    return profiles.filter((profile) => profile.customerId === customerId);
  }

  function add(customerId: string, draft: InvoiceProfileDraft): InvoiceProfile {
    // customerId and id follow the spread, so values sent under these names are overwritten.
    const profile = { ...draft, customerId, id: crypto.randomUUID() };
    for (const part of parts) profile[part] = (draft[part] ?? '').trim();
    // Whatever is not INDIVIDUAL counts as an organization, and so needs a tax number below.
    profile.titleType = draft.titleType === 'INDIVIDUAL' ? 'INDIVIDUAL' : 'ORGANIZATION';
    if (!profile.invoiceTitle) throw invalid({ invoiceTitle: '请填写开票抬头。' });
    if (profile.titleType === 'ORGANIZATION' && !profile.taxNumber) {
      throw invalid({ taxNumber: '单位抬头须填写纳税人识别号。' });
    }
    // Stored last, after trimming and both checks; a title of blanks is refused as empty.
    profiles.push(profile);
    return profile;
  }
}
