/*
 * Searches records by keyword, one page at a time, and holds what the dialog shows: whether it is
 * open, the query, the rows and the total. `start` empties the last result, opens and asks for
 * page 1, while `turnTo` asks for another page with the keyword as it then stands.
 */
import { reactive, ref, shallowRef } from 'vue';

import { DIALOG_PAGE_SIZE } from './dialog-pages';
import { useStep } from '../use-step';

/** Finds one record by words, page by page, shown by `RecordPicker`. What asks for it stays below. */
export function useRecordPicker<R extends object>(options: {
  describe: (error: unknown) => string;
  find: (asked: {
    keyword: string;
    page: number;
    size: number;
  }) => Promise<{ items: readonly R[]; total: number }>;
}) {
  const open = ref(false);
  const query = reactive({ keyword: '', page: 1 });
  const rows = shallowRef<readonly R[]>([]);
  const total = ref(0);
  const { busy: loading, failure, start: read, stop } = useStep(options);

  return { clear, failure, loading, open, query, rows, start, total, turnTo };

  /** What was looked for stays. */
  function clear() {
    stop();
    open.value = false;
    rows.value = [];
    total.value = 0;
  }

  function start(): Promise<boolean> {
    clear();
    open.value = true;
    return turnTo(1);
  }

  function turnTo(page: number): Promise<boolean> {
    query.page = page;
    // Fixed before the read begins, so typing meanwhile does not alter the request.
    const asked = { keyword: query.keyword.trim(), page, size: DIALOG_PAGE_SIZE };
    return read(async (isCurrent) => {
      const found = await options.find(asked);
      // An overtaken answer must not replace newer rows.
      if (!isCurrent()) return;
      rows.value = found.items;
      total.value = found.total;
    });
  }
}
