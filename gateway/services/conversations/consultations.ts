/*
 * Serves the consultations that hang on a conversation: listing them, opening a new one, and
 * asking for a lead, linking a customer or closing. They live in the conversation's own array,
 * newest first, and the first one counts as current. A step on an existing one runs through
 * `command`, which checks access, rules and version before it changes anything. A lead is not
 * created on request: the request is kept on the consultation until the timer turns it into a lead
 * and links the two.
 */
import type {
  Consultation,
  ConsultationClosing,
  ConsultationCustomerLink,
  ConsultationLeadRequest,
  ConsultationList,
  ConsultationOpening,
  LeadChannelSource,
} from '../../../src/api/channels/channel-consultations';
import { canRunConsultationAction } from '../../../src/api/channels/consultation-rules';
import type { ConsultationAction } from '../../../src/api/channels/consultation-rules';
import { checkedReason } from '../../core/checked-reason';
import { directory } from '../../core/directory';
import { conflict, expectVersion, invalid, notFound } from '../../core/error';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { channelBook } from '../channels/channel-book';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import { messagesOfConsultation } from './stored-consultations';
import type { StoredConsultation } from './stored-consultations';
import { inboundOf } from './stored-conversations';
import type { StoredConversation } from './stored-conversations';

const second = 1000;
/** How long it takes until a requested lead stands among the others */
const delivery = 15 * second;

/** The needs that customers raise in their conversations, and what sales makes of them. */
export function registerConsultations(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const customers = gateway.part(customerBook);
  const channels = gateway.part(channelBook);
  const leads = gateway.part(leadBook);
  const people = gateway.part(directory);
  // Read from the map at each call, so the timer and the routes work on what it holds at that
  // moment.
  const all = () => [...book.conversations.values()];

  // The timer looks once a second, so a lead appears at the first run after its waiting time is
  // over.
  gateway.every(second, deliverLeads);

  gateway.get<never, ConsultationList>(
    `${conversationsPath}/:id/consultations`,
    ({ params, user }) => listOf(book.conversation(params.id, user), user),
    deskPages,
  );

  gateway.post<ConsultationOpening>(
    `${conversationsPath}/:id/consultations`,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      const [current] = stored.consultations;
      book.checkServes(stored, user);
      // The caller names the consultation they took for the current one and its time of change, or
      // null for both if there was none. Comparing them first keeps two users from both opening a
      // new one on the same view.
      expectVersion(current?.id ?? null, body.expectedCurrentId);
      expectVersion(current?.updatedAt ?? null, body.expectedUpdatedAt);
      checkAllowed('new', stored, user, current);
      const reason = checkedReason(body.reason);
      const title = checkedTitle(body.title, 'title');
      const now = gateway.clock.iso();
      // Must go to the front: `listOf` takes the first entry as the current one, and
      // `checkAllowed` treats the others as history.
      stored.consultations.unshift({
        createdAt: now,
        customerId: null,
        id: crypto.randomUUID(),
        leadId: null,
        leadRequestState: 'NONE',
        reason,
        status: 'OPEN',
        title,
        updatedAt: now,
      });
    },
    deskPages,
  );

  // Only notes the request. The user is kept with it because the lead is created later in their
  // name, and the name is checked before the first assignment, so a refused one leaves the
  // consultation untouched.
  command<ConsultationLeadRequest>('lead', 'lead-requests', (consultation, body, user) => {
    const { requestId } = body;
    const name = checkedTitle(body.name, 'name');
    consultation.leadRequest = { name, requestId, since: gateway.clock.now(), user };
    consultation.leadRequestState = 'PENDING';
  });

  command<ConsultationCustomerLink>('customer', 'customer-links', (consultation, body, user) => {
    checkedReason(body.reason);
    const customer = customers.readable(body.customerId, user);
    if (customer.status !== 'ACTIVE') {
      throw invalid({ customerId: '该客户已停用，请选择其他客户。' });
    }
    // Links this consultation alone; the customer of the conversation stays as it is.
    consultation.customerId = customer.id;
    consultation.leadRequestState = 'CUSTOMER_LINKED';
  });

  command<ConsultationClosing>('close', 'close', (consultation, { reason }) => {
    checkedReason(reason);
    consultation.status = 'CLOSED';
  });

  gateway.get<never, LeadChannelSource>(
    '/crm-api/v1/leads/:id/channel-source',
    ({ params, user }) => {
      const { lead } = leads.readable(params.id, user);
      // A lead does not know its consultation, so the search runs backwards over the `leadId` that
      // `deliverLeads` has set.
      const stored = all().find(({ consultations }) =>
        consultations.some(({ leadId }) => leadId === lead.id),
      );
      const consultation = stored?.consultations.find(({ leadId }) => leadId === lead.id);
      if (!stored || !consultation) throw notFound('该线索没有可查看的来源咨询。');
      const account = channels.accounts.get(stored.accountId);
      // Reading the lead is enough for the origin, but not for what was said: without read access
      // to the account the answer has no `messages` at all.
      const mayRead = account !== undefined && channels.canRead(account, user);
      // The consultation knows its messages in stored form, while the answer needs the form of the
      // book; the ids join the two.
      const written = new Set(messagesOfConsultation(stored, consultation).map(({ id }) => id));
      return {
        accountName: account?.displayName ?? '',
        agentName: people.nameOf(stored.agentId ?? '') ?? '',
        consultationId: consultation.id,
        conversationId: stored.id,
        leadId: lead.id,
        ...(mayRead && { messages: book.messagesOf(stored).filter(({ id }) => written.has(id)) }),
        platform: book.platformOf(stored),
        sourceEventId: lead.sourceEventId ?? '',
      };
    },
    { pages: ['/sales/leads'] },
  );

  /** A step with the consultation that is looked after, as the user saw it */
  function command<Body extends { expectedUpdatedAt: string }>(
    action: ConsultationAction,
    path: string,
    run: (consultation: StoredConsultation, body: Body, user: GatewayUser) => void,
  ): void {
    gateway.post<Body>(
      `/crm-channel/v1/consultations/:id/${path}`,
      ({ body, params, user }) => {
        // The path names only the consultation, so its conversation has to be searched for.
        const stored = all().find(({ consultations }) =>
          consultations.some(({ id }) => id === params.id),
        );
        const consultation = stored?.consultations.find(({ id }) => id === params.id);
        if (!stored || !consultation) throw notFound();
        // Called for its check alone: it throws if the user may not see the account of the
        // conversation.
        book.conversation(stored.id, user);
        book.checkServes(stored, user);
        // Comes before the version check, unlike when opening. Whoever acts after a colleague has
        // closed the consultation can thus be told so, instead of merely hearing that their view
        // is outdated.
        checkAllowed(action, stored, user, consultation);
        expectVersion(consultation.updatedAt, body.expectedUpdatedAt);
        run(consultation, body, user);
        // Reached only if `run` did not throw. It makes the time of change that other users still
        // hold outdated.
        moveVersion(gateway, consultation);
      },
      deskPages,
    );
  }

  /** Says what stands in the way, so that whoever came second knows why. */
  function checkAllowed(
    action: ConsultationAction,
    stored: StoredConversation,
    user: GatewayUser,
    consultation: StoredConsultation | undefined,
  ): void {
    // The rule judges the same list that the user receives, so desk and gateway decide on equal
    // data.
    const list = listOf(stored, user);
    const target = list.items.find(({ id }) => id === consultation?.id);
    if (canRunConsultationAction(list, target, action)) return;
    // From here on the step is refused and the order picks the message: a closed consultation that
    // is no longer the current one is reported as history, not as closed.
    if (target?.id !== list.currentId) throw conflict('客户已有新的咨询，历史咨询只读。');
    if (target?.leadRequestState === 'PENDING') throw conflict('该咨询正在建立线索，请稍后刷新。');
    if (action === 'new') throw conflict('当前咨询尚未关闭，不能开启独立需求。');
    if (target?.status === 'CLOSED') throw conflict('该咨询已由同事关闭。');
    throw conflict('该咨询已关联线索或客户，一次咨询只关联一次。');
  }

  function listOf(stored: StoredConversation, user: GatewayUser): ConsultationList {
    return {
      canManage: book.serves(stored, user),
      currentId: stored.consultations[0]?.id ?? null,
      items: stored.consultations.map((consultation) => answerOf(stored, consultation)),
    };
  }

  function answerOf(stored: StoredConversation, consultation: StoredConsultation): Consultation {
    // The pending request carries the whole user who made it, so it is left out of the answer.
    const { leadRequest: _own, ...rest } = consultation;
    const messages = messagesOfConsultation(stored, consultation);
    return {
      ...rest,
      conversationId: stored.id,
      lastObservedAt: messages.at(-1)?.sentAt ?? null,
      messageCount: messages.length,
      tenantId: stored.tenantId,
    };
  }

  function deliverLeads(): void {
    for (const stored of all()) {
      for (const consultation of stored.consultations) {
        const { leadRequest } = consultation;
        // Measured in milliseconds: 14,999 after the request it is still passed over, at 15,000
        // the lead is created.
        if (!leadRequest || gateway.clock.now() - leadRequest.since < delivery) continue;
        const { name, requestId, user } = leadRequest;
        // Created as the user who asked, who also becomes its owner. The id of their request is
        // handed on with it.
        const { lead } = leads.create(
          user,
          {
            companyName: customers.customers.get(stored.customerId ?? '')?.name ?? '',
            contactName: stored.displayName,
            intention: consultation.title,
            name,
            sourceNote: '渠道咨询',
          },
          { ownerUserId: user.id, requestId, sourceType: 'CHANNEL_EVENT' },
        );
        // The source is the customer's latest message at delivery, which may be newer than the
        // request. Without one it stays undefined, and the source route answers with an empty
        // string.
        Object.assign(lead, {
          channelAccountId: stored.accountId,
          sourceEventId: inboundOf(stored).at(-1)?.id,
          sourcePlatform: book.platformOf(stored),
        });
        consultation.leadId = lead.id;
        consultation.leadRequestState = 'LINKED';
        // Without this the next run, a second later, would find the request again and create
        // another lead.
        delete consultation.leadRequest;
        moveVersion(gateway, consultation);
      }
    }
  }
}

/**
 * Returns the cleaned text or throws under the name of the given field. A text of 160 characters
 * passes; 161 or none at all is refused.
 */
function checkedTitle(given: unknown, field: string): string {
  const text = textOf(given);
  if (!text || text.length > 160) throw invalid({ [field]: '请填写 1 至 160 字的名称。' });
  return text;
}
