import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { answered } from '@/api/failures/answered';
import {
  channelOAuthConfigurationApi,
  listChannelAccountsApi,
  listChannelBindingsApi,
} from '@/api/channels/channel-management';
import type {
  ChannelAccount,
  ChannelBinding,
  ChannelOAuthConfiguration,
} from '@/api/channels/channel-management';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { onReturn, onWindowReturn, useLastingPage } from '@/framework/kept-page';
import { useHeldList } from '@/records/desktop/use-held-list';
import { useStep } from '@/records/use-step';

import { describeChannelRead } from '@/records/channels/channel-failures';
import { emptyBindingFilters, filterChannelBindings } from './binding-texts';

export type BindingList = ReturnType<typeof useBindingList>;

/** Every application that the user may see, and how websites are authorised. */
export function useBindingList() {
  const bindings = shallowRef<readonly ChannelBinding[]>([]);
  /** What works on each account at the moment */
  const accounts = shallowRef<readonly ChannelAccount[]>([]);
  const oauth = shallowRef<ChannelOAuthConfiguration>();
  const known = ref(false);
  const reads = useStep({ describe: describeChannelRead });
  const oauthReads = useStep({ describe: describeChannelRead });
  const list = useHeldList({
    emptyFilters: emptyBindingFilters,
    matches: filterChannelBindings,
    records: () => bindings.value,
  });
  useLastingPage();
  onReturn(() => void reread());
  onWindowReturn(() => void reread());
  void load();

  return {
    ...list,
    accounts,
    bindings,
    latest,
    /** Earlier applications stay in view when they cannot be read again. */
    failed: computed(() => !known.value && !reads.busy.value),
    failure: reads.failure,
    load,
    loading: reads.busy,
    loadOauth,
    oauth,
    oauthFailure: oauthReads.failure,
    put,
    reread,
  };

  function load(): Promise<boolean> {
    void loadOauth();
    return reads.start(read);
  }

  /** Below whatever is open; true when all is up to date. */
  function reread(): Promise<boolean> {
    void oauthReads.renew(readOauth);
    return reads.renew(read);
  }

  async function read(isCurrent: () => boolean) {
    const [answer, working] = await Promise.all([
      answered(listChannelBindingsApi(), Array.isArray),
      // The list stands without them.
      answered(listChannelAccountsApi(CRM_TAKEOVER_CONFIG), Array.isArray).catch(() => []),
    ]);
    if (!isCurrent()) return;
    bindings.value = answer;
    accounts.value = working;
    known.value = true;
  }

  function loadOauth(): Promise<boolean> {
    return oauthReads.start(readOauth);
  }

  async function readOauth(isCurrent: () => boolean) {
    const answer = await answered(
      channelOAuthConfigurationApi(),
      ({ configured }) => configured !== undefined,
    );
    if (isCurrent()) oauth.value = answer;
  }

  /** An open application as it is now, also when it changes below what is typed. */
  function latest(bindingId: Readonly<Ref<string>>) {
    return computed<ChannelBinding | undefined>((last) => {
      const found = bindings.value.find(({ id }) => id === bindingId.value);
      return found ?? (bindingId.value === last?.id ? last : undefined);
    });
  }

  /** An application as a command has left it. */
  function put(changed: ChannelBinding) {
    const others = bindings.value.filter(({ id }) => id !== changed.id);
    bindings.value =
      others.length === bindings.value.length
        ? [...others, changed]
        : bindings.value.map((binding) => (binding.id === changed.id ? changed : binding));
  }
}
