/*
 * Keeps one reply draft per user and conversation, which can be read, saved or discarded. The
 * routes get the draft through the same lookup, which creates an empty one on first use. A write
 * checks revision, reason and text before it changes anything, then raises the revision and
 * records its request id. The receipt route reads those records, so a client can learn whether a
 * write got through.
 */
import type {
  ReplyDraft,
  ReplyDraftReceipt,
  ReplyDraftWrite,
} from '../../../src/api/channels/reply-drafts';
import { checkedReason } from '../../core/checked-reason';
import { expectVersion, invalid } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { conversationBook } from './conversation-book';
import { conversationsPath, deskPages } from './conversations';
import type { StoredConversation, StoredDraft } from './stored-conversations';

/** What a user has prepared for a customer; it is nobody else's. */
export function registerReplyDrafts(gateway: Gateway): void {
  const book = gateway.part(conversationBook);
  const path = `${conversationsPath}/:id/reply-draft`;

  gateway.get<never, ReplyDraft>(
    path,
    ({ params, user }) => {
      const stored = book.conversation(params.id, user);
      return answerOf(stored, draftOf(stored, user));
    },
    deskPages,
  );

  gateway.post<ReplyDraftWrite, ReplyDraft>(
    path,
    ({ body, params, user }) => {
      const stored = book.conversation(params.id, user);
      book.checkServes(stored, user);
      const draft = draftOf(stored, user);
      const { action, content, requestId } = body;
      expectVersion(draft.revision, body.expectedRevision);
      checkedReason(body.reason);
      // A text of 2000 passes and one of 2001 does not, counted in UTF-16 units, so an emoji may
      // take two or more; a discard needs no text.
      if (action === 'SAVE' && (!content.trim() || content.length > 2000)) {
        throw invalid({ content: '请填写 1 至 2000 字的回复草稿。' });
      }
      draft.writes.set(requestId, action);
      // Discarding empties the draft but keeps the object: a save takes revision 0 to 1, a discard
      // then to 2, and earlier receipts remain.
      Object.assign(draft, {
        content: action === 'SAVE' ? content : '',
        revision: draft.revision + 1,
        state: action === 'SAVE' ? 'SAVED' : 'DISCARDED',
        updatedAt: gateway.clock.iso(),
      });
      return answerOf(stored, draft);
    },
    deskPages,
  );

  gateway.get<never, ReplyDraftReceipt>(
    `${path}/receipts/:requestId`,
    ({ params, user }) => {
      const { requestId = '' } = params;
      const { writes } = draftOf(book.conversation(params.id, user), user);
      const action = writes.get(requestId);
      return { action, found: action !== undefined, requestId };
    },
    deskPages,
  );
}

/**
 * Reading is enough to store the empty draft; callers get the stored object itself, so their
 * changes last.
 */
function draftOf({ drafts }: StoredConversation, { id }: GatewayUser): StoredDraft {
  const known = drafts.get(id);
  if (known) return known;
  const draft: StoredDraft = {
    content: '',
    revision: 0,
    state: 'EMPTY',
    updatedAt: null,
    writes: new Map(),
  };
  drafts.set(id, draft);
  return draft;
}

function answerOf({ id }: StoredConversation, draft: StoredDraft): ReplyDraft {
  const { content, revision, state, updatedAt } = draft;
  return { content, conversationId: id, revision, state, updatedAt };
}
