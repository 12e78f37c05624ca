import { preferences } from './preferences';

/** A quick page shows no bar at all; drawing one would only keep it waiting. */
const QUICK = 250;

let bar: HTMLElement | undefined;
let due: ReturnType<typeof setTimeout> | undefined;
let waits = 0;

/** Shows a thin bar at the upper edge that creeps on until it is finished. */
export function startProgress(): void {
  if (preferences.transition.progress) due ??= setTimeout(show, QUICK);
}

function show(): void {
  if (!bar) {
    bar = document.createElement('div');
    bar.className = 'crm-progress';
    bar.setAttribute('aria-hidden', 'true');
    document.body.append(bar);
  }
  delete bar.dataset.state;
  // Drawn empty first: it creeps from its beginning, also the next time.
  void bar.offsetWidth;
  bar.dataset.state = 'running';
}

export function finishProgress(): void {
  clearTimeout(due);
  due = undefined;
  if (bar?.dataset.state === 'running') bar.dataset.state = 'done';
}

/** Shows it as long as a click waits for something. */
export async function progressDuring<T>(wait: Promise<T>): Promise<T> {
  waits += 1;
  startProgress();
  try {
    return await wait;
  } finally {
    waits -= 1;
    if (waits === 0) finishProgress();
  }
}
