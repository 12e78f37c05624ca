import { reactive, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { listChannelOperationsApi } from '@/api/channels/channel-operations';
import type {
  ChannelOperationsPage,
  ChannelOperationsQuery,
} from '@/api/channels/channel-operations';
import type { ChannelPlatform } from '@/api/channels/channel-management';
import { onReturn, onWindowReturn } from '@/framework/kept-page';
import { getSessionTenant } from '@/framework/session/palisk-session';
import { useStep } from '@/records/use-step';

import { matchesOperationsQuery } from './queue-rules';

/** The conversations of one account that wait for somebody, page by page. */
export function useOperationsQueue(place: {
  accountId: Readonly<Ref<string>>;
  platform: Readonly<Ref<ChannelPlatform>>;
}) {
  const page = shallowRef<ChannelOperationsPage>();
  const query = shallowRef(firstQuery());
  const form = reactive({ assignment: query.value.assignment, keyword: '' });
  const reads = useStep({ describe: () => '接待队列加载失败，请核对权限和网络后刷新。' });

  watch([place.accountId, place.platform], reset, { immediate: true });
  onReturn(() => void load(reads.renew));
  onWindowReturn(() => void load(reads.renew));

  return {
    ask: (change: Partial<ChannelOperationsQuery>) => {
      query.value = { ...query.value, offset: 0, ...change };
      return load();
    },
    failure: reads.failure,
    form,
    load: () => load(),
    loading: reads.busy,
    page,
    query,
  };

  function firstQuery(): ChannelOperationsQuery {
    return {
      accountId: place.accountId.value,
      assignment: 'ALL',
      keyword: '',
      limit: 20,
      offset: 0,
      platform: place.platform.value,
      view: 'ALL',
    };
  }

  function reset() {
    reads.stop();
    page.value = undefined;
    query.value = firstQuery();
    Object.assign(form, { assignment: 'ALL', keyword: '' });
    void load();
  }

  async function load(read = reads.start): Promise<void> {
    const { value: asked } = query;
    const tenant = getSessionTenant() ?? '';
    if (!asked.accountId || !tenant) return;
    const done = await read(async (isCurrent) => {
      const answer = await listChannelOperationsApi(asked);
      if (!matchesOperationsQuery(answer, asked, tenant)) {
        throw new Error('Queue response scope mismatch');
      }
      if (isCurrent()) page.value = answer;
    });
    if (!done && reads.failure.value) page.value = undefined;
  }
}
