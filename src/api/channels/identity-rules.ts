import type { ConversationCommunication } from './manual-communication';

type Linked = Pick<ConversationCommunication, 'customerId'>;

export const OTHER_CUSTOMER_TEXT = '两个会话须先关联到同一客户，再合并身份。';

/** Only then their identities can be merged. */
export const haveSameCustomer = (one: Linked, other: Linked): boolean =>
  Boolean(one.customerId) && one.customerId === other.customerId;
