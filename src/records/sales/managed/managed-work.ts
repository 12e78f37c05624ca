/*
 * Sets up the page work for managed records: it holds while the list or a record is being read,
 * and its questions name the kind of record.
 */
import { KnownReason, usePageWork } from '../../use-page-work';
import type { PageWork, Reread } from '../../use-page-work';

/** After an open outcome nothing else is written until the list stands again. */
export function useManagedWork(
  options: Pick<
    Parameters<typeof usePageWork>[0],
    'dirty' | 'list' | 'loadPanels' | 'onReset' | 'open'
  > & {
    noun: string;
    reread: Reread;
  },
): PageWork {
  const { noun, reread, ...rest } = options;
  const work: PageWork = usePageWork({
    ...rest,
    holdsWhileListing: true,
    holdsWhileReading: true,
    questions: {
      drop: [`放弃尚未保存的${noun}修改？`],
      leave: [`放弃尚未保存的${noun}修改并离开？`],
    },
    async reread() {
      // While work is blocked the list must load first; if it fails, the known failure is thrown
      // and the record is not reread.
      if (work.blocked.value && !(await rest.list().load())) {
        throw new KnownReason(work.failure.value);
      }
      return reread();
    },
  });
  return work;
}
