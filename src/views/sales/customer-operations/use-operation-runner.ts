import { computed, ref } from 'vue';

import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import { customerOperationScope } from '@/api/sales/customer-operations';
import { sendOnce } from '@/framework/request-keys';
import { getSessionTenant } from '@/framework/session/palisk-session';

import type { CustomerOperationKind } from './operation-rules';
import type { CustomerWorkspace } from './use-customer-workspace';

export type OperationRunner = ReturnType<typeof useOperationRunner>;

interface Operation {
  customerId: string;
  kind: CustomerOperationKind;
  /** Before the page loads again. */
  onDone?: () => void;
}

/** The one way of every write of the page; one runs at a time. */
export function useOperationRunner(options: {
  selfId: () => string;
  workspace: CustomerWorkspace;
}) {
  const { selfId, workspace } = options;
  /** The write under way, or the look ahead at a merge. */
  const running = ref<'' | 'preview' | CustomerOperationKind>('');
  const success = ref('');
  const busy = computed(() => running.value !== '' || workspace.loading.value);
  const currentScope = () => customerOperationScope(getSessionTenant(), selfId());

  return { busy, repeatable, running, single, success };

  /**
   * A write whose repetition the service knows by its request id: what is asked for again after a
   * failure, told by `sameness`, goes out under the same id.
   */
  function repeatable(
    operation: Operation & { sameness: unknown },
    send: (requestId: string) => Promise<unknown>,
  ): Promise<void> {
    const { customerId, kind, sameness } = operation;
    return run(operation, '如结果未知，请保留原输入重试；请求编号会复用。', (scope, isCurrent) =>
      sendOnce({ isCurrent, operation: `${kind}:${customerId}`, payload: sameness, scope }, send),
    );
  }

  /** A write without a request id. */
  function single(
    operation: Operation,
    send: (isCurrent: () => boolean) => Promise<unknown>,
  ): Promise<void> {
    const advice = '请刷新确认当前状态后再操作。';
    return run(operation, advice, (_scope, isCurrent) => send(isCurrent));
  }

  async function run(
    { kind, onDone }: Operation,
    advice: string,
    send: (scope: string, isCurrent: () => boolean) => Promise<unknown>,
  ): Promise<void> {
    const scope = currentScope();
    if (busy.value || !scope) return;
    const isCurrent = workspace.isCurrent();
    running.value = kind;
    workspace.failure.value = '';
    success.value = '';
    try {
      await send(scope, isCurrent);
      if (!isCurrent()) return;
      success.value = '操作已成功。';
      onDone?.();
      await workspace.load();
      if (workspace.failure.value && scope === currentScope()) {
        success.value = '操作已成功，但最新数据加载失败，请刷新。';
      }
    } catch (error) {
      if (isCurrent()) {
        workspace.failure.value = `${describeCustomerOperationFailure(error)} ${advice}`;
      }
    } finally {
      running.value = '';
    }
  }
}
