/** A day of a month and what is on it. */
export interface MonthDay {
  /** `YYYY-MM-DD` */
  day: string;
  /** The whole in words, for screen readers. */
  label: string;
  titles: readonly {
    /** Called off */
    off?: boolean;
    text: string;
  }[];
}

/** Arrows move the focus among the days of a month, or the months of a year. */
export function moveInGrid(event: KeyboardEvent, columns: number): void {
  const steps: Readonly<Record<string, number>> = {
    ArrowDown: columns,
    ArrowLeft: -1,
    ArrowRight: 1,
    ArrowUp: -columns,
  };
  const step = steps[event.key];
  const grid = event.currentTarget;
  if (!step || event.altKey || event.metaKey || !(grid instanceof HTMLElement)) return;
  event.preventDefault();
  const buttons = [...grid.querySelectorAll('button')];
  buttons[buttons.findIndex((button) => button === event.target) + step]?.focus();
}
