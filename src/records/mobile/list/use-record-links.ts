import { onMounted, shallowRef, watch } from 'vue';
import type { LocationQuery } from 'vue-router';

import type { PageTools } from '@/records/use-page-tools';

/** Links to a list page that open one of its records, or a new one. */
export function useRecordLinks(options: {
  /** Whether the right to create is known by now */
  createKnown?: () => boolean;
  /** Query keys of such links; they leave the address once read. */
  keys: readonly string[];
  /** With the address that asked for it */
  onCreate?: (query: LocationQuery) => void;
  /** For a link that shows a record in the list. */
  onFocus?: (id: string) => void;
  onRecord: (id: string) => void;
  page: PageTools;
  recordId: (query: LocationQuery) => unknown;
}): void {
  const { createKnown = () => true, keys, onCreate, page } = options;
  const createAsked = shallowRef<LocationQuery>();

  onMounted(follow);
  watch(
    keys.map((key) => () => page.route.query[key]),
    follow,
  );
  watch(
    () => (createKnown() ? createAsked.value : undefined),
    (asked) => {
      if (!asked) return;
      createAsked.value = undefined;
      onCreate?.(asked);
    },
  );

  function follow() {
    if (!page.onThisPage()) return;
    const { query } = page.route;
    const id = page.single(options.recordId(query));
    if (isRecordId(id)) options.onRecord(id);
    const focusId = page.single(query.focusId);
    if (isRecordId(focusId)) options.onFocus?.(focusId);
    if (query.action === 'create' || query.newFromFollowUp) createAsked.value = query;
    void page.dropQuery(keys);
  }
}

/** Looser than `asUuid`: of a link that lost its end, the record's screen tells that it leads nowhere. */
export const isRecordId = (text: string) => /^[\da-f-]{8,}$/i.test(text);
