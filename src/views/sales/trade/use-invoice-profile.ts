import { reactive, ref } from 'vue';

import { createTradeInvoiceProfileApi } from '@/api/sales/trade-records';
import type { InvoiceProfileDraft } from '@/api/sales/trade-records';
import type { PageWork } from '@/records/use-page-work';

import type { TradeDrawer } from './use-trade-drawer';
import type { TradeList } from './use-trade-list';

const emptyDraft = (): Omit<InvoiceProfileDraft, 'titleType'> => ({
  bankAccount: '',
  bankName: '',
  invoiceTitle: '',
  registeredAddress: '',
  registeredPhone: '',
  remark: '',
  taxNumber: '',
});

export type InvoiceProfileForm = ReturnType<typeof useInvoiceProfile>;

/** A new invoice title for the customer of the open form; what was typed outlives the dialog. */
export function useInvoiceProfile(context: {
  drawer: TradeDrawer;
  list: TradeList;
  work: PageWork;
}) {
  const { drawer, list, work } = context;
  const open = ref(false);
  const draft = reactive<InvoiceProfileDraft>({ ...emptyDraft(), titleType: 'ORGANIZATION' });

  return { draft, fault, open, save };

  function fault(): string {
    if (!draft.invoiceTitle.trim()) return '请填写开票抬头。';
    const unnumbered = draft.titleType === 'ORGANIZATION' && !draft.taxNumber.trim();
    return unnumbered ? '单位抬头须填写纳税人识别号。' : '';
  }

  async function save(): Promise<void> {
    const customerId = drawer.customerId.value;
    if (!customerId || fault()) return;
    await work.write(
      () => createTradeInvoiceProfileApi(customerId, { ...draft }),
      async ({ id }) => {
        open.value = false;
        Object.assign(draft, emptyDraft());
        list.notice.value = { text: '抬头已保存。', type: 'success' };
        const isCurrent = work.isCurrent();
        await drawer.choices.readCustomer(customerId);
        if (isCurrent() && drawer.customerId.value === customerId)
          drawer.set('invoiceProfileId', id);
      },
    );
  }
}
