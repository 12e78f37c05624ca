/*
 * Gives the shell the header that fits the moment: the page's own with a few additions, or the one
 * for a batch selection. The choice sits in a getter that reads `batch.active`, and both versions
 * are built from the page's current chrome.
 */
import { batchSelectionTitle, useMobileChrome, type MobileChrome } from '@/shell/mobile-chrome';

import { BATCH_SELECTION_NOTE, batchSelectAllButton } from './batch-selection';
import type { ListBatch } from './use-list-batch';
import type { MobileListController } from './use-mobile-list';

/** The page's own header, or that of the batch selection. */
export function useListChrome<T, F extends object>(options: {
  batch: ListBatch<T>;
  chrome: () => MobileChrome;
  /** The empty state shows the create button in place of the header. */
  createInEmpty: () => boolean;
  list: MobileListController<T, F>;
  subject: () => string;
}): void {
  const { batch, list } = options;
  useMobileChrome(() => (batch.active.value ? batchChrome() : pageChrome()));

  function pageChrome(): MobileChrome {
    const chrome = options.chrome();
    // While batch mode is available, its entry goes first and a page entry with the same key is
    // dropped, so it appears once. Otherwise the page's entries pass unchanged.
    const items = chrome.menuItems ?? [];
    return {
      ...chrome,
      create: chrome.create && { ...chrome.create, hidden: options.createInEmpty() },
      menuItems: batch.available.value
        ? [
            { icon: 'todo', key: 'batch-select', label: '批量选择', onSelect: batch.enter },
            ...items.filter((item) => item.key !== 'batch-select'),
          ]
        : items,
      onRefresh: chrome.onRefresh ?? list.reload,
    };
  }

  function batchChrome(): MobileChrome {
    // Only these two fields of the page's chrome carry over into the selection header.
    const { info, infoAttention } = options.chrome();
    const { allSelected, count } = list.selection;
    const loaded = list.loader.state.items.length;
    // Serves both as the `batch` field and as the source of the title, so the two show the same
    // count.
    const selected = {
      count: count.value,
      note: BATCH_SELECTION_NOTE,
      onClose: batch.leave,
      selectAll: {
        ...batchSelectAllButton(allSelected.value, loaded),
        disabled: loaded === 0 || batch.runningKey.value !== undefined,
        onClick: batch.toggleAll,
      },
      subject: options.subject(),
    };
    return {
      batch: selected,
      info,
      infoAttention,
      replaceTabbar: true,
      showMore: false,
      title: batchSelectionTitle(selected),
    };
  }
}
