import { onScopeDispose } from 'vue';

const ANSWERS = 'button[type="submit"], .ant-btn-primary';

/** What is pressed twice by habit answers once: by the second press the first may have been saved. */
export function useDoubleClicks(): void {
  document.addEventListener('click', dropSecond, true);
  onScopeDispose(() => document.removeEventListener('click', dropSecond, true));
}

function dropSecond(event: MouseEvent) {
  const { detail, target } = event;
  if (detail < 2 || !(target instanceof Element) || !target.closest(ANSWERS)) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}
