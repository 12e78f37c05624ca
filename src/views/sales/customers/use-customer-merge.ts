/*
 * Finds the customer to merge into and previews the merge. Typing leads to a delayed search that
 * fills the targets; choosing one writes it to the shared inputs, and a preview is then loaded for
 * that pair. Searches and previews each have turns, so that an answer overtaken by a newer
 * request, a new choice or a clear is dropped.
 */
import { onScopeDispose, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { describeRecordReadFailure } from '@/api/failures/record-failure';
import {
  listCustomerRecordsApi,
  previewCustomerRecordMergeApi,
} from '@/api/sales/customer-records';
import type {
  Customer,
  CustomerRecord,
  CustomerRecordMergePreview,
} from '@/api/sales/customer-records';
import { cutText } from '@/shared/cut-text';
import { createTurns } from '@/shared/late-answers';
import type { PageWork } from '@/records/desktop/use-page-work';

import type { ActionInputs } from './customer-actions';

const MAX_TARGETS = 100;
const TYPING_PAUSE = 250;

/** The customer that another one is merged into, and what that would move. */
export function useCustomerMerge(options: {
  inputs: ActionInputs;
  record: Readonly<Ref<CustomerRecord | undefined>>;
  work: PageWork;
}) {
  const { inputs, record, work } = options;
  // Searches and previews take turns apart from each other, so typing does not discard a preview
  // under way.
  const searches = createTurns();
  const previews = createTurns();
  const targets = shallowRef<readonly Customer[]>([]);
  const searching = ref(false);
  const preview = shallowRef<CustomerRecordMergePreview>();
  let typing: ReturnType<typeof setTimeout> | undefined;
  // A pause still running would otherwise start a search after the component has gone.
  onScopeDispose(() => clearTimeout(typing));

  return { choose, clear, loadPreview, preview, readTargets, search, searching, targets };

  function clear() {
    clearTimeout(typing);
    searches.end();
    previews.end();
    targets.value = [];
    searching.value = false;
    preview.value = undefined;
  }

  async function readTargets(keyword = '') {
    const isCurrent = searches.begin();
    // An empty keyword spreads to nothing, so the query then has no keyword key at all.
    const query = { scope: 'ACCESSIBLE', ...(keyword && { keyword }) } as const;
    const { items } = await listCustomerRecordsApi(query, 1, MAX_TARGETS);
    if (!isCurrent()) return;
    // Customers in the pool and the customer being merged are no targets.
    targets.value = items
      .filter(({ customer, inPool }) => !inPool && customer.id !== record.value?.customer.id)
      .map(({ customer }) => customer);
  }

  /** Asks once the typing pauses. */
  function search(text: string) {
    clearTimeout(typing);
    // The turn ends at the keystroke and not after the pause, so an answer to the earlier text
    // cannot fill the list in between.
    searches.end();
    searching.value = true;
    typing = setTimeout(async () => {
      const asked = readTargets(cutText(text, 160));
      // readTargets begins its turn before its first await, so the turn asked for here is the one
      // of this very search.
      const isCurrent = searches.current();
      try {
        await asked;
      } catch (error) {
        if (isCurrent()) work.report(describeRecordReadFailure(error));
      } finally {
        if (isCurrent()) searching.value = false;
      }
    }, TYPING_PAUSE);
  }

  /** A preview and its confirmation hold for one target only. */
  function choose(customerId: string) {
    previews.end();
    preview.value = undefined;
    Object.assign(inputs, { mergeConfirmed: false, mergeTargetId: customerId });
  }

  async function loadPreview() {
    const source = record.value?.customer;
    const targetId = inputs.mergeTargetId;
    if (!source || !targetId || work.busy.value || work.blocked.value) return;
    const isLatest = previews.begin();
    await work.read(async (isCurrent) => {
      const answer = await previewCustomerRecordMergeApi(source.id, targetId, source.updatedAt);
      // Both checks are needed: choosing another target ends the preview turn but not the page's
      // read.
      if (isCurrent() && isLatest()) preview.value = answer;
    });
  }
}
