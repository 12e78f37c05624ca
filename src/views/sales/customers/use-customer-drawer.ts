import { computed, reactive, ref, shallowRef } from 'vue';

import { getCustomerRecordApi, updateCustomerRecordApi } from '@/api/sales/customer-records';
import type { CustomerRecord, CustomerStatus } from '@/api/sales/customer-records';
import { validateCustomerName } from '@/api/sales/customer-rules';
import { keepTyped } from '@/records/keep-typed';
import type { PageWork } from '@/records/use-page-work';

import { NOT_ALLOWED_TEXT } from './customer-actions';

export type CustomerDrawer = ReturnType<typeof useCustomerDrawer>;

export interface CustomerForm {
  name: string;
  status: CustomerStatus;
}

/** One customer, read anew when it opens, to look at or to edit. */
export function useCustomerDrawer(options: { onSaved: () => void; work: PageWork }) {
  const { onSaved, work } = options;
  const open = ref(false);
  const editing = ref(false);
  const record = shallowRef<CustomerRecord>();
  const form = reactive<CustomerForm>({ name: '', status: 'ACTIVE' });

  const dirty = computed(() => {
    const saved = editing.value ? record.value?.customer : undefined;
    return saved !== undefined && (form.name !== saved.name || form.status !== saved.status);
  });
  const nameError = computed(() => validateCustomerName(form.name));

  return { clear, dirty, editing, form, nameError, open, record, reread, save, show };

  function clear() {
    open.value = false;
    editing.value = false;
    record.value = undefined;
    Object.assign(form, { name: '', status: 'ACTIVE' } satisfies CustomerForm);
  }

  function show(row: CustomerRecord, edit: boolean): Promise<void> {
    return work.guarded(async () => {
      work.reset();
      work.report('');
      await work.read(async (isCurrent) => {
        const [fresh, panelsReady] = await Promise.all([
          getCustomerRecordApi(row.customer.id),
          work.panelsReady(),
        ]);
        if (!isCurrent() || !panelsReady) return;
        const { actions } = fresh;
        if (!actions.view || (edit && !actions.edit)) return work.report(NOT_ALLOWED_TEXT);
        hold(fresh);
        editing.value = edit;
        open.value = true;
      });
    });
  }

  /** True when the customer was saved. */
  async function save(): Promise<boolean> {
    const before = record.value?.customer;
    if (!before || !editing.value || nameError.value) return false;
    const saved = await work.write(() =>
      updateCustomerRecordApi(before.id, {
        name: form.name.trim(),
        status: form.status,
        expectedUpdatedAt: before.updatedAt,
      }),
    );
    if (!saved) return false;
    hold(saved.answer);
    // Custom fields are saved on their own: typed ones must stay in reach.
    editing.value = work.sectionsHoldInput();
    onSaved();
    return true;
  }

  async function reread(): Promise<string | undefined> {
    const before = record.value?.customer;
    if (!before) return undefined;
    const fresh = await getCustomerRecordApi(before.id);
    if (record.value?.customer !== before) return undefined;
    if (fresh.customer.updatedAt === before.updatedAt) return undefined;
    record.value = fresh;
    return keepTyped({
      base: formOf(before),
      form,
      labels: { name: '客户名称' },
      latest: formOf(fresh.customer),
    });
  }

  function hold(next: CustomerRecord) {
    record.value = next;
    Object.assign(form, formOf(next.customer));
  }
}

function formOf({ name, status }: CustomerForm): CustomerForm {
  return { name, status };
}
