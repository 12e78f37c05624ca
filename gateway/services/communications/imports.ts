/*
 * Turns customer conversations and group files into communications. Both routes check the consent
 * first, bring the source into the form of a new communication and pass it to one common step.
 * That step looks for the same content among the user's readable communications and adds a record
 * only if there is none, so importing twice is harmless. The check of consent is handed in by the
 * caller.
 */
import type {
  Communication,
  CommunicationIntake,
  ConversationImport,
  GroupImport,
  LinkedConversation,
} from '../../../src/api/channels/communications';
import { checkTranscriptSegments } from '../../../src/api/channels/communication-rules';
import { GROUP_EXPIRED_TEXT, isGroupExpired } from '../../../src/api/channels/group-communication';
import { sameContent } from '../../../src/shared/same-content';
import { shanghaiDayOf } from '../../../src/shared/shanghai-time';
import { conflict, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { conversationBook } from '../conversations/conversation-book';
import { communicationBook, segmentOf } from './communication-book';
import type { NewCommunication } from './communication-book';

export type Consented = Pick<
  CommunicationIntake,
  'consentAccepted' | 'consentVersion' | 'customerId'
>;

const imports = '/crm-channel/communications';
const importers = { pages: ['/channels/conversations'] };

/** Takes over what conversations and group files hold. */
export function registerImports(
  gateway: Gateway,
  checkIntake: (intake: Consented, user: GatewayUser) => void,
): void {
  const book = gateway.part(communicationBook);
  const conversations = gateway.part(conversationBook);

  /** What was taken in before stays one communication; each follow-up is written from one of its own. */
  function take(
    found: NewCommunication,
    { followUpDraft }: Pick<CommunicationIntake, 'followUpDraft'>,
    user: GatewayUser,
  ): Communication {
    const { authorizedUntil, customerId, occurredAt, segments, source } = found;
    // The comparison is with the original, so proofreading does not hide a match. Expired ones are
    // not in the list and do not count. With followUpDraft, one that already has its follow-up is
    // passed over, and a second communication is made for the new draft.
    const known = book
      .of(user)
      .find(
        (stored) =>
          stored.ownerUserId === user.id &&
          !(followUpDraft && stored.followUp) &&
          stored.source === source &&
          stored.customerId === customerId &&
          stored.occurredAt === occurredAt &&
          sameContent(stored.original, segments),
      );
    // A repeated group file sets the end anew, earlier or later, within the book's limit.
    // Conversations name no end and leave the date alone.
    if (known && authorizedUntil) known.expiresAt = book.expiryOf(authorizedUntil);
    // For a known one the freshly made id is dropped, and the answer bears the id from the first
    // import.
    return book.answerOf(known ?? book.add(found, user), user);
  }

  gateway.get<never, LinkedConversation[]>(
    `${imports}/conversations`,
    ({ query, user }) => {
      // Called because it throws when the customer may not be read; its result is not needed.
      book.customer(query.get('customerId') ?? '', user);
      return conversations
        .conversationsFor(user)
        .filter(
          (stored) =>
            stored.customerId === query.get('customerId') &&
            conversations.platformOf(stored) === 'WECOM',
        )
        .map((stored) => {
          const { contactDisplayName, id, updatedAt } = conversations.answerOf(stored);
          return { id, label: `${contactDisplayName} · ${shanghaiDayOf(updatedAt)}` };
        });
    },
    importers,
  );

  gateway.post<ConversationImport, Communication>(
    `${imports}/from-conversation`,
    ({ body, user }) => {
      // Has to come first, so that without consent nothing is looked up or stored.
      checkIntake(body, user);
      const { customerId, messageLimit } = body;
      const conversation = conversations.conversation(body.conversationId, user);
      // Keeps a conversation from ending up with another customer, even when the user may see
      // both.
      if (conversation.customerId !== customerId) {
        throw conflict('该会话未关联当前客户，请先在渠道沟通台核对。');
      }
      // The limit counts messages of every kind before the filters: of the last 20 with 5 pictures
      // among them, at most 15 texts remain.
      const texts = conversations
        .messagesOf(conversation)
        .slice(-messageLimit)
        .filter(({ content, contentType }) => contentType === 'text' && content)
        // What never reached the customer was not said.
        .filter(({ deliveryStatus }) => deliveryStatus !== 'FAILED');
      // Also keeps an empty transcript from being stored; beyond this point there is a last text
      // to date the communication by.
      if (texts.length === 0) throw conflict('所选消息中没有可导入的文本。');
      // Dated by the last text kept. Imported again unchanged it is recognised, while a newer text
      // changes date and content and makes another communication.
      return take(
        {
          customerId,
          id: crypto.randomUUID(),
          occurredAt: texts.at(-1)?.sentAt ?? gateway.clock.iso(),
          segments: texts.map(({ content, direction }, nth) =>
            direction === 'INBOUND'
              ? segmentOf(content, nth, conversation.displayName, 'CUSTOMER')
              : segmentOf(content, nth, '销售', 'SALES'),
          ),
          source: 'WECHAT_KF',
        },
        body,
        user,
      );
    },
    importers,
  );

  gateway.post<GroupImport, Communication>(
    `${imports}/from-group`,
    ({ body, user }) => {
      checkIntake(body, user);
      const { authorizedUntil, customerId, occurredAt, segments } = body;
      // Asked before anything is stored; otherwise the import would add a record that nobody could
      // read.
      if (isGroupExpired(body, gateway.clock.now())) {
        throw invalid({ authorizedUntil: GROUP_EXPIRED_TEXT });
      }
      // The time is put into UTC before the search as well, because known ones are compared by its
      // text: the same instant written in another zone would not be found.
      return take(
        {
          authorizedUntil,
          customerId,
          id: crypto.randomUUID(),
          // Files name it in any zone; lists are in the order of the texts.
          occurredAt: new Date(occurredAt).toISOString(),
          segments: checkTranscriptSegments(segments),
          source: 'GROUP_IMPORT',
        },
        body,
        user,
      );
    },
    importers,
  );
}
