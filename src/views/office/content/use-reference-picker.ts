/*
 * Lets the user pick one reference and hands it to the given callback. Logs go through a record
 * picker of their own; follow-ups take two steps, first the subjects and then the follow-ups of
 * the chosen one. Both steps share one reader, and a finished choice or a new start clears
 * everything.
 */
import { ref, shallowRef } from 'vue';

import { listContentRecordsApi } from '@/api/office/office-content';
import type { ContentRecord, ContentReference } from '@/api/office/office-content';
import { listFollowUpsApi, listFollowUpSubjectsApi } from '@/api/sales/follow-up-operations';
import type { FollowUpRecord, FollowUpSubject } from '@/api/sales/follow-up-operations';
import { useRecordPicker } from '@/records/desktop/use-record-picker';
import { useStep } from '@/records/use-step';

import { describeContentRead } from './content-texts';

export type ReferencePicker = ReturnType<typeof useReferencePicker>;

/** Finds a work log or a follow-up for a report, which stays open below. */
export function useReferencePicker(onChosen: (reference: ContentReference) => unknown) {
  const logs = useRecordPicker<ContentRecord>({
    describe: describeContentRead,
    // Only published logs can be found, within all that the user's scope gives.
    find: (asked) =>
      listContentRecordsApi({ ...asked, kind: 'LOG', scope: 'ALL', status: 'PUBLISHED' }),
  });
  const open = ref(false);
  const subjects = shallowRef<readonly FollowUpSubject[]>([]);
  const subjectId = ref('');
  const followUps = shallowRef<readonly FollowUpRecord[]>([]);
  const { busy: loading, failure, start: read, stop } = useStep({ describe: describeContentRead });

  return {
    chooseFollowUp,
    chooseLog,
    clear,
    failure,
    followUps,
    loading,
    logs,
    open,
    showSubject,
    start,
    subjectId,
    subjects,
  };

  function clear() {
    logs.clear();
    stop();
    open.value = false;
    subjects.value = [];
    subjectId.value = '';
    followUps.value = [];
  }

  function start(wanted: ContentReference['kind']): Promise<unknown> {
    // Nothing from an earlier search is left, whichever of the two ways is taken.
    clear();
    if (wanted === 'LOG') return logs.start();
    open.value = true;
    return read(async (isCurrent) => {
      const found = await listFollowUpSubjectsApi();
      // An answer that has been overtaken by a later read is dropped.
      if (isCurrent()) subjects.value = found;
    });
  }

  function showSubject(id: string): Promise<unknown> {
    subjectId.value = id;
    // Emptied before the read, so the former subject's follow-ups don't stand under the new one
    // while it loads.
    followUps.value = [];
    return read(async (isCurrent) => {
      const subject = chosenSubject();
      // An id that is not among the subjects gives an empty list without a request.
      const found = subject ? await listFollowUpsApi(subject) : [];
      if (isCurrent()) followUps.value = found;
    });
  }

  function chosenSubject() {
    return subjects.value.find((subject) => subject.subjectId === subjectId.value);
  }

  function chooseLog({ id }: ContentRecord) {
    // A log needs its id alone, without a subject.
    onChosen({ id, kind: 'LOG' });
    clear();
  }

  function chooseFollowUp({ id }: FollowUpRecord) {
    // Read before clear, which empties the subjects and the chosen id. Without a subject both
    // values are undefined.
    const { subjectId: subject, subjectType } = chosenSubject() ?? {};
    onChosen({ id, kind: 'FOLLOW_UP', subjectId: subject, subjectType });
    clear();
  }
}
