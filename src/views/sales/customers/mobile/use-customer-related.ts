/*
 * Reads the contacts and opportunities around one customer in a single block and derives the head
 * figures and relations from them. Both depend on the abilities: what the user may not open is not
 * asked for and stays undefined instead of turning into zero.
 */
import { computed } from 'vue';

import type { ContactRecord } from '@/api/sales/contact-records';
import { queryContactRecordsApi } from '@/api/sales/contact-records';
import { queryOpportunityRecordsApi } from '@/api/sales/opportunity-records';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';
import { textOrDash } from '@/shared/display-format';

import type { CustomerAbilities } from './customer-abilities';
import type { CustomerRelations } from './customer-detail';

interface Related {
  contacts?: number;
  opportunities?: number;
  pipeline?: number;
  primary?: ContactRecord;
}

/** Contacts and opportunities of a customer, as far as the user may open their pages. */
export function useCustomerRelated(props: { abilities: CustomerAbilities; id: string }) {
  const block = useBlockRead(async (config): Promise<Related> => {
    // The id is taken once at the start, so the queries and the check on the primary contact agree
    // even if props.id changes during the read.
    const { abilities, id: customerId } = props;
    const contacts = (primary?: true) =>
      abilities.contacts
        ? queryContactRecordsApi({ customerId, ...(primary && { primary }) }, 1, 10, config)
        : undefined;
    const opportunities = (pipeline?: true) =>
      abilities.opportunities
        ? queryOpportunityRecordsApi({ customerId, ...(pipeline && { pipeline }) }, 1, 10, config)
        : undefined;
    // The order must match the names on the left. A list that is not allowed yields undefined, and
    // one failed query fails the whole block.
    const [primary, people, all, open] = await Promise.all([
      contacts(true),
      contacts(),
      opportunities(),
      opportunities(true),
    ]);
    // The counts are the service's totals, not the length of a page of 10. A primary contact
    // counts if it belongs to this very customer.
    return {
      contacts: people?.total,
      opportunities: all?.total,
      pipeline: open?.total,
      primary: primary?.items.find(({ contact }) => contact.customerId === customerId),
    };
  });

  const { clear, data, failure, missing, phase, reload } = block;

  // In the figures a pipeline of 0 shows as 0; the dash stands for a number that is not known.
  return {
    clear,
    failure,
    /** The two that stand at the head of the customer */
    figures: computed(() => ({
      pipeline: props.abilities.opportunities
        ? missing.value || String(data.value?.pipeline ?? '—')
        : undefined,
      primaryContact:
        (props.abilities.contacts && missing.value) ||
        textOrDash(data.value?.primary?.contact.displayName),
    })),
    phase,
    primary: computed(() => data.value?.primary),
    relations: computed((): CustomerRelations => {
      // Takes the contact record out of the rest, so that the relations carry its name alone
      // beside the totals.
      const { primary, ...totals } = data.value ?? {};
      return { ...totals, primaryContact: primary?.contact.displayName };
    }),
    reload,
  };
}
