import { computed, ref } from 'vue';

import { describeCustomerOperationFailure } from '@/api/sales/customer-operation-failure';
import {
  changeCustomerOwnerApi,
  mergeCustomersApi,
  runCustomerPoolActionApi,
} from '@/api/sales/customer-operations';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';

import type { CustomerOperationKind } from './operation-rules';
import type { CustomerWorkspace } from './use-customer-workspace';

export type OperationRunner = ReturnType<typeof useOperationRunner>;

/** A write whose repetition the service knows by its request id. */
interface OwnershipChange {
  customerId: string;
  kind: Exclude<CustomerOperationKind, 'edit' | 'revoke' | 'share'>;
  /** For the kinds that name somebody or something */
  ownerUserId?: string;
  reason?: string;
  /** Names the state that it starts from: after another change the same words ask for a new one. */
  since: string;
  targetCustomerId?: string;
}

/** The one way of every write of the page; one runs at a time. */
export function useOperationRunner({ workspace }: { workspace: CustomerWorkspace }) {
  /** The write under way, or the look ahead at a merge. */
  const running = ref<'' | 'preview' | CustomerOperationKind>('');
  const success = ref('');
  const busy = computed(() => running.value !== '' || workspace.loading.value);
  const step = useStep({
    describe: describing('请刷新确认当前状态后再操作。'),
    failure: workspace.failure,
  });
  const { release, submit, unconfirmed } = usePendingWrite({
    describe: describing('如结果未知，请保留原输入重试；请求编号会复用。'),
    onSaved: () => undefined,
    send,
    step,
  });

  return { busy, change, release, running, single, success, unconfirmed };

  /** After an open outcome the same change finds out; other content waits for a look at the page. */
  function change(wanted: OwnershipChange, onDone: () => void): Promise<void> {
    return run(wanted.kind, () => submit(wanted), onDone);
  }

  /** A write without a request id. */
  function single(
    kind: CustomerOperationKind,
    job: (isCurrent: () => boolean) => Promise<unknown>,
    onDone?: () => void,
  ): Promise<void> {
    return run(kind, () => step.run(job), onDone);
  }

  /** `onDone` comes before the page loads again. */
  async function run(
    kind: CustomerOperationKind,
    write: () => Promise<boolean>,
    onDone?: () => void,
  ): Promise<void> {
    if (busy.value) return;
    const isCurrent = step.visit();
    running.value = kind;
    success.value = '';
    if ((await write()) && isCurrent()) {
      success.value = '操作已成功。';
      onDone?.();
      await workspace.load();
      if (workspace.failure.value) success.value = '操作已成功，但最新数据加载失败，请刷新。';
    }
    running.value = '';
  }
}

const describing = (advice: string) => (error: unknown) =>
  `${describeCustomerOperationFailure(error)} ${advice}`;

function send(change: Identified<OwnershipChange>): Promise<unknown> {
  const { customerId, kind, ownerUserId = '', reason = '', requestId, targetCustomerId } = change;
  switch (kind) {
    case 'assign':
    case 'transfer': {
      return changeCustomerOwnerApi(customerId, kind, { ownerUserId, reason, requestId });
    }
    case 'claim': {
      return runCustomerPoolActionApi(customerId, kind, { requestId });
    }
    case 'merge': {
      const body = { reason, requestId, sourceCustomerId: customerId };
      return mergeCustomersApi({ ...body, targetCustomerId: targetCustomerId ?? '' });
    }
    default: {
      return runCustomerPoolActionApi(customerId, kind, { reason, requestId });
    }
  }
}
