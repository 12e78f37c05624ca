/*
 * Wires the configuration, its editor, the list, shared dictionaries and the published version
 * into one page state. The parts need each other, so the earlier ones get the configuration
 * through a function and the configuration reports back through callbacks.
 */
import { computed, ref, watch } from 'vue';

import type { EntryKind } from './entry-rows';
import { useConfiguration, type Configuration } from './use-configuration';
import { useEntryEditor } from './use-entry-editor';
import { useEntryList } from './use-entry-list';
import { usePublishedVersion } from './use-published-version';
import { useSharedDictionaries } from './use-shared-dictionaries';

export type BusinessConfigurationPage = ReturnType<typeof useBusinessConfiguration>;

/** The tabs that work on the configuration itself. */
export type WorkTab = 'history' | EntryKind;

/** The configuration with everything that is open on it: lists, the editor and the dialogs. */
export function useBusinessConfiguration() {
  const tab = ref<WorkTab>('fields');
  const helpTab = ref('general');

  // The constant is assigned further down; calling this function before then would throw.
  const later = { configuration: (): Configuration => configuration };
  // The history tab has no kind of its own, so the last one stays: going from `teams` to `history`
  // still gives `teams`.
  const kind = computed((before?: EntryKind) =>
    tab.value === 'history' ? (before ?? 'fields') : tab.value,
  );
  const editor = useEntryEditor({ ...later, kind: () => kind.value });
  const shared = useSharedDictionaries({ ...later, editor: () => editor });
  const version = usePublishedVersion(later);
  // The first load starts in this call and runs `onSettled`, so `editor` and `shared` must exist
  // by now.
  const configuration = useConfiguration({
    isEditing: () => editor.open.value,
    onForget() {
      shared.forget();
      version.open.value = false;
    },
    onRenewed: editor.renew,
    onSettled() {
      editor.close();
      shared.stop();
    },
  });
  const list = useEntryList({ configuration, kind: () => kind.value });
  watch(tab, () => {
    list.resetFilters();
    editor.close();
  });

  return { configuration, editor, helpTab, list, shared, tab, version };
}
