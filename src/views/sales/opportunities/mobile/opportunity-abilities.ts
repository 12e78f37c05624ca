/*
 * Condenses the page rights of the signed-in user into flags for the opportunity screens.
 */
import type { PageTools } from '@/records/use-page-tools';

/** What the signed-in user may reach from the opportunity screens. */
export interface OpportunityAbilities {
  contacts: boolean;
  contracts: boolean;
  customers: boolean;
  followUp: boolean;
}

/**
 * Contracts need both the right to open their page and the right to maintain it; a follow-up asks
 * only for the latter.
 */
export function opportunityAbilities({ granted, maintain }: PageTools): OpportunityAbilities {
  return {
    contacts: granted('/sales/contacts'),
    contracts: granted('/sales/commercial') && maintain('/sales/commercial'),
    customers: granted('/sales/customers'),
    followUp: maintain('/sales/follow-ups'),
  };
}
