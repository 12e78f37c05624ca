/*
 * Sends one keyword to several kinds of records at once and fills each group when its own answer
 * arrives. `submit` aborts the search before, sets up a loading group for each kind and starts
 * them all. A retry repeats a single kind under the same abort controller. Answers to an aborted
 * search are dropped, whether they succeed or fail.
 */
import { computed, onScopeDispose, proxyRefs, ref, shallowRef } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import type {
  MobileGlobalSearchController,
  MobileSearchGroup,
} from '@/components/mobile/global-search';
import { useIdentityKey } from '@/framework/auth/identity-key';

import { useRecentKeywords } from './recent-keywords';
import type { RecordHit, SearchKind } from './search-kinds';

const LONGEST_KEYWORD = 160;

type HitGroup = MobileSearchGroup<RecordHit>;

/** Looks for a name among several kinds of records, each of which answers on its own. */
export function useRecordSearch(
  kinds: readonly SearchKind[],
): MobileGlobalSearchController<RecordHit> {
  const keyword = ref('');
  const groups = shallowRef<readonly HitGroup[]>([]);
  const { clear, recent, remember } = useRecentKeywords(useIdentityKey().value);
  let search = new AbortController();
  onScopeDispose(() => search.abort());

  const total = computed(() => groups.value.reduce((sum, group) => sum + group.total, 0));
  const among = (status: HitGroup['status']) =>
    groups.value.some((group) => group.status === status);

  return proxyRefs({
    clearRecent: clear,
    groups,
    keyword,
    noResult: computed(
      () => keyword.value !== '' && total.value === 0 && !among('loading') && !among('error'),
    ),
    recent,
    retryGroup,
    submit,
    summary: computed(() => {
      // No sum while a group is still loading, since it could yet grow.
      if (among('loading')) return '正在搜索……';
      return total.value > 0 ? `共找到 ${total.value} 条` : '';
    }),
  });

  function submit(wanted: string) {
    search.abort();
    search = new AbortController();
    // Set before the finds start, because they read the keyword from this ref and not from an
    // argument.
    keyword.value = wanted.slice(0, LONGEST_KEYWORD);
    remember(keyword.value);
    groups.value = kinds.map(waiting);
    for (const kind of kinds) void find(kind);
  }

  function retryGroup(key: string) {
    const kind = kinds.find(({ path }) => path === key);
    if (!kind) return;
    put(waiting(kind));
    void find(kind);
  }

  async function find(kind: SearchKind): Promise<void> {
    // Held before waiting: `search` may be a newer controller when the answer comes, and its
    // signal would not tell that this find was given up.
    const { signal } = search;
    try {
      const { hits, total: all } = await kind.find(keyword.value, { signal });
      if (!signal.aborted) put({ ...waiting(kind), items: hits, status: 'ok', total: all });
    } catch (error) {
      const failure = describeMobileReadFailure(error);
      // An abort can itself end up here as an error, and must not mark a group of the newer search
      // as failed.
      if (!signal.aborted) put({ ...waiting(kind), failure, status: 'error' });
    }
  }

  function put(next: HitGroup) {
    // The ref is shallow, so only a new array is noticed. Groups with another key stay the same
    // objects.
    groups.value = groups.value.map((group) => (group.key === next.key ? next : group));
  }
}

const waiting = ({ label, path }: SearchKind): HitGroup => ({
  items: [],
  key: path,
  label,
  status: 'loading',
  total: 0,
});
