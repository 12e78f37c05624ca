import { onBeforeUnmount, ref, shallowRef, watch } from 'vue';
import { useRoute } from 'vue-router';

import { createTurns } from '@/shared/late-answers';

import { describePublicReadFailure } from './public-cards';
import type { PublicResultCard } from './public-cards';

/** What the token in the address opens; another one there starts over. */
export function usePublishedPage<Content>(options: {
  /** Shown for a token that cannot be one */
  incomplete: PublicResultCard;
  isToken: (token: string) => boolean;
  onLeave: () => void;
  onOpened: () => void;
  read: (token: string) => Promise<Content>;
  /** The token of the fragment as it stands in the address */
  tokenOf?: (fragment: string) => string;
}) {
  const { tokenOf = (fragment) => fragment } = options;
  const route = useRoute();
  const { path } = route;
  const content = shallowRef<Content>();
  const loading = ref(true);
  const failure = shallowRef<PublicResultCard>();
  const token = ref('');
  const turns = createTurns();

  // The route's own `hash` is decoded already, which a token would not survive.
  watch(
    () => (route.path === path ? route.fullPath.split('#').slice(1).join('#') : undefined),
    (fragment) => fragment !== undefined && void open(tokenOf(fragment)),
    { immediate: true },
  );
  onBeforeUnmount(leave);

  return { content, failure, loading, retry: () => open(token.value), token };

  async function open(next: string): Promise<void> {
    leave();
    token.value = next;
    if (!options.isToken(next)) {
      loading.value = false;
      failure.value = options.incomplete;
      return;
    }
    loading.value = true;
    const isCurrent = turns.current();
    try {
      const answer = await options.read(next);
      if (!isCurrent()) return;
      content.value = answer;
      options.onOpened();
    } catch (error) {
      if (isCurrent()) failure.value = describePublicReadFailure(error);
    } finally {
      if (isCurrent()) loading.value = false;
    }
  }

  function leave() {
    turns.end();
    content.value = undefined;
    failure.value = undefined;
    options.onLeave();
  }
}
