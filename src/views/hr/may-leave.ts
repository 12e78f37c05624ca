import type { PageWork } from '@/records/desktop/use-page-work';

/** Whether a list within a page of tabs may go: what is typed in it is asked about first. */
export async function mayLeave(work: Pick<PageWork, 'guarded'>): Promise<boolean> {
  let may = false;
  await work.guarded(() => (may = true));
  return may;
}
