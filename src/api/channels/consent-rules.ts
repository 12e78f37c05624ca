import type { ConversationConsent } from './conversation-governance';

/** What the customer said last counts, whenever it is written down. */
export const isOutdatedConsent = (
  effectiveAt: string,
  known: Pick<ConversationConsent, 'effectiveAt'> | undefined,
): boolean => Date.parse(known?.effectiveAt ?? '') > Date.parse(effectiveAt);
