import type { PageTools } from '@/records/use-page-tools';

/** What the signed-in user may reach from the customer screens. */
export interface CustomerAbilities {
  claim: boolean;
  collaboration: boolean;
  contacts: boolean;
  /** Begin an opportunity, also out of a follow-up */
  createOpportunity: boolean;
  customers: boolean;
  followUp: boolean;
  leads: boolean;
  opportunities: boolean;
}

export function customerAbilities({ granted, maintain }: PageTools): CustomerAbilities {
  const collaboration = granted('/sales/customer-operations');
  return {
    claim: collaboration && maintain('/sales/customer-operations'),
    collaboration,
    contacts: granted('/sales/contacts'),
    createOpportunity: granted('/sales/opportunities') && maintain('/sales/opportunities'),
    customers: true,
    followUp: maintain('/sales/follow-ups'),
    leads: granted('/sales/leads'),
    opportunities: granted('/sales/opportunities'),
  };
}
