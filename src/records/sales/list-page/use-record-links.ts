import { onMounted, ref, watch } from 'vue';
import type { LocationQuery } from 'vue-router';

import type { SalesPageTools } from '../use-sales-page';

/** Links to a list page that open one of its records, or a new one. */
export function useRecordLinks(options: {
  /** Whether the right to create is known by now */
  createKnown?: () => boolean;
  /** Query keys of such links; they leave the address once read. */
  keys: readonly string[];
  onCreate?: () => void;
  onRecord: (id: string) => void;
  page: SalesPageTools;
  recordId: (query: LocationQuery) => unknown;
}): void {
  const { createKnown = () => true, keys, onCreate, page } = options;
  const createAsked = ref(false);

  onMounted(follow);
  watch(
    keys.map((key) => () => page.route.query[key]),
    follow,
  );
  watch(
    () => createAsked.value && createKnown(),
    (due) => {
      if (!due) return;
      createAsked.value = false;
      onCreate?.();
    },
  );

  function follow() {
    if (!page.onThisPage()) return;
    const { query } = page.route;
    const id = page.single(options.recordId(query));
    if (/^[\da-f-]{8,}$/i.test(id)) options.onRecord(id);
    if (query.action === 'create') createAsked.value = true;
    void page.dropQuery(keys);
  }
}
