import { computed, inject, provide } from 'vue';
import type { InjectionKey } from 'vue';

import { VIEW_ACTION } from './records-page';
import type { ListAction } from './records-page';

interface RowActions {
  act: (record: object, key: string) => void;
  of: (record: object) => readonly ListAction[];
}

const ROW_ACTIONS: InjectionKey<RowActions> = Symbol('row actions');

export function provideRowActions(rows: RowActions): void {
  provide(ROW_ACTIONS, rows);
}

/** What is left to do with a record that is being read. A row may have a step in its menu, too. */
export const furtherActions = (actions: readonly ListAction[]): readonly ListAction[] =>
  actions.filter(
    ({ key }, nth) =>
      key !== VIEW_ACTION.key && actions.findIndex((action) => action.key === key) === nth,
  );

/**
 * What the row of the open record offers, for the foot of a drawer that links open: their record
 * need not stand on the page of the list.
 */
export function useRowActions(record: () => object | undefined) {
  const rows = inject(ROW_ACTIONS, undefined);
  return {
    act(key: string): void {
      const open = record();
      if (open) rows?.act(open, key);
    },
    actions: computed(() => {
      const open = record();
      return open && rows ? furtherActions(rows.of(open)) : [];
    }),
  };
}
