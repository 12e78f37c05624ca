import { computed, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { answered } from '@/api/answered';
import {
  channelOAuthConfigurationApi,
  listChannelBindingsApi,
} from '@/api/channels/channel-management';
import type { ChannelBinding, ChannelOAuthConfiguration } from '@/api/channels/channel-management';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { useHeldList } from '@/records/use-held-list';
import { useStep } from '@/records/use-step';

import { describeChannelRead } from '@/records/channels/channel-failures';
import { emptyBindingFilters, filterChannelBindings } from './binding-texts';

export type BindingList = ReturnType<typeof useBindingList>;

const NO_AUTHORISATION: ChannelOAuthConfiguration = {
  callbackUrl: '',
  configured: false,
  guide: '网站授权需部署公网HTTPS回调并在官方后台登记。',
};

/** Every application that the user may see, and how websites are authorised. */
export function useBindingList() {
  const bindings = shallowRef<readonly ChannelBinding[]>([]);
  const oauth = shallowRef(NO_AUTHORISATION);
  const known = ref(false);
  const reads = useStep({ describe: describeChannelRead });
  const list = useHeldList({
    emptyFilters: emptyBindingFilters,
    matches: filterChannelBindings,
    records: () => bindings.value,
  });
  useLastingPage();
  onReturn(() => void reads.renew(read));
  void load();

  return {
    ...list,
    bindings,
    latest,
    /** Earlier applications stay in view when they cannot be read again. */
    failed: computed(() => !known.value && !reads.busy.value),
    failure: reads.failure,
    load,
    loading: reads.busy,
    oauth,
    put,
    /** Below whatever is open; true when all is up to date. */
    reread: () => reads.renew(read),
  };

  function load(): Promise<boolean> {
    return reads.start(read);
  }

  async function read(isCurrent: () => boolean) {
    await Promise.all([
      answered(listChannelBindingsApi(), Array.isArray).then((answer) => {
        if (!isCurrent()) return;
        bindings.value = answer;
        known.value = true;
      }),
      answered(channelOAuthConfigurationApi(), ({ configured }) => configured !== undefined).then(
        (answer) => {
          if (isCurrent()) oauth.value = answer;
        },
      ),
    ]);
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
