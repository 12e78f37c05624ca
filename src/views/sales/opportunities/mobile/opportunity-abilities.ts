import type { SalesPageTools } from '@/records/use-sales-page';

/** What the signed-in user may reach from the opportunity screens. */
export interface OpportunityAbilities {
  contacts: boolean;
  contracts: boolean;
  customers: boolean;
  followUp: boolean;
}

export function opportunityAbilities({ granted, maintain }: SalesPageTools): OpportunityAbilities {
  return {
    contacts: granted('/sales/contacts'),
    contracts: granted('/sales/commercial') && maintain('/sales/commercial'),
    customers: granted('/sales/customers'),
    followUp: maintain('/sales/follow-ups'),
  };
}
