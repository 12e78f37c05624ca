/*
 * Opens one customer in the shared record drawer, for viewing or editing, and saves the name and
 * the status. The drawer holds the form and the record; saving checks both, writes through the
 * page work, hands the answer back to the drawer and then tells the page.
 */
import { computed } from 'vue';

import { getCustomerRecordApi, updateCustomerRecordApi } from '@/api/sales/customer-records';
import type { CustomerRecord, CustomerStatus } from '@/api/sales/customer-records';
import { validateCustomerName } from '@/api/sales/customer-rules';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useRecordDrawer } from '@/records/desktop/use-record-drawer';

import { NOT_ALLOWED_TEXT } from './customer-actions';

export type CustomerDrawer = ReturnType<typeof useCustomerDrawer>;

export interface CustomerForm {
  name: string;
  status: CustomerStatus;
}

/** One customer, to look at or to edit. */
export function useCustomerDrawer(options: { onSaved: () => void; work: PageWork }) {
  const { onSaved, work } = options;
  const drawer = useRecordDrawer<CustomerRecord, CustomerForm>({
    // Viewing needs the view right alone, editing needs both. With view granted and edit refused,
    // the customer opens for viewing and is refused for editing.
    allows: ({ actions }, edit) => actions.view && (actions.edit || !edit),
    emptyForm: () => ({ name: '', status: 'ACTIVE' }),
    formOf: ({ customer: { name, status } }) => ({ name, status }),
    idOf: ({ customer }) => customer.id,
    labels: { name: '客户名称' },
    read: getCustomerRecordApi,
    refusal: NOT_ALLOWED_TEXT,
    versionOf: ({ customer }) => customer.updatedAt,
    work,
  });
  const { editable, form, record } = drawer;
  const nameError = computed(() => validateCustomerName(form.name));

  return { ...drawer, nameError, save };

  /** True when the customer was saved. */
  async function save(): Promise<boolean> {
    // The record as it was read supplies the id and the expected version, so the update names the
    // state that the user was editing.
    const before = record.value?.customer;
    if (!before || !editable.value || nameError.value) return false;
    const saved = await work.write(() =>
      updateCustomerRecordApi(before.id, {
        name: form.name.trim(),
        status: form.status,
        expectedUpdatedAt: before.updatedAt,
      }),
    );
    // Without an answer the drawer is left as it is and onSaved is not called.
    if (!saved) return false;
    // Custom fields are saved on their own: typed ones must stay in reach.
    drawer.hold(saved.answer, work.sectionsHoldInput());
    onSaved();
    return true;
  }
}
