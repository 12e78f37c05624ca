import type { Consultation } from '../../../src/api/channels/channel-consultations';
import type { GatewayUser } from '../../core/types';
import type { StoredConversation, StoredMessage } from './stored-conversations';

export interface StoredConsultation extends Omit<
  Consultation,
  'conversationId' | 'lastObservedAt' | 'messageCount' | 'tenantId'
> {
  customerId: null | string;
  leadId: null | string;
  /** The lead that is being made of it */
  leadRequest?: { name: string; requestId: string; since: number; user: GatewayUser };
}

/** What was written from its beginning until the next one began, also after it was closed */
export function messagesOfConsultation(
  { consultations, messages }: StoredConversation,
  consultation: StoredConsultation,
): StoredMessage[] {
  const next = consultations[consultations.indexOf(consultation) - 1];
  return messages.filter(
    ({ sentAt }) => sentAt >= consultation.createdAt && (!next || sentAt < next.createdAt),
  );
}
