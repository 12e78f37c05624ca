import { reactive, ref, shallowRef } from 'vue';

import { listContentRecordsApi } from '@/api/office/office-content';
import type { ContentRecord, ContentReference } from '@/api/office/office-content';
import { listFollowUpsApi, listFollowUpSubjectsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpRecord, FollowUpSubject } from '@/api/sales/follow-up-operations';
import { DIALOG_PAGE_SIZE } from '@/records/dialog-pages';
import { useStep } from '@/records/use-step';

import { describeContentRead } from './content-texts';

export type ReferencePicker = ReturnType<typeof useReferencePicker>;

/** Finds a work log or a follow-up for a report, which stays open below. */
export function useReferencePicker(onChosen: (reference: ContentReference) => unknown) {
  const kind = ref<ContentReference['kind']>();
  const query = reactive({ keyword: '', page: 1 });
  const logs = shallowRef<readonly ContentRecord[]>([]);
  const total = ref(0);
  const subjects = shallowRef<readonly FollowUpSubject[]>([]);
  const subjectId = ref('');
  const followUps = shallowRef<readonly FollowUpRecord[]>([]);
  const { busy: loading, failure, start: read, stop } = useStep({ describe: describeContentRead });

  return {
    choose,
    clear,
    failure,
    followUps,
    kind,
    loading,
    logs,
    query,
    showSubject,
    start,
    subjectId,
    subjects,
    total,
    turnTo,
  };

  /** What was looked for stays. */
  function clear() {
    stop();
    kind.value = undefined;
    query.page = 1;
    logs.value = [];
    total.value = 0;
    subjects.value = [];
    subjectId.value = '';
    followUps.value = [];
  }

  function start(wanted: ContentReference['kind']): Promise<unknown> {
    clear();
    kind.value = wanted;
    if (wanted === 'LOG') return turnTo(1);
    return read(async (isCurrent) => {
      const found = await listFollowUpSubjectsApi();
      if (isCurrent()) subjects.value = found;
    });
  }

  function turnTo(page: number): Promise<unknown> {
    query.page = page;
    return read(async (isCurrent) => {
      const found = await listContentRecordsApi({
        keyword: query.keyword.trim(),
        kind: 'LOG',
        page,
        scope: 'ALL',
        size: DIALOG_PAGE_SIZE,
        status: 'PUBLISHED',
      });
      if (!isCurrent()) return;
      logs.value = found.items;
      total.value = found.total;
    });
  }

  function showSubject(id: string): Promise<unknown> {
    subjectId.value = id;
    followUps.value = [];
    return read(async (isCurrent) => {
      const subject = chosenSubject();
      const found = subject ? await listFollowUpsApi(subject) : [];
      if (isCurrent()) followUps.value = found;
    });
  }

  function chosenSubject() {
    return subjects.value.find((subject) => subject.subjectId === subjectId.value);
  }

  function choose(id: string) {
    if (kind.value === 'LOG') onChosen({ id, kind: 'LOG' });
    else {
      const { subjectId: subject, subjectType } = chosenSubject() ?? {};
      onChosen({ id, kind: 'FOLLOW_UP', subjectId: subject, subjectType });
    }
    clear();
  }
}
