/**
 * Enter opens a closed list of choices, as the space bar does. The control kit would open it and
 * choose its first entry with one and the same press.
 */
export function openListsByEnter(): void {
  document.addEventListener('keydown', openOnly, true);
}

function openOnly(event: KeyboardEvent): void {
  const { isComposing, key, repeat, target } = event;
  if (key !== 'Enter' || isComposing || !(target instanceof Element)) return;
  if (!target.matches('.ant-select [role="combobox"]')) return;
  const closed = target.getAttribute('aria-expanded') !== 'true';
  if (!closed && !repeat) return;
  event.preventDefault();
  event.stopPropagation();
  if (repeat) return;
  const space = { bubbles: true, cancelable: true, code: 'Space', key: ' ', keyCode: 32 };
  target.dispatchEvent(new KeyboardEvent('keydown', space));
}
