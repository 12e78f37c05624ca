export { announceOpportunity, type OpportunityOutcome } from './opportunity-outcome';
export { default as OpportunityFormMobile } from './OpportunityFormMobile.vue';
