import type { StartupReport } from './bridge/corvane-shell';

/** Starts the application and waits for its first frame. */
export async function loadBusiness(
  root: HTMLElement | null,
  report: (phase: StartupReport) => void,
): Promise<void> {
  // The icons are drawings in the package's own modules: nothing has to be fetched for them.
  report('business-icons-ready');
  const { started } = await import('@/main');
  await started;
  report('business-entry-ready');
  if (!root) return;
  await waitForChildren(root);
  await new Promise((resolve) => setTimeout(resolve, 0));
  report('business-first-frame');
}

function waitForChildren(root: HTMLElement): Promise<void> {
  if (root.childElementCount > 0) return Promise.resolve();
  return new Promise((resolve) => {
    const observer = new MutationObserver(() => {
      if (root.childElementCount === 0) return;
      observer.disconnect();
      resolve();
    });
    observer.observe(root, { childList: true });
  });
}
