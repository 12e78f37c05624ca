import { preferences } from './preferences';

let bar: HTMLElement | undefined;
let waits = 0;

/** Shows a thin bar at the upper edge that creeps on until it is finished. */
export function startProgress(): void {
  if (!preferences.transition.progress) return;
  if (!bar) {
    bar = document.createElement('div');
    bar.className = 'crm-progress';
    bar.setAttribute('aria-hidden', 'true');
    document.body.append(bar);
  }
  bar.dataset.state = 'running';
}

export function finishProgress(): void {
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
