/*
 * Searches linked records page by page until one is chosen. `pick` starts from a cleared state and
 * loads the first page, `turnTo` loads a page for the current keyword, and `choose` reports the
 * record and clears. One step carries the loads, and an answer that is no longer current leaves
 * rows and total as they are.
 */
import { reactive, ref, shallowRef } from 'vue';

import { failingWith } from '@/api/failure-text';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { listHrChoicesApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { DIALOG_PAGE_SIZE } from '@/records/dialog-pages';
import { useStep } from '@/records/use-step';

import type { LinkWish } from './hr-links';

/** Finds a record that another one may name. It lies over what asked for it, which stays. */
export function useRecordPicker(base: HrRecordKind) {
  const wish = shallowRef<LinkWish>();
  const query = reactive({ keyword: '', page: 1 });
  const rows = shallowRef<readonly HrRecord[]>([]);
  const total = ref(0);
  const step = useStep({ describe: failingWith('关联记录未加载，请先核对关联档案和权限。') });

  return {
    choose,
    clear,
    failure: step.failure,
    loading: step.busy,
    pick,
    query,
    rows,
    total,
    turnTo,
    wish,
  };

  function clear() {
    step.stop();
    wish.value = undefined;
    rows.value = [];
    total.value = 0;
    Object.assign(query, { keyword: '', page: 1 });
  }

  function pick(next: LinkWish): Promise<unknown> {
    clear();
    wish.value = next;
    return turnTo(1);
  }

  function turnTo(page: number): Promise<unknown> {
    // Read before the request, so the kind cannot change under it. After `clear` there is no wish,
    // and turning a page resolves without asking the service.
    const target = wish.value?.kind;
    if (!target) return Promise.resolve();
    query.page = page;
    const asked = { keyword: query.keyword.trim(), page, size: DIALOG_PAGE_SIZE };
    return step.start(async (isCurrent) => {
      const found = await listHrChoicesApi(base, target, asked);
      if (!isCurrent()) return;
      rows.value = found.items;
      total.value = found.total;
    });
  }

  function choose(record: HrRecord) {
    // Has to come before `clear`, which forgets the wish and its callback.
    wish.value?.onChosen(record);
    clear();
  }
}
