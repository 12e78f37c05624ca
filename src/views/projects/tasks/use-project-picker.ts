import { reactive } from 'vue';

import { listProjectsApi } from '@/api/projects/projects';
import type { Page, ProjectRecord, ProjectScope } from '@/api/projects/projects';
import { DIALOG_PAGE_SIZE } from '@/records/dialog-pages';
import type { PageWork } from '@/records/use-page-work';
import { toldAs, useRecordLook } from '@/records/use-record-look';

/** Finds the project whose tasks are shown. */
export function useProjectPicker(work: PageWork) {
  const look = useRecordLook<Page<ProjectRecord>>(work);
  const query = reactive({ keyword: '', page: 1, scope: 'ACTIVE' as ProjectScope });

  return { clear: look.clear, found: look.shown, open: look.open, query, start, turnTo };

  function start(): Promise<void> {
    query.page = 1;
    return look.start(read);
  }

  function turnTo(page: number): Promise<unknown> {
    query.page = page;
    return look.renew(read);
  }

  function read(): Promise<Page<ProjectRecord>> {
    const asked = { ...query, keyword: query.keyword.trim(), size: DIALOG_PAGE_SIZE };
    return listProjectsApi(asked, true).catch(toldAs('有权项目未加载，请刷新。'));
  }
}
