/*
 * Reads and changes who the customer of a conversation is taken to be: the name, the linked
 * customer, the identity group and the agent in charge. A change names an action and is checked
 * against the revision the user saw; its entry in `changes` then validates the input, alters the
 * stored conversation and returns a text for the history. The handler counts the revision and
 * notes the request id afterwards. Merging reaches further than the others, as it moves whole
 * groups and raises the revisions of other conversations.
 */
import type {
  ConversationAgent,
  ConversationCommunication,
  IdentityOperation,
  IdentityOperationReceipt,
  IdentityTarget,
} from '../../../src/api/channels/manual-communication';
import { haveSameCustomer, OTHER_CUSTOMER_TEXT } from '../../../src/api/channels/identity-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { asked } from '../../core/asked';
import { checkedReason } from '../../core/checked-reason';
import { directory } from '../../core/directory';
import { conflict, expectVersion, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { channelBook } from '../channels/channel-book';
import { customerBook } from '../customers/customer-book';
import { notificationBook } from '../notifications';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import type { StoredConversation } from './stored-conversations';

/** Who the customer of a conversation is, and who looks after them. */
export function registerIdentities(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const channels = gateway.part(channelBook);
  const customers = gateway.part(customerBook);
  const people = gateway.part(directory);
  const { tell } = gateway.part(notificationBook);
  const path = `${conversationsPath}/:id/communication`;

  gateway.get<never, ConversationCommunication>(
    path,
    ({ params, user }) => answerOf(book.conversation(params.id, user)),
    deskPages,
  );

  gateway.post<IdentityOperation, ConversationCommunication>(
    path,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      expectVersion(stored.revision, body.expectedRevision);
      const reason = checkedReason(body.reason);
      const { action } = body;
      // An action without an entry gives undefined and is refused. Entries throw on bad input
      // before they alter anything, so in both cases the revision and the history stay as they
      // were.
      const detail = changes[action]?.(stored, body, user);
      if (!detail) throw invalid({ action: '请选择有效的操作。' });
      const changedAt = gateway.clock.iso();
      stored.revision += 1;
      stored.history.unshift({ action, actorId: user.id, changedAt, detail, reason });
      // Noted last, so finding an id here means that its change went through; the operations route
      // answers from this map.
      stored.operations.set(body.requestId, action);
      return answerOf(stored);
    },
    deskPages,
  );

  gateway.get<never, IdentityOperationReceipt>(
    `${path}/operations/:requestId`,
    ({ params, user }) => {
      const { id, operations } = book.conversation(params.id, user);
      const { requestId = '' } = params;
      const action = operations.get(requestId);
      return { action, conversationId: id, found: action !== undefined, requestId };
    },
    deskPages,
  );

  gateway.get<never, ConversationAgent[]>(
    `${path}/agents`,
    ({ params, user }) => book.agentsOf(book.conversation(params.id, user)),
    deskPages,
  );

  gateway.get<never, IdentityTarget[]>(
    `${path}/identity-targets`,
    ({ params, query, user }) => {
      const { id } = book.conversation(params.id, user);
      const { names } = asked(query);
      // Offers just those conversations that the user can see anyway, without the current one, as
      // it cannot be merged with itself.
      return book
        .conversationsFor(user)
        .filter((other) => other.id !== id && names(other.displayName))
        .map((other) => ({
          accountName: channels.accounts.get(other.accountId)?.displayName ?? '',
          displayName: other.displayName,
          id: other.id,
          platform: book.platformOf(other),
        }));
    },
    deskPages,
  );

  /** What each action does, and its entry in the history. */
  const changes: Record<
    IdentityOperation['action'],
    (stored: StoredConversation, operation: IdentityOperation, user: GatewayUser) => string
  > = {
    ASSIGN(stored, { agentId }, user) {
      // Without an agent id the conversation becomes unassigned. An id that is given must belong
      // to one of its agents.
      const agent = book.agentsOf(stored).find(({ id }) => id === agentId);
      if (agentId && !agent) throw invalid({ agentId: '请选择账号维护范围内的客服。' });
      // Read before the agent is replaced below, or the history would show the new name on both
      // sides.
      const before = people.nameOf(stored.agentId ?? '') ?? '未分配';
      // Choosing the same agent again sends no second notification.
      if (agent && agent.id !== stored.agentId) {
        tell(user.id, [agent.id], {
          category: 'TASK',
          targetPath: `/channels/conversations?conversationId=${stored.id}`,
          title: `${user.name}将客户会话“${stored.displayName}”分配给您`,
        });
      }
      stored.agentId = agent?.id ?? null;
      return `${before} → ${agent?.name ?? '未分配'}`;
    },
    CORRECT_NAME(stored, { displayName }) {
      // The limit counts what is left after trimming, so 160 characters with a space on either
      // side still pass.
      const name = displayName.trim();
      if (!name || name.length > 160) throw invalid({ displayName: '请填写 1 至 160 字的名称。' });
      const before = stored.displayName;
      stored.displayName = name;
      return `${before} → ${name}`;
    },
    LINK_CUSTOMER(stored, { customerId }, user) {
      const before = customers.customers.get(stored.customerId ?? '');
      // Looked up for this user, whereas the former customer above is read directly, since it
      // serves for the history text alone.
      const customer = customerId ? customers.readable(customerId, user) : undefined;
      if (customer && customer.status !== 'ACTIVE') {
        throw invalid({ customerId: '该客户已停用，请选择其他客户。' });
      }
      const linked = customer?.name ?? `解除关联${before ? `：${before.name}` : ''}`;
      const { customerId: former, identityGroup } = stored;
      stored.customerId = customer?.id ?? null;
      // Without a group, or with the same customer as before, the link is all that changes.
      // Another customer, or none at all, also takes the conversation out of its group; the other
      // members stay in it.
      if (!identityGroup || stored.customerId === former) return linked;
      // One person belongs to one customer.
      stored.identityGroup = null;
      return `${linked}；退出 ${identityGroup}`;
    },
    MERGE_IDENTITY(stored, { targetConversationId, targetRevision }, user) {
      const target = book.conversation(targetConversationId, user);
      if (target === stored) throw invalid({ targetConversationId: '请选择另一个会话。' });
      // A merge can change both sides, so the revision the user saw of the target is checked as
      // well as that of the conversation itself.
      expectVersion(target.revision, targetRevision);
      if (!haveSameCustomer(stored, target)) throw conflict(OTHER_CUSTOMER_TEXT);
      // The group of the target wins, then that of this conversation; a new one is made only when
      // neither has any.
      const group = target.identityGroup ?? stored.identityGroup ?? newGroup();
      // Kept aside because the loop can reach this conversation itself and overwrite its group
      // while other members are still to be found by it.
      const joined = stored.identityGroup;
      // Brings the former group along. If this conversation and a third share group A and the
      // target is in B, both move to B and the target stays as it is. If the target has no group,
      // it joins A and nobody else changes.
      for (const other of book.conversations.values()) {
        const joins = other === target || (joined !== null && other.identityGroup === joined);
        if (!joins || other.identityGroup === group) continue;
        other.identityGroup = group;
        // The revision of this conversation is raised by the handler, so raising it here as well
        // would count one change twice.
        if (other !== stored) other.revision += 1;
      }
      // Needed for a conversation that had no group, which the loop passes over.
      stored.identityGroup = group;
      return `与“${target.displayName}”合并`;
    },
    SEPARATE_IDENTITY(stored) {
      const { identityGroup } = stored;
      if (!identityGroup) throw conflict('该会话不在任何身份分组中。');
      // Just this conversation leaves; the others keep their group, even if a single one remains.
      stored.identityGroup = null;
      return `退出 ${identityGroup}`;
    },
  };

  // Finds the lowest free number for the current month in Shanghai. In December 2026, with 0001
  // and 0003 in use, it returns SF-202612-0002. Numbers are free again once no conversation
  // carries them.
  function newGroup(): string {
    const known = new Set([...book.conversations.values()].map((other) => other.identityGroup));
    const month = shanghaiToday(gateway.clock.now()).slice(0, 7).replace('-', '');
    let nth = 1;
    // A function, so that each round of the loop builds the name from the number as it then
    // stands.
    const name = () => `SF-${month}-${String(nth).padStart(4, '0')}`;
    while (known.has(name())) nth += 1;
    return name();
  }

  function answerOf(stored: StoredConversation): ConversationCommunication {
    const { agentId, customerId, displayName, history, id, identityGroup, revision } = stored;
    return {
      agentId,
      agentName: people.nameOf(agentId ?? '') ?? null,
      conversationId: id,
      customerId,
      displayName,
      history,
      identityGroup,
      revision,
    };
  }
}
