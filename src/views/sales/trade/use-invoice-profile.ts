import { reactive, ref } from 'vue';

import { createTradeInvoiceProfileApi } from '@/api/sales/trade-records';
import type { InvoiceProfileDraft } from '@/api/sales/trade-records';
import { message } from '@/components/controls';
import type { PageWork } from '@/records/use-page-work';

import type { TradeDrawer } from './use-trade-drawer';

const emptyDraft = (): Omit<InvoiceProfileDraft, 'titleType'> => ({
  bankAccount: '',
  bankName: '',
  invoiceTitle: '',
  registeredAddress: '',
  registeredPhone: '',
  remark: '',
  taxNumber: '',
});

/** A new invoice title for the customer of the open form; what was typed outlives the dialog. */
export function useInvoiceProfile({ drawer, work }: { drawer: TradeDrawer; work: PageWork }) {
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
        // The page's own messages lie under the open form.
        void message.success('抬头已保存。');
        const isCurrent = work.isCurrent();
        await drawer.choices.readCustomer(customerId);
        if (isCurrent() && drawer.customerId.value === customerId)
          drawer.set('invoiceProfileId', id);
      },
    );
  }
}
