import { onScopeDispose, ref } from 'vue';

import { classifyRecordFailure, describeRecordWriteFailure } from '@/api/record-failure';
import { useIdentityKey } from '@/framework/auth/identity-key';
import { sendOnce } from '@/framework/request-keys';
import { workflowOperationScope } from '@/shared/office-ui';

/**
 * A command that takes effect once however often it is sent: the same content keeps its request
 * id until it has succeeded.
 */
export function useWorkflowCommand() {
  const identity = useIdentityKey();
  const busy = ref(false);
  const failed = ref(false);
  /** Why the service refused it */
  const reason = ref('');
  let gone = false;
  onScopeDispose(() => (gone = true));

  return { busy, failed, reason, reset, run };

  function reset() {
    failed.value = false;
    reason.value = '';
  }

  /** The answer, or nothing when it failed. */
  async function run<T>(
    operation: string,
    payload: object,
    send: (requestId: string) => Promise<T>,
  ): Promise<T | undefined> {
    if (busy.value) return undefined;
    busy.value = true;
    reset();
    try {
      const [tenantId, userId] = identity.value.split(':');
      const scope = workflowOperationScope(tenantId, userId);
      if (!scope) throw new Error('Nobody is signed in');
      const answer = await sendOnce({ operation, payload, scope }, send);
      return gone ? undefined : answer;
    } catch (error) {
      failed.value = true;
      reason.value = classifyRecordFailure(error).unknown ? '' : describeRecordWriteFailure(error);
      return undefined;
    } finally {
      busy.value = false;
    }
  }
}
