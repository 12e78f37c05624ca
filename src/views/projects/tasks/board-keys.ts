/**
 * The board is one stop of the Tab key. Arrows lead along the steps of a task, to the task above or
 * below it, and from its edge into the next lane.
 */
export function moveOnBoard(event: KeyboardEvent): void {
  const { altKey, ctrlKey, currentTarget: board, key, metaKey, shiftKey, target } = event;
  if (!(board instanceof HTMLElement) || !(target instanceof HTMLElement)) return;
  if (altKey || ctrlKey || metaKey) return;
  const lanes = [...board.querySelectorAll('section')]
    .map((lane) => [...lane.querySelectorAll('article')].map(stepsOf))
    .filter((tasks) => tasks.length > 0);
  const lane = lanes.findIndex((tasks) => tasks.flat().includes(target));
  const tasks = lanes[lane] ?? [];
  const at = tasks.findIndex((steps) => steps.includes(target));
  const steps = tasks[at] ?? [];
  const nth = steps.indexOf(target);
  if (nth < 0) return;
  if (key === 'Tab') {
    // From the edge of the board the key itself leads on, out of it.
    const all = lanes.flat(2);
    (shiftKey ? all[0] : all.at(-1))?.focus({ preventScroll: true });
    return;
  }

  const beside = (next: HTMLElement[][] | undefined) => next?.[Math.min(at, next.length - 1)];
  const down = (next: HTMLElement[] | undefined) => next?.[Math.min(nth, next.length - 1)];
  const ways: Readonly<Record<string, () => HTMLElement | undefined>> = {
    ArrowDown: () => down(tasks[at + 1]),
    ArrowLeft: () => steps[nth - 1] ?? beside(lanes[lane - 1])?.at(-1),
    ArrowRight: () => steps[nth + 1] ?? beside(lanes[lane + 1])?.[0],
    ArrowUp: () => down(tasks[at - 1]),
  };
  const way = ways[key];
  if (!way) return;
  event.preventDefault();
  way()?.focus();
}

const stepsOf = (task: Element) => [...task.querySelectorAll<HTMLElement>('button')];
