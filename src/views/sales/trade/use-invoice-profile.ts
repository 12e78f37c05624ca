import { computed, reactive, ref, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import { createTradeInvoiceProfileApi, tradeOptionsApi } from '@/api/sales/trade-records';
import type { InvoiceProfile, InvoiceProfileDraft } from '@/api/sales/trade-records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { useStep } from '@/records/use-step';

import type { TradeDrawer } from './use-trade-drawer';

const describeOpen = failingWith(
  '抬头是否已保存尚未确认，填写的内容仍在；再次确认时会先核对，不会重复建立。',
);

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
export function useInvoiceProfile({ drawer }: { drawer: TradeDrawer }) {
  const open = ref(false);
  const draft = reactive<InvoiceProfileDraft>({ ...emptyDraft(), titleType: 'ORGANIZATION' });
  const drafts = new Map<string, InvoiceProfileDraft>();
  watch(
    drawer.customerId,
    (customerId, before) => {
      drafts.set(before, { ...draft });
      const none = { ...emptyDraft(), titleType: 'ORGANIZATION' } as const;
      Object.assign(draft, drafts.get(customerId) ?? none);
    },
    { flush: 'sync' },
  );
  const { busy, failure, run, stop } = useStep({ describe: describeRecordWriteFailure });
  /** The customer whose title was sent without an answer: it is looked for before it goes again. */
  const sentFor = reactive(new Set<string>());

  return {
    clear,
    draft,
    failure,
    fault,
    open,
    save,
    saving: busy,
    unconfirmed: computed(() => sentFor.has(drawer.customerId.value)),
  };

  function clear() {
    open.value = false;
    stop();
  }

  function fault(): string {
    if (!draft.invoiceTitle.trim()) return '请填写开票抬头。';
    const unnumbered = draft.titleType === 'ORGANIZATION' && !draft.taxNumber.trim();
    return unnumbered ? '单位抬头须填写纳税人识别号。' : '';
  }

  async function save(): Promise<void> {
    const customerId = drawer.customerId.value;
    if (!customerId || fault() || busy.value) return;
    await run(
      async (isCurrent) => {
        const { id } = (await findSent(customerId)) ?? (await create(customerId));
        if (!isCurrent()) return;
        open.value = false;
        Object.assign(draft, emptyDraft());
        // The page's own messages lie under the open form.
        void message.success('抬头已保存。');
        await drawer.choices.readCustomer(customerId);
        if (isCurrent() && drawer.customerId.value === customerId)
          drawer.set('invoiceProfileId', id);
      },
      (error) => {
        failure.value = sentFor.has(customerId)
          ? describeOpen(error)
          : describeRecordWriteFailure(error);
      },
    );
  }

  async function create(customerId: string): Promise<InvoiceProfile> {
    try {
      const created = await createTradeInvoiceProfileApi(customerId, { ...draft });
      sentFor.delete(customerId);
      return created;
    } catch (error) {
      if (definiteFailureStatus(error) === undefined) sentFor.add(customerId);
      else sentFor.delete(customerId);
      throw error;
    }
  }

  async function findSent(customerId: string): Promise<InvoiceProfile | undefined> {
    if (!sentFor.has(customerId)) return undefined;
    const { profiles } = await tradeOptionsApi(customerId);
    const found = profiles.find(
      ({ invoiceTitle, taxNumber }) =>
        invoiceTitle === draft.invoiceTitle.trim() && taxNumber === draft.taxNumber.trim(),
    );
    if (found) sentFor.delete(customerId);
    return found;
  }
}
