import { shallowRef } from 'vue';
import type { InjectionKey, Ref, ShallowRef } from 'vue';

export interface RowAction {
  danger?: boolean;
  disabled?: boolean;
  /** Why it is disabled, or what it does. */
  hint?: string;
  key: string;
  label: string;
  /** Of a button that stays on: whether it is. */
  pressed?: boolean;
}

interface RowMenuRequest {
  anchor: HTMLElement;
  items: readonly RowAction[];
  select: (key: string) => void;
}

/** One menu serves all rows of a table; a row opens it at its own button. */
export interface RowMenu {
  close: () => void;
  open: (request: RowMenuRequest) => void;
  readonly request: Readonly<ShallowRef<null | RowMenuRequest>>;
}

/** Whether a row shows only its first action, the others in its menu. */
export const ROW_FOLD_KEY: InjectionKey<Readonly<Ref<boolean>>> = Symbol('row fold');
export const ROW_MENU_KEY: InjectionKey<RowMenu> = Symbol('row menu');

export function createRowMenu(): RowMenu {
  const request = shallowRef<null | RowMenuRequest>(null);
  const close = () => {
    request.value?.anchor.setAttribute('aria-expanded', 'false');
    request.value = null;
  };
  return {
    close,
    open: (next) => {
      close();
      next.anchor.setAttribute('aria-expanded', 'true');
      request.value = next;
    },
    request,
  };
}
