/*
 * Lets the user add an invoice title for the customer of the open form and selects it there once
 * saved. start() opens the dialog and fills an empty draft from the contract, save() sends it, and
 * clear() closes without erasing. Drafts are kept per customer, and so is the mark that a sent
 * title was never answered. With that mark, save() first looks for the title among the stored ones
 * and creates it only if it is not found.
 */
import { computed, reactive, ref, watch } from 'vue';

import { failingWith } from '@/api/failures/failure-text';
import { describeRecordWriteFailure } from '@/api/failures/record-failure';
import { createTradeInvoiceProfileApi, tradeOptionsApi } from '@/api/sales/trade-records';
import type { InvoiceProfile, InvoiceProfileDraft } from '@/api/sales/trade-records';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { message } from '@/components/controls';
import { useStep } from '@/records/use-step';

import type { TradeDrawer } from './use-trade-drawer';
import type { TradeOptionsState } from './use-trade-options';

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
export function useInvoiceProfile(context: { drawer: TradeDrawer; options: TradeOptionsState }) {
  const { drawer, options } = context;
  const open = ref(false);
  const draft = reactive<InvoiceProfileDraft>({ ...emptyDraft(), titleType: 'ORGANIZATION' });
  const drafts = new Map<string, InvoiceProfileDraft>();
  watch(
    drawer.customerId,
    (customerId, before) => {
      // Runs synchronously, so the draft still holds the previous customer's text when it is put
      // away. Going from A to B and back to A brings A's text back.
      drafts.set(before, { ...draft });
      const none = { ...emptyDraft(), titleType: 'ORGANIZATION' } as const;
      Object.assign(draft, drafts.get(customerId) ?? none);
    },
    { flush: 'sync' },
  );
  const { busy, failure, run, stop } = useStep({ describe: describeRecordWriteFailure });
  /** The customer whose title was sent without an answer: it is looked for before it goes again. */
  const sentFor = reactive(new Set<string>());

  /** Whose title it becomes */
  const customerName = computed(() => {
    const { contractId } = drawer.form;
    // The options may not list the contract; the open record then supplies the name.
    const contract = options.contractOf(contractId) ?? drawer.record.value;
    return contract?.customerName ?? '';
  });

  return {
    clear,
    customerName,
    draft,
    failure,
    fault,
    open,
    save,
    saving: busy,
    start,
    unconfirmed: computed(() => sentFor.has(drawer.customerId.value)),
  };

  /** Begins with what was typed of the customer for the paper of the contract. */
  async function start(): Promise<void> {
    open.value = true;
    const { contractId } = drawer.form;
    // titleType is not among these keys: it is always set, and counting it would make every draft
    // look filled.
    const isEmpty = Object.keys(emptyDraft()).every((key) => !draft[key as keyof typeof draft]);
    if (!isEmpty || !contractId) return;
    Object.assign(draft, { invoiceTitle: customerName.value, titleType: 'ORGANIZATION' });
    const { readBuyerFacts } = await import('@/api/sales/buyer-facts');
    // The facts are only a help, so a failed read leaves the fields blank without a message.
    const facts = await readBuyerFacts(contractId).catch(() => undefined);
    // The contract may have changed during the wait, and its facts must not end up in another
    // one's title.
    if (!facts || drawer.form.contractId !== contractId) return;
    // Fills only what is still blank, so text typed during the wait wins.
    draft.taxNumber ||= facts.buyerTaxNo;
    draft.registeredAddress ||= facts.buyerAddress;
    draft.bankName ||= facts.buyerBankName;
    draft.bankAccount ||= facts.buyerBankAccount;
  }

  function clear() {
    open.value = false;
    stop();
  }

  function fault(): string {
    if (!draft.invoiceTitle.trim()) return '请填写开票抬头。';
    // Only an organisation needs a tax number; for the other type the title is enough.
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
        // Keeps the chosen titleType, which emptyDraft() does not contain.
        Object.assign(draft, emptyDraft());
        // The page's own messages lie under the open form.
        void message.success('抬头已保存。');
        // The customer's choices are read again first, so that the new title is among them when it
        // is selected. The customer may have changed meanwhile, hence the second check.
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
      // Without a definite status the title may or may not be stored, so the customer is marked. A
      // definite refusal removes the mark.
      if (definiteFailureStatus(error) === undefined) sentFor.add(customerId);
      else sentFor.delete(customerId);
      throw error;
    }
  }

  async function findSent(customerId: string): Promise<InvoiceProfile | undefined> {
    if (!sentFor.has(customerId)) return undefined;
    const { profiles } = await tradeOptionsApi(customerId);
    // Compares trimmed text. If title or tax number were altered since sending, nothing matches,
    // and save() goes on to create.
    const found = profiles.find(
      ({ invoiceTitle, taxNumber }) =>
        invoiceTitle === draft.invoiceTitle.trim() && taxNumber === draft.taxNumber.trim(),
    );
    if (found) sentFor.delete(customerId);
    return found;
  }
}
