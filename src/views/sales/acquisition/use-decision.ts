import { computed, reactive, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { validateAcquisitionDecision } from '@/api/sales/acquisition-rules';
import { getCustomerAccessApi, listAccountsApi } from '@/api/sales/customer-operations';
import type { PageWork } from '@/records/desktop/use-page-work';
import { findLeadTargets } from '@/records/sales';

export type Decision = ReturnType<typeof useDecision>;

interface Target {
  label: string;
  value: string;
}

const MOST_TARGETS = 100;

/** What becomes of a submission or an import row, and the record that it is linked to. */
export function useDecision({
  action,
  work,
}: {
  action: { reason: Readonly<Ref<string>> };
  work: PageWork;
}) {
  const chosen = reactive({ action: 'CREATE', keyword: '', target: '' });
  const targets = shallowRef<readonly Target[]>([]);
  /** More records have such a name than were looked at. */
  const cut = ref(false);

  /** That a reason is missing stands at its field. */
  const fault = computed(() =>
    validateAcquisitionDecision(chosen.action, chosen.target, action.reason.value.trim() || '—'),
  );

  return { chosen, cut, fault, find, start, targets };

  /** Another decision needs another target. */
  function start(wanted = 'CREATE', target = '', known: readonly Target[] = []) {
    Object.assign(chosen, { action: wanted, keyword: '', target });
    targets.value = known;
    cut.value = false;
  }

  async function find(): Promise<void> {
    if (work.busy.value) return;
    await work.read(async (isCurrent) => {
      const found = await findTargets(chosen.action, chosen.keyword);
      if (!isCurrent()) return;
      targets.value = found.targets;
      cut.value = found.cut;
      chosen.target = '';
    });
  }
}

/** Records that the user may change. */
async function findTargets(action: string, keyword: string) {
  if (action === 'LINK_LEAD') return findLeadTargets(keyword);
  if (action !== 'LINK_CUSTOMER') return { cut: false, targets: [] };
  const named = (await listAccountsApi()).filter(
    ({ name, status }) => status === 'ACTIVE' && name.includes(keyword),
  );
  const customers = named.slice(0, MOST_TARGETS);
  const access = await Promise.all(customers.map(({ id }) => getCustomerAccessApi(id)));
  const targets = customers
    .filter((_, index) => access[index]?.canEdit)
    .map(({ id, name }) => ({ label: name, value: id }));
  return { cut: named.length > customers.length, targets };
}
