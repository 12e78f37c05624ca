let bar: HTMLElement | undefined;

/** Shows a thin bar at the upper edge that creeps on until it is finished. */
export function startProgress(): void {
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
