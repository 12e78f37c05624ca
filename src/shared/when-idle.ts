/** Runs something once the page has nothing else to do, soon in any case. */
export function whenIdle(run: () => void): void {
  // Some desktop browsers cannot tell.
  if (typeof requestIdleCallback === 'undefined') setTimeout(run, 200);
  else requestIdleCallback(run, { timeout: 2000 });
}
