import { h, inject } from 'vue';
import type { VNode } from 'vue';

import CrmRowMenu from './CrmRowMenu.vue';
import './row-buttons.css';
import { ROW_FOLD_KEY, ROW_MENU_KEY } from './row-menu';
import type { RowAction, RowMenu } from './row-menu';

interface RowButtons {
  /** Shown as buttons; the first is the usual one. */
  actions: readonly RowAction[];
  disabled?: boolean;
  /** Unless the list around it has one */
  menu?: RowMenu;
  /** Shown in the menu "更多". */
  more?: readonly RowAction[];
  select: (key: string) => void;
}

/**
 * The buttons of a row, as `CrmRowActions` shows them. Marked as disabled instead of being so: a
 * button that turns itself off must keep the focus. Long lists draw them with this function, to be
 * called while drawing: a component for each row would take longer than its buttons.
 */
export function rowButtons({ actions, disabled, more = [], select, ...own }: RowButtons): VNode {
  const menu = own.menu ?? inject(ROW_MENU_KEY);
  // A menu of one takes as much room as what it would hide.
  const folds = inject(ROW_FOLD_KEY, undefined)?.value && actions.length + more.length > 2;
  const shown = folds ? actions.slice(0, 1) : actions;
  const listed = [...actions.slice(shown.length), ...more];
  const locked = disabled || listed.every((action) => action.disabled);

  return h('div', { class: 'crm-row-actions' }, [
    ...shown.map((action) => {
      const off = disabled || action.disabled || undefined;
      return h(
        'button',
        {
          'aria-disabled': off,
          'aria-pressed': action.pressed,
          'data-crm-tip': action.hint,
          'data-danger': action.danger || undefined,
          key: action.key,
          onClick: () => off || select(action.key),
          type: 'button',
        },
        action.label,
      );
    }),
    listed.length > 0 &&
      h(
        'button',
        {
          'aria-disabled': locked || undefined,
          'aria-expanded': 'false',
          'aria-haspopup': 'menu',
          class: 'crm-row-actions__more',
          key: '更多',
          onClick: openMenu,
          type: 'button',
        },
        '更多',
      ),
    own.menu && h(CrmRowMenu, { menu: own.menu }),
  ]);

  function openMenu({ currentTarget: anchor }: MouseEvent) {
    if (!menu || locked || !(anchor instanceof HTMLElement)) return;
    if (menu.request.value?.anchor === anchor) menu.close();
    else menu.open({ anchor, items: listed, select });
  }
}
