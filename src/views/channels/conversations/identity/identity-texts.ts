/*
 * Holds the texts of the identity operations: a label for each action, the buttons in their order,
 * and a sentence naming the value that an operation would replace. The panel adds that sentence to
 * its message when the record has changed under an open form.
 */
import type {
  ConversationCommunication,
  IdentityAction,
} from '@/api/channels/manual-communication';
import { named } from '@/shared/named';

export const IDENTITY_ACTION_LABELS: Readonly<Record<IdentityAction, string>> = {
  ASSIGN: '分配CRM客服',
  CORRECT_NAME: '更正客户显示名称',
  LINK_CUSTOMER: '关联或更正CRM客户',
  MERGE_IDENTITY: '人工合并外部身份',
  SEPARATE_IDENTITY: '解除身份分组',
};

/** The buttons that open them. */
export const IDENTITY_BUTTONS: readonly [IdentityAction, string][] = [
  ['ASSIGN', '分配客服'],
  ['CORRECT_NAME', '更正名称'],
  ['LINK_CUSTOMER', '关联客户'],
  ['MERGE_IDENTITY', '人工合并身份'],
  ['SEPARATE_IDENTITY', '解除身份分组'],
];

/** What an action would change, as it is by now. */
export function currentValueText(
  action: IdentityAction,
  record: ConversationCommunication,
  customerName: string,
): string {
  switch (action) {
    case 'ASSIGN': {
      return `当前客服：${record.agentName ?? '未分配'}。`;
    }
    case 'CORRECT_NAME': {
      return `当前名称：${named(record.displayName)}。`;
    }
    case 'LINK_CUSTOMER': {
      return `当前关联客户：${named(customerName)}。`;
    }
    // Merging and separating replace no single value that could be named.
    default: {
      return '';
    }
  }
}
