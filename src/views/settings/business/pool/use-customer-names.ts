/*
 * Keeps a reactive map from customer id to name, filled by callers that already know a name or by
 * silent record reads for ids not yet in it.
 */
import { reactive } from 'vue';

import { CRM_SILENT_CONFIG } from '@/api/request';
import { getCustomerRecordApi } from '@/api/sales/customer-records';

/** Names of customers that are known by their ids alone, each read once. */
export function useCustomerNames(current: () => () => boolean) {
  const names = reactive(new Map<string, string>());

  async function readName(id: string) {
    const isCurrent = current();
    const name = await getCustomerRecordApi(id, CRM_SILENT_CONFIG).then(
      ({ customer }) => customer.name,
      () => '客户不在当前可见范围',
    );
    // A failed read stores its fallback text as well, so later calls skip that id.
    if (isCurrent()) names.set(id, name);
  }

  return {
    know: (id: string, name: string) => names.set(id, name),
    nameOf: (id: string) => names.get(id) ?? '正在读取客户名称',
    read: (ids: readonly string[]) => Promise.all(ids.filter((id) => !names.has(id)).map(readName)),
  };
}
