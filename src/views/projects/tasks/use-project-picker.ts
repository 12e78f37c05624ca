/*
 * Searches for a project within the chosen scope. Starting it resets the page's work, waits for
 * the panels inside a guarded read, and begins the search if that read is still the current one.
 */
import { ref } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { listProjectsApi } from '@/api/projects/projects';
import type { ProjectRecord, ProjectScope } from '@/api/projects/projects';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordPicker } from '@/records/desktop/use-record-picker';

/** Finds the project whose tasks are shown. */
export function useProjectPicker(work: PageWork) {
  const scope = ref<ProjectScope>('ACTIVE');
  const picker = useRecordPicker<ProjectRecord>({
    describe: failingWith('有权项目未加载，请刷新。'),
    // The scope is read at each search, so a changed scope counts from the next one on.
    find: (asked) => listProjectsApi({ ...asked, scope: scope.value }, true),
  });

  return { ...picker, scope, start };

  function start(): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      await work.read(async (isCurrent) => {
        // The search is not awaited, so the surrounding read ends without waiting for its results.
        if ((await work.panelsReady()) && isCurrent()) void picker.start();
      });
    });
  }
}
