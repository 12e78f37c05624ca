import { shallowRef } from 'vue';

import { answered } from '@/api/failures/answered';
import { channelDirectoryApi } from '@/api/channels/channel-management';
import type { ChannelDirectoryEntry } from '@/api/channels/channel-management';
import { useUserStore } from '@/framework/stores';
import { useStep } from '@/records/use-step';

import { describeChannelRead } from './channel-failures';

export type ChannelPeople = ReturnType<typeof useChannelPeople>;

/** Colleagues who may manage or view accounts, and their names in the history. */
export function useChannelPeople() {
  const user = useUserStore();
  const entries = shallowRef<readonly ChannelDirectoryEntry[]>([]);
  const step = useStep({ describe: describeChannelRead });

  return {
    failure: step.failure,
    load,
    loading: step.busy,
    /** For the history, which can do without. */
    loadNames: () => step.start(read, () => undefined),
    nameOf,
    options,
  };

  function load(): Promise<boolean> {
    return step.start(read);
  }

  /** To choose from; whoever is chosen is among them, also after leaving. */
  function options(chosen: readonly string[]) {
    const offered = entries.value.filter(({ left }) => !left);
    const ids = new Set([...offered.map(({ id }) => id), ...chosen]);
    return [...ids].map((id) => ({ label: nameOf(id), value: id }));
  }

  async function read(isCurrent: () => boolean) {
    const answer = await answered(channelDirectoryApi(), Array.isArray);
    if (isCurrent()) entries.value = answer;
  }

  function nameOf(userId: string): string {
    const known = entries.value.find(({ id }) => id === userId);
    return known?.name ?? (userId === user.userInfo?.userId ? '当前账号' : '其他办理人');
  }
}
