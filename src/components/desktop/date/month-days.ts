/** A day of a month and what is on it. */
export interface MonthDay {
  /** `YYYY-MM-DD` */
  day: string;
  /** The whole in words, for screen readers. */
  label: string;
  titles: readonly string[];
}

const STEPS: Readonly<Record<string, number>> = {
  ArrowDown: 7,
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -7,
};

/** Arrows move the focus among the days of a month. */
export function moveByDay(event: KeyboardEvent): void {
  const step = STEPS[event.key];
  const grid = event.currentTarget;
  if (!step || event.altKey || event.metaKey || !(grid instanceof HTMLElement)) return;
  event.preventDefault();
  const days = [...grid.querySelectorAll('button')];
  days[days.findIndex((day) => day === event.target) + step]?.focus();
}
