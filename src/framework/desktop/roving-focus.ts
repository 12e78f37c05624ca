const steps: Record<string, (index: number, count: number) => number> = {
  ArrowDown: (index, count) => (index + 1) % count,
  ArrowUp: (index, count) => (index - 1 + count) % count,
  End: (_, count) => count - 1,
  Home: () => 0,
};

/** Lets arrows, Home and End move the focus among the links and buttons of a list. */
export function moveFocus(event: KeyboardEvent): void {
  const step = steps[event.key];
  const list = event.currentTarget as HTMLElement;
  const entries = [...list.querySelectorAll<HTMLElement>('a, button')];
  const index = entries.indexOf(event.target as HTMLElement);
  if (!step || index < 0) return;
  event.preventDefault();
  entries[step(index, entries.length)]?.focus();
}
