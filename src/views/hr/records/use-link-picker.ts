/*
 * Ties the shared record picker to one wish at a time: `pick` keeps what is sought and whom to
 * tell, the search takes the kind from it, and `choose` hands the record over. Without a wish the
 * search answers with an empty page and sends no request.
 */
import { shallowRef } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import type { HrRecordKind } from '@/api/hr/record-kinds';
import { listHrChoicesApi } from '@/api/hr/records';
import type { HrRecord } from '@/api/hr/records';
import { useRecordPicker } from '@/records/desktop/use-record-picker';

import type { LinkWish } from './hr-links';

/** Finds a record that another one may name. */
export function useLinkPicker(base: HrRecordKind) {
  const wish = shallowRef<LinkWish>();
  const picker = useRecordPicker<HrRecord>({
    describe: failingWith('关联记录未加载，请先核对关联档案和权限。'),
    find: async (asked) =>
      wish.value ? listHrChoicesApi(base, wish.value.kind, asked) : { items: [], total: 0 },
  });

  return { ...picker, choose, pick, wish };

  function pick(next: LinkWish): Promise<boolean> {
    // Set before the picker starts, because its search reads the kind from here.
    wish.value = next;
    picker.query.keyword = next.keyword ?? '';
    return picker.start();
  }

  function choose(record: HrRecord) {
    wish.value?.onChosen(record);
    picker.clear();
  }
}
