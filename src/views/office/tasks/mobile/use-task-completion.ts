import { ref } from 'vue';

import { describeMobileReadFailure, isSessionExpiredFailure } from '@/api/failures/mobile-failure';
import { completeOfficeTaskApi, getOfficeTaskApi } from '@/api/office/office-tasks';
import type { OfficeTask } from '@/api/office/office-tasks';
import { message } from '@/components/controls';
import { describeActionFailure } from '@/components/mobile/command';
import { createUuid } from '@/shared/random';

type Prepared = Promise<OfficeTask | undefined>;

/** Completes one task at a time, without a question. */
export function useTaskCompletion(options: {
  onDone: () => unknown;
  /** The task is not as it was shown. */
  onStale: () => unknown;
}) {
  /** The id of the task that is being completed */
  const completing = ref('');

  return { complete, completing };

  /** `prepare` reads the task as it is now, or gives nothing when it cannot be completed. */
  async function complete({ id }: OfficeTask, prepare: () => Prepared): Promise<void> {
    if (completing.value) return;
    completing.value = id;
    try {
      const task = await prepare();
      if (task) await send(task);
    } catch (error) {
      const failure = describeMobileReadFailure(error);
      if (!isSessionExpiredFailure(failure)) void message.warning(failure.message, 8);
    } finally {
      completing.value = '';
    }
  }

  async function send({ id, revision }: OfficeTask): Promise<void> {
    try {
      const body = { expectedRevision: revision, requestId: createUuid() };
      await completeOfficeTaskApi(id, body);
      finish();
    } catch (error) {
      const feedback = describeActionFailure(error, { versioned: true });
      if (feedback.mode === 'none') return;
      if (feedback.mode === 'alert' && (await isCompleted(id))) finish();
      else void message.warning(feedback.message, 8);
      if (feedback.mode === 'toast' && feedback.reread) options.onStale();
    }
  }

  function finish() {
    void message.success('任务状态已更新');
    options.onDone();
  }
}

/** After an answer that got lost */
async function isCompleted(id: string): Promise<boolean> {
  const task = await getOfficeTaskApi(id).catch(() => undefined);
  return task?.status === 'COMPLETED';
}
