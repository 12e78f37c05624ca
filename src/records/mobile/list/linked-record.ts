import type { PageTools } from '@/records/use-page-tools';

import type { ListCondition } from './list-conditions';
import { isRecordId } from './use-record-links';

// A list that only shows its records cannot open the one that a link names: it shows that one alone.
// useRecordList({ asked: askedRecord(page, defaults), conditions: [recordCondition()], defaults, … })

export function askedRecord<F extends { id: string }>(
  page: Pick<PageTools, 'route' | 'single'>,
  defaults: () => F,
  {
    key = 'entityId',
    kind,
  }: {
    /** In which the address names the record */
    key?: string;
    /** Where the lists of several kinds share a page */
    kind?: string;
  } = {},
) {
  return {
    keys: [key, 'kind'],
    onApply: () => undefined,
    read(): F | undefined {
      const { query } = page.route;
      const id = page.single(query[key]);
      const isMeant = isRecordId(id) && (!kind || query.kind === kind);
      return isMeant ? { ...defaults(), id } : undefined;
    },
  };
}

export function recordCondition<F extends { id: string }>(): ListCondition<F> {
  return {
    chip: ({ id }) =>
      id ? { key: 'id', label: '指定记录', remove: (rest) => ({ ...rest, id: '' }) } : undefined,
    key: 'id',
  };
}
