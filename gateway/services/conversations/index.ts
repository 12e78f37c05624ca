/*
 * Calls the register functions of the sibling modules one after another on the same gateway, so
 * that a single call adds the whole conversation area.
 */
import type { Gateway } from '../../core/types';
import { registerConsultations } from './consultations';
import { registerConversationReading } from './conversations';
import { registerDataExecutions } from './data-executions';
import { registerGovernance } from './governance';
import { registerIdentities } from './identities';
import { registerOperations } from './operations';
import { registerReplies } from './replies';
import { registerReplyDrafts } from './reply-drafts';

/**
 * Works by side effects on the gateway and hands nothing back.
 */
export function registerConversations(gateway: Gateway): void {
  registerConversationReading(gateway);
  registerIdentities(gateway);
  registerReplies(gateway);
  registerReplyDrafts(gateway);
  registerOperations(gateway);
  registerConsultations(gateway);
  registerGovernance(gateway);
  registerDataExecutions(gateway);
}
