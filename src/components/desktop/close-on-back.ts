import { onScopeDispose, watch } from 'vue';

import { isMobileLayout } from '@/shell/layout-decision';
import { pushSheet, removeSheet } from '@/shell/sheet-stack';

/** On the phone a press on back closes what stands above the page, not the page. */
export function closeOnBack(
  shown: () => boolean,
  close: () => unknown,
  root: () => HTMLElement | null | undefined,
): void {
  if (!isMobileLayout()) return;
  const id = Symbol('desktop layer');
  const stack = (isShown: boolean) => (isShown ? pushSheet({ close, id, root }) : removeSheet(id));
  watch(shown, (isShown) => void stack(isShown), { immediate: true });
  onScopeDispose(() => removeSheet(id));
}
