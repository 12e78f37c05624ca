import { computed, onDeactivated, ref, watch } from 'vue';
import { useRoute, useRouter } from 'vue-router';

import type { ChannelAccount, ChannelPlatform } from '@/api/channels/channel-management';
import type { Conversation, ConversationMessage } from '@/api/channels/conversations';
import type { ConversationCommunication } from '@/api/channels/manual-communication';
import { message } from '@/components/controls';
import { onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { LEAVE_QUESTION } from '@/records/channels/channel-failures';
import { useDropGuard } from '@/records/desktop/use-drop-guard';

import { useConversationReader } from './use-conversation-reader';
import { useDeskLists } from './use-desk-lists';
import { useMessagePoll } from './use-message-poll';

export type ConversationDesk = ReturnType<typeof useConversationDesk>;

/** The desk: the lists at its left, and the conversation that is open with everything about it. */
export function useConversationDesk() {
  const route = useRoute();
  const router = useRouter();
  const lists = useDeskLists();
  const reader = useConversationReader();
  const { selected } = reader;
  /** Raised when something has changed in the conversation: what hangs on it reads anew. */
  const refreshKey = ref(0);
  /** Raised when the user leaves what was typed behind. */
  const visit = ref(0);
  let dropped = false;
  /** Of a link, until it is shown */
  const linkedConsultation = ref('');
  const guard = useDropGuard({
    busy: () => false,
    dirty: () => false,
    open: () => selected.value !== undefined,
    questions: { drop: LEAVE_QUESTION, leave: LEAVE_QUESTION },
    // A link asks once it is known what it opens.
    recordKeys: [],
    // A step on the page closes the conversation, and with it what was typed.
    reset: () => {
      dropped = true;
    },
  });
  const poll = useMessagePoll({
    ready: () => selected.value !== undefined && !reader.loading.value && !lists.loading.value,
    refresh: renewMessages,
  });

  useLastingPage();
  onDeactivated(() => {
    if (dropped) visit.value += 1;
    dropped = false;
  });
  onReturn(() => void comeBack());
  onWindowReturn(() => guard.sectionsHoldInput() || void comeBack());
  watch(() => route.query.conversationId, followLink);
  watch(reader.messages, noteActivity);
  // Also when the account was disabled meanwhile
  watch([lists.platform, lists.accountId], ([platform, accountId]) => {
    const { value: open } = selected;
    if (open?.platform !== platform || open.channelAccountId !== accountId) reader.clear();
  });
  void load();

  return {
    chooseAccount,
    choosePlatform,
    governed,
    linkedConsultation,
    lists,
    load: () => guard.guarded(load),
    openConversation,
    openFromQueue,
    /** A part of the open conversation with this key starts anew with another one. */
    partKey: computed(() => `${selected.value?.id ?? ''} ${visit.value}`),
    reader,
    refreshKey,
    renamed,
    rereadMessages,
    showRegistered,
  };

  async function load(): Promise<void> {
    reader.clear();
    if (await lists.load()) await followLink();
  }

  async function comeBack(): Promise<void> {
    void renewMessages();
    if (!(await lists.renew()) || !selected.value) return;
    // A colleague may have corrected its name.
    const latest = await lists.seek(selected.value.id);
    if (latest && latest.id === selected.value?.id) selected.value = latest;
  }

  async function choosePlatform(platform: ChannelPlatform): Promise<void> {
    if (platform === lists.platform.value) return;
    await guard.guarded(() => lists.choosePlatform(platform));
  }

  async function chooseAccount(accountId: string): Promise<void> {
    if (accountId === lists.accountId.value) return;
    await guard.guarded(() => {
      lists.accountId.value = accountId;
    });
  }

  /** True when it is open now; asked first, the user may stay. */
  async function openConversation(conversation: Conversation): Promise<boolean> {
    if (conversation.id !== selected.value?.id) {
      let agreed = false;
      await guard.guarded(() => {
        agreed = true;
      });
      if (!agreed) return false;
    }
    dropped = false;
    lists.show(conversation);
    poll.restart();
    void reader.select(conversation);
    return true;
  }

  async function openFromQueue(id: string): Promise<boolean> {
    const conversation = await lists.seek(id, lists.isServed);
    if (conversation) return openConversation(conversation);
    message.warning('该会话已不可访问，请刷新队列。');
    return false;
  }

  /** A link opens its conversation once; while the lists are read for the first time, it waits. */
  async function followLink(): Promise<void> {
    const linked = () => route.query.conversationId;
    const id = linked();
    if (typeof id !== 'string' || !id || lists.loading.value) return;
    const conversation = await lists.seek(id, lists.isServed);
    if (linked() !== id) return;
    const { consultationId } = route.query;
    if (!conversation) {
      message.warning('未找到链接中的会话：可能没有权限，或渠道账号尚未启用。');
    } else if ((await openConversation(conversation)) && typeof consultationId === 'string') {
      linkedConsultation.value = consultationId;
    }
    const { currentRoute } = router;
    if (linked() !== id || currentRoute.value.path !== route.path) return;
    const { consultationId: _shown, conversationId: _opened, ...query } = route.query;
    await router.replace({ path: route.path, query });
  }

  /** Whether and what can be read and answered there has changed. */
  function governed() {
    refreshKey.value += 1;
    void reader.refresh();
  }

  async function renewMessages(): Promise<boolean | undefined> {
    const id = selected.value?.id;
    if (!id) return undefined;
    const renewed = await reader.refresh();
    if (selected.value?.id !== id) return undefined;
    if (renewed) refreshKey.value += 1;
    return renewed;
  }

  /** What was sent or changed there stands in the thread, too. */
  async function rereadMessages(): Promise<void> {
    if (selected.value) await reader.select(selected.value);
  }

  /** The list shows when something last happened in the open conversation. */
  function noteActivity(messages: readonly ConversationMessage[]) {
    const { value: conversation } = selected;
    if (!conversation) return;
    const updatedAt = [conversation.updatedAt, ...messages.map(({ sentAt }) => sentAt)].reduce(
      (latest, time) => (Date.parse(time) > Date.parse(latest) ? time : latest),
    );
    lists.change(conversation.id, { updatedAt });
  }

  function renamed({ conversationId, displayName }: ConversationCommunication) {
    const { value: conversation } = selected;
    if (conversationId !== conversation?.id) return;
    lists.change(conversationId, { contactDisplayName: displayName });
    refreshKey.value += 1;
    void reader.select({ ...conversation, contactDisplayName: displayName });
  }

  /** Nothing of a new account can be opened yet; the user may stay where they are. */
  async function showRegistered({ id, platform }: ChannelAccount): Promise<void> {
    await guard.guarded(async () => {
      lists.choosePlatform(platform);
      await load();
      lists.accountId.value = id;
    });
  }
}
