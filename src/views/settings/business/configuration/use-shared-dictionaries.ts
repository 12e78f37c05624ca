/*
 * Searches the shared dictionaries and starts a new draft entry from a chosen one. `search` and
 * `choose` both go through `run`, which lets one request run at a time and shows a failure on the
 * page and in the dialog. A choice only fills the entry editor; the draft changes when that editor
 * saves.
 */
import { ref, shallowRef, watch } from 'vue';

import {
  getSharedDictionaryOptionsApi,
  listSharedDictionariesApi,
  type SharedDictionary,
} from '@/api/configuration/tenant-configuration';
import { sharedDictionaryKey } from '@/shared/configuration-rules';

import type { Configuration } from './use-configuration';
import type { EntryEditor } from './use-entry-editor';

export type SharedDictionaries = ReturnType<typeof useSharedDictionaries>;

/** Dictionaries of the user centre; the draft takes a copy of one. */
export function useSharedDictionaries(options: {
  configuration: () => Configuration;
  editor: () => EntryEditor;
}) {
  const open = ref(false);
  const keyword = ref('');
  const running = ref(false);
  /** What went wrong, beside the page's own alert, which lies behind the dialog. */
  const failure = ref('');
  const results = shallowRef<readonly SharedDictionary[]>([]);

  // What went wrong in the dialog goes with it; what the page tells at the same time stays.
  watch(open, closed, { flush: 'sync' });

  return { choose, failure, forget, keyword, open, results, running, search, stop };

  function closed(isOpen: boolean) {
    const { error } = options.configuration();
    // Equal texts mean that the page's error came from this dialog; a different one was set
    // elsewhere and is kept.
    if (!isOpen && error.value === failure.value) error.value = '';
  }

  function search() {
    return run(async (isCurrent) => {
      const found = await listSharedDictionariesApi(keyword.value.trim());
      if (!isCurrent()) return;
      results.value = found;
      open.value = true;
    });
  }

  function choose({ label, type }: SharedDictionary) {
    const { configuration, error, mayManage } = options.configuration();
    if (!mayManage.value) return;
    return run(async (isCurrent) => {
      const copied = await getSharedDictionaryOptionsApi(type);
      if (!isCurrent()) return;
      const key = sharedDictionaryKey(type);
      // A dictionary already in the draft is not opened again; the dialog stays open and shows
      // why.
      if (configuration.value?.draft.dictionaries.some((known) => known.key === key)) {
        error.value = '草稿已含此共享字典快照，请编辑已有字典，不会重复新增。';
        failure.value = error.value;
        return;
      }
      const reason = `选用共享字典 ${type} 当前选项快照`;
      options.editor().show(-1, true, { key, label, options: copied, reason });
      open.value = false;
    });
  }

  async function run(step: (isCurrent: () => boolean) => Promise<void>) {
    const { busy, current, error, report } = options.configuration();
    if (running.value || busy.value) return;
    const isCurrent = current();
    running.value = true;
    failure.value = '';
    try {
      await step(isCurrent);
    } catch (reason) {
      if (!isCurrent()) return;
      report(reason);
      // `report` runs first because the dialog's text is copied from the page's error.
      failure.value = error.value;
    } finally {
      // Once the turn is over, `running` may already belong to a newer request, so a late one
      // leaves it alone. `stop` is what resets it in that case.
      if (isCurrent()) running.value = false;
    }
  }

  /** Its requests under way no longer count. */
  function stop() {
    running.value = false;
  }

  function forget() {
    stop();
    results.value = [];
    open.value = false;
  }
}
