/*
 * Takes a record through one chosen step, with a reason where the step demands it. The caller
 * supplies the reading, the sending and the steps on offer, and useRecordAction holds the chosen
 * record, action and reason. Submitting is refused while a fault stands; if the outcome stays
 * unknown, the record's history is asked whether the step took place.
 */
import { computed } from 'vue';

import { projectLabel } from '@/api/projects/project-rules';
import type { ProjectHistoryEntry } from '@/api/projects/projects';
import type { ListAction } from '@/records/desktop/records-page';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordAction } from '@/records/desktop/use-record-action';

import { tookStep } from './project-rights';

/** One step in the life of a project or a task: confirmed in `StepDialog`, some with their reason. */
export function useExplainedStep<R>(options: {
  /** Steps whose reason has to be given */
  explained: readonly string[];
  /** What is missing besides the reason */
  fault?: (action: string | undefined) => string;
  idOf: (record: R) => string;
  offered: (record: R) => readonly ListAction[];
  read: (id: string) => Promise<R>;
  readHistory: (id: string) => Promise<ProjectHistoryEntry[]>;
  /** Told when a step lacks its reason */
  reasonText: string;
  send: (record: R, action: string, reason: string) => Promise<unknown>;
  updatedAt: (record: R) => string;
  versionOf: (record: R) => string;
  work: PageWork;
}) {
  const { idOf, offered, read, readHistory, updatedAt, versionOf, work } = options;
  const step = useRecordAction<R, string>({
    idOf,
    // The history is read anew, and the update time comes from the record as it was before the
    // step, so that an earlier step of the same kind can be told apart.
    isDone: async (action, _, before) =>
      tookStep(await readHistory(idOf(before)), action, updatedAt(before)),
    offered,
    read,
    versionOf,
    work,
  });
  const { action, reason, record } = step;

  const explained = computed(() => options.explained.includes(action.value ?? ''));
  // A missing reason goes before the caller's own fault, and blanks alone count as missing. An
  // empty text means that the step can be submitted.
  const fault = computed(() =>
    explained.value && !reason.value.trim()
      ? options.reasonText
      : (options.fault?.(action.value) ?? ''),
  );

  return {
    ...step,
    close: work.close,
    explained,
    fault,
    submit,
  };

  async function submit(): Promise<void> {
    // Record and action are held here, so the step sent and the one named in the message are those
    // that were checked.
    const current = record.value;
    const wanted = action.value;
    if (!current || !wanted || fault.value) return;
    await work.complete(
      () => options.send(current, wanted, reason.value),
      `${projectLabel(wanted)}已完成。`,
    );
  }
}
