/*
 * Holds one selected conversation with its messages and reply decision, and drops answers that
 * arrive after the selection moved on. Selecting and refreshing share one read, which fetches both
 * parts together and then writes both or empties both. Each read carries a check on whether its
 * turn is still current and asks it before touching shared state.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';

import { createReplyDecisionApi, listConversationMessagesApi } from '@/api/channels/conversations';
import type {
  Conversation,
  ConversationMessage,
  ReplyDecision,
} from '@/api/channels/conversations';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { createTurns } from '@/shared/late-answers';

export type ConversationReader = ReturnType<typeof useConversationReader>;

interface Loaders {
  decision: (conversationId: string) => Promise<ReplyDecision>;
  messages: (conversationId: string) => Promise<ConversationMessage[]>;
}

const service: Loaders = {
  decision: (conversationId) => createReplyDecisionApi(conversationId, CRM_TAKEOVER_CONFIG),
  messages: (conversationId) => listConversationMessagesApi(conversationId, CRM_TAKEOVER_CONFIG),
};

/** The messages of the open conversation, with the verdict on whether it can be answered here. */
export function useConversationReader(loaders = service) {
  const selected = shallowRef<Conversation>();
  const messages = shallowRef<readonly ConversationMessage[]>([]);
  const decision = shallowRef<ReplyDecision>();
  const loading = ref(false);
  const failed = ref(false);
  const turns = createTurns();
  // Not exposed: it only turns away a second refresh, while `loading` tells users of a visible
  // read.
  let refreshing = false;
  onScopeDispose(turns.end);

  return { clear, decision, failed, loading, messages, refresh, select, selected };

  function clear(): void {
    turns.end();
    refreshing = false;
    selected.value = undefined;
    loading.value = false;
    failed.value = false;
    forget();
  }

  /** In one step: what hangs on the selection stays when the same one is read again. */
  async function select(conversation: Conversation): Promise<void> {
    const isCurrent = turns.begin();
    // Another conversation's messages must not stand under the new selection while it loads.
    if (selected.value?.id !== conversation.id) forget();
    // An overtaken refresh fails its own check and never resets this flag, so without this line
    // later refreshes would be refused.
    refreshing = false;
    selected.value = conversation;
    loading.value = true;
    failed.value = false;
    await read(conversation, isCurrent);
    // If a newer selection took over, `loading` belongs to that one and stays true.
    if (isCurrent()) loading.value = false;
  }

  /** Reads behind what is shown. True when there is something newer; old messages do not outlive a failure. */
  async function refresh(): Promise<boolean> {
    const { value: conversation } = selected;
    if (!conversation || loading.value || refreshing) return false;
    const isCurrent = turns.current();
    refreshing = true;
    const done = await read(conversation, isCurrent);
    if (isCurrent()) refreshing = false;
    return done;
  }

  async function read(conversation: Conversation, isCurrent: () => boolean): Promise<boolean> {
    const { id } = conversation;
    try {
      const [list, verdict] = await Promise.all([loaders.messages(id), loaders.decision(id)]);
      if (!isCurrent()) return false;
      // Caught below, so a mismatched answer ends like a failed request: nothing shown and
      // `failed` set.
      if (!belongsTo(conversation, list, verdict)) throw new Error('Another conversation');
      messages.value = list;
      decision.value = verdict;
      failed.value = false;
      return true;
    } catch {
      // A late failure must not wipe what a newer selection shows.
      if (isCurrent()) {
        forget();
        failed.value = true;
      }
      return false;
    }
  }

  function forget() {
    messages.value = [];
    decision.value = undefined;
  }
}

/**
 * An empty message list passes, so then only the decision ties the answer to the conversation.
 */
function belongsTo(
  { channelAccountId, id, platform }: Conversation,
  messages: readonly ConversationMessage[],
  decision: ReplyDecision,
): boolean {
  return (
    decision.conversationId === id &&
    decision.platform === platform &&
    messages.every(
      (message) =>
        message.conversationId === id &&
        message.channelAccountId === channelAccountId &&
        message.platform === platform,
    )
  );
}
