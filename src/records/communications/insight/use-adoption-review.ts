/*
 * Edits the user's note, outcome and priority for one adopted action and saves them against the
 * revision that was shown. `start` copies the adoption into the form, and `submit` sends it or
 * checks a request that is still open. After a refusal the adoptions are read again, so the next
 * attempt is based on the newest revision without losing what was typed.
 */
import { computed, reactive, shallowRef } from 'vue';

import { reviewActionAdoptionApi } from '@/api/agent/intelligence';
import type { ActionAdoption, AdoptionReviewWrite } from '@/api/agent/intelligence';
import { openOr } from '@/api/failures/write-outcome';
import { keepTyped } from '@/records/writes/keep-typed';
import { useUnsavedSection } from '@/components/desktop/unsaved-sections';
import { usePendingWrite } from '@/records/writes/use-pending-write';

import type { InsightPanel } from './use-communication-insight';

export type AdoptionReview = ReturnType<typeof useAdoptionReview>;

interface Review extends Omit<AdoptionReviewWrite, 'humanConfirmed'> {
  adoptionId: string;
}

const formOf = ({
  note,
  outcome,
  priority,
}: Pick<ActionAdoption, 'note' | 'outcome' | 'priority'>) => ({
  note,
  outcome,
  priority,
});
const LABELS = { note: '说明', outcome: '个人效果判断', priority: '优先级' };

/** How urgent an adopted action is to its user, and what it was worth. */
export function useAdoptionReview({ adoptions, readAdoptions, step }: InsightPanel) {
  const adoption = shallowRef<ActionAdoption>();
  const form = reactive(formOf({ note: '', outcome: 'UNASSESSED', priority: 50 }));
  const write = usePendingWrite<Review, unknown>({
    describe: openOr(
      '反馈结果待核对，请用原请求恢复；版本冲突时刷新比较，未覆盖其他修改。',
      '反馈未保存。',
    ),
    onRefused: renew,
    // Clearing the adoption ends the review. A failed read of the list leaves it undefined, which
    // also stops further adopting until it is known again.
    async onSaved() {
      adoption.value = undefined;
      await readAdoptions().catch(() => (adoptions.value = undefined));
    },
    // The adoption id addresses the record and is kept out of the body; the confirmation is added
    // only when sending.
    send: ({ adoptionId, ...review }) =>
      reviewActionAdoptionApi(adoptionId, { ...review, humanConfirmed: true }),
    step,
  });
  const { pending } = write;
  useUnsavedSection(() => pending.value !== undefined);

  return {
    adoption,
    close,
    form,
    locked: computed(() => step.busy.value || pending.value !== undefined),
    pending,
    start,
    submit,
  };

  function start(next: ActionAdoption): void {
    if (step.busy.value) return;
    adoption.value = next;
    Object.assign(form, formOf(next));
  }

  /** What was sent is still to be looked for. */
  function close(): void {
    if (!step.busy.value && !pending.value) adoption.value = undefined;
  }

  /** The next try is made on what was saved in another window. */
  async function renew(): Promise<void> {
    // Kept before the read, because the merge needs the version the user started from as its base.
    const before = adoption.value;
    await readAdoptions().catch(() => undefined);
    const latest = adoptions.value?.find(({ requestId }) => requestId === before?.requestId);
    // An unchanged revision means the refusal had another cause, so form and message stay as they
    // are.
    if (!before || !latest || latest.revision === before.revision) return;
    adoption.value = latest;
    step.failure.value += keepTyped({
      base: formOf(before),
      form,
      labels: LABELS,
      latest: formOf(latest),
    });
  }

  async function submit(): Promise<void> {
    const { value: shown } = adoption;
    if (!shown || step.busy.value) return;
    // An unanswered request is looked up instead of being sent a second time with possibly
    // different form values.
    if (pending.value) return write.check();
    // An adoption shown at revision 3 is sent with expectedRevision 3, which lets the service
    // notice a change made in between.
    await write.submit({
      ...form,
      adoptionId: shown.requestId,
      expectedRevision: shown.revision,
    });
  }
}
