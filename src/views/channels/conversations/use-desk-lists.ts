/*
 * Loads accounts, conversations and bindings together, and derives from them which accounts a
 * platform offers and which conversations are listed. A load and a renewal run the same read
 * through one shared step: the load counts as loading and empties the lists when it fails, the
 * renewal does neither. Platform, account and keyword form the selection, and the visible
 * conversations follow from it. A read may move that selection when it no longer fits the new
 * lists.
 */
import { computed, ref, shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import { listChannelAccountsApi, listChannelBindingsApi } from '@/api/channels/channel-management';
import type {
  ChannelAccount,
  ChannelBinding,
  ChannelPlatform,
} from '@/api/channels/channel-management';
import { accountsWithEnabledBinding, CHANNEL_PLATFORMS } from '@/api/channels/channel-labels';
import { listConversationsApi } from '@/api/channels/conversations';
import type { Conversation } from '@/api/channels/conversations';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { useStep } from '@/records/use-step';
import { matchesKeyword } from '@/shared/search-text';

interface DeskLists {
  accounts: readonly ChannelAccount[];
  bindings: readonly ChannelBinding[];
  conversations: readonly Conversation[];
}

const LOAD_FAILED = '渠道数据加载失败，请刷新重试。';
const NOTHING: DeskLists = { accounts: [], bindings: [], conversations: [] };

/** The conversations by platform and account, and which of them are listed. */
export function useDeskLists(describe: (error: unknown) => string = () => LOAD_FAILED) {
  const lists = shallowRef(NOTHING);
  const platform = ref<ChannelPlatform>('WECHAT_OFFICIAL_ACCOUNT');
  const accountId = ref('');
  const keyword = ref('');
  const reads = useStep({ describe });
  const { failure } = reads;
  // The renewal under way, if any. While it is set, the busy step does not count as loading and
  // further callers share its promise.
  const renewal = shallowRef<Promise<boolean>>();

  const loading = computed(() => reads.busy.value && !renewal.value);

  const accounts = computed(() => accountsOf(platform.value));
  const account = computed(() => accounts.value.find(({ id }) => id === accountId.value));
  const visible = computed(() =>
    lists.value.conversations.filter(
      (conversation) =>
        conversation.platform === platform.value &&
        conversation.channelAccountId === accountId.value &&
        matchesKeyword([conversation.contactDisplayName], keyword.value),
    ),
  );

  return {
    account,
    accountId,
    accounts,
    change,
    choosePlatform,
    failure,
    isOffered,
    isServed,
    keyword,
    /** Every account, whether it can be worked with or not. */
    known: () => lists.value.accounts,
    load,
    loading,
    platform,
    renew,
    seek,
    show,
    visible,
  };

  function accountsOf(wanted: ChannelPlatform): ChannelAccount[] {
    return accountsWithEnabledBinding(lists.value.accounts, lists.value.bindings, wanted);
  }

  function isOffered(wanted: ChannelPlatform): boolean {
    return !loading.value && !failure.value && accountsOf(wanted).length > 0;
  }

  /** From scratch; true when it worked and nothing newer runs. */
  async function load(): Promise<boolean> {
    // Dropped before the read starts, since a renewal still pending would keep `loading` false
    // during this load.
    renewal.value = undefined;
    const done = await reads.start(read);
    if (failure.value) lists.value = NOTHING;
    return done;
  }

  /** Behind what is shown. Whoever needs it meanwhile waits for the same answer. */
  function renew(): Promise<boolean> {
    if (renewal.value) return renewal.value;
    // A load already fetches the same lists, so the caller gets false at once instead of waiting
    // for it.
    if (loading.value) return Promise.resolve(false);
    const current = reads.renew(read).finally(() => {
      // A load may have dropped this renewal and a newer one taken its place, which the older one
      // must not clear when it settles.
      if (renewal.value === current) renewal.value = undefined;
    });
    renewal.value = current;
    return current;
  }

  async function read(isCurrent: () => boolean) {
    // If one of the three rejects, none is stored, so accounts, bindings and conversations come
    // from the same read.
    const [known, conversations, bindings] = await Promise.all([
      answered(listChannelAccountsApi(CRM_TAKEOVER_CONFIG), Array.isArray),
      answered(listConversationsApi(CRM_TAKEOVER_CONFIG), Array.isArray),
      answered(listChannelBindingsApi(CRM_TAKEOVER_CONFIG), Array.isArray),
    ]);
    if (!isCurrent()) return;
    // Stored before the selection is checked, because `accounts` and `accountsOf` below compute
    // from these lists.
    lists.value = { accounts: known, bindings, conversations };
    const fits = accounts.value.length > 0;
    const other = CHANNEL_PLATFORMS.find(({ value }) => accountsOf(value).length > 0);
    // The platform changes only when it has no account left and another one has. Otherwise a
    // chosen account that is still there stays, and a vanished one gives way to the first, or to
    // '' when there is none.
    if (!fits && other) choosePlatform(other.value);
    else if (!account.value) accountId.value = accounts.value[0]?.id ?? '';
  }

  // The platform has to be set before the account, as `accounts` depends on it. Choosing the same
  // platform again keeps the keyword but still returns to the first account.
  function choosePlatform(wanted: ChannelPlatform) {
    if (platform.value !== wanted) keyword.value = '';
    platform.value = wanted;
    accountId.value = accounts.value[0]?.id ?? '';
  }

  /** It may be newer than the lists. */
  async function seek(
    conversationId: string,
    fits: (conversation: Conversation) => boolean = () => true,
  ): Promise<Conversation | undefined> {
    const find = () =>
      lists.value.conversations.find((one) => one.id === conversationId && fits(one));
    const known = find();
    if (known) return known;
    // The result is not looked at: whatever came of the renewal, the lists as they now stand are
    // searched once more.
    await renew();
    return find();
  }

  /** An application serves its account. */
  function isServed({ channelAccountId, platform: place }: Conversation): boolean {
    return accountsOf(place).some(({ id }) => id === channelAccountId);
  }

  /** Has the list show it, whatever it showed before. */
  function show(conversation: Conversation) {
    platform.value = conversation.platform;
    accountId.value = conversation.channelAccountId;
    // The keyword goes only if it hides the conversation. The comparison is by identity, so an
    // object that is no longer in the lists, such as one replaced by `change`, clears it too.
    if (!visible.value.includes(conversation)) keyword.value = '';
  }

  // Builds new objects up to the root, because a shallowRef reacts only when its value is
  // replaced. An unknown id changes no conversation.
  function change(conversationId: string, changes: Partial<Conversation>) {
    const conversations = lists.value.conversations.map((conversation) =>
      conversation.id === conversationId ? { ...conversation, ...changes } : conversation,
    );
    lists.value = { ...lists.value, conversations };
  }
}
