/*
 * Writes a quotation of one product and puts the resulting file into a slot of the stage's
 * evidence. `toggle` opens a slot, offers entries and loads the products; `generate` checks the
 * entries, first creates a product if one was typed in, and submits; `take` fills the slot and
 * reports success. Step, failure and success texts belong to the stage documents, so a quotation
 * waits its turn with them. Entries the user typed outlive a change of slot, while offered ones
 * are renewed.
 */
import { computed, reactive, ref, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import { createQuotationApi } from '@/api/sales/sales-documents';
import type { ActiveProduct, QuotationDraft, QuotationSnapshot } from '@/api/sales/sales-documents';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { listQuotableProducts } from '@/api/sales/quotable-products';
import {
  discountFault,
  isAmountAboveZero,
  quantityFault,
  quotedLine,
  typedNumber,
  validUntilFault,
} from '@/api/sales/quotation-line';
import type { QuotationSlot } from '@/api/sales/stage-gates';
import { addDays, shanghaiToday } from '@/shared/date-range';
import { formatMoney } from '@/shared/money';
import { tellFailedWrite } from '@/records/writes/open-outcome';
import type { PageWork } from '@/records/desktop/use-page-work';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import type { Identified } from '@/records/writes/use-pending-write';

import {
  decimalsOf,
  mayManageProducts,
  offeredPrice,
  priceFault,
  useQuickProduct,
  withProduct,
} from './quick-product';
import { quotationTerms } from './quotation-terms';
import type { StageChangeDraft } from './use-stage-change';
import type { StageDocuments } from './use-stage-documents';

const describe = (error: unknown) =>
  safeServerMessage(error, 'AI生成结构化报价单失败，请检查产品目录或商机维护权限。');

const emptyEntries = () => ({
  discountRate: '',
  productId: '',
  quantity: '',
  quickName: '',
  quickPrice: '',
  quickUnit: '',
  validUntil: '',
});

/** A quotation of one product, written for a slot of the stage's evidence. */
export function useStageQuotation(options: {
  documents: StageDocuments;
  record: Readonly<Ref<OpportunityRecord | undefined>>;
  stage: StageChangeDraft;
  work: PageWork;
}) {
  const { documents, record, stage, work } = options;
  const slot = ref<QuotationSlot>();
  const products = shallowRef<readonly ActiveProduct[]>([]);
  const canManageProducts = ref(false);
  /** Nothing to quote, and no right to change that */
  const hasNone = ref(false);
  const quickWanted = ref(false);
  const latest = shallowRef<QuotationSnapshot>();
  const entries = reactive(emptyEntries());
  /** What stands there by itself, and not by the user */
  let offered = emptyEntries();
  const makeProduct = useQuickProduct();
  const writing = usePendingWrite({
    describe,
    onSaved: take,
    reread: documents.reread,
    // The slot is kept out of the request, but travels with the submission so that `take` knows
    // where the file belongs.
    send: ({ slot: _slot, ...round }: Identified<QuotationDraft & { slot: QuotationSlot }>) =>
      createQuotationApi(record.value?.opportunity.id ?? '', round),
    step: documents.step,
  });
  // Without products there is nothing to choose from, so typing a new one is forced whatever
  // `switchMode` says.
  const quick = computed(() => quickWanted.value || products.value.length === 0);
  const decimals = computed(() => decimalsOf(products.value, quick.value ? '' : entries.productId));

  return {
    canManageProducts,
    clear,
    close,
    entries,
    generate,
    hasNone,
    latest,
    products,
    quick,
    slot,
    switchMode: () => (quickWanted.value = !quickWanted.value),
    toggle,
  };

  function clear() {
    close();
    writing.discard();
    products.value = [];
    canManageProducts.value = false;
    hasNone.value = false;
    quickWanted.value = false;
    latest.value = undefined;
    Object.assign(entries, emptyEntries());
    offered = emptyEntries();
  }

  function close() {
    slot.value = undefined;
  }

  function offer(next: Partial<typeof offered>) {
    for (const key of Object.keys(next) as (keyof typeof offered)[]) {
      // An entry is replaced while it is empty or still what was offered. A discount of 100 left
      // untouched becomes 95 when the revised quotation is opened; a typed 90 stays.
      if (!entries[key] || entries[key] === offered[key]) entries[key] = next[key] ?? '';
    }
    // Updated after the loop, which has to compare with the former offer.
    offered = { ...offered, ...next };
  }

  async function toggle(wanted: QuotationSlot): Promise<void> {
    const current = record.value;
    if (!current || documents.running.value || work.busy.value || work.blocked.value) return;
    // Asking for the slot that is already open closes it.
    if (slot.value === wanted) return close();
    slot.value = wanted;
    documents.failure.value = '';
    offer({
      discountRate: wanted === 'revisedQuotationFileId' ? '95' : '100',
      quantity: '1',
      quickName: current.opportunity.name || '定制产品/服务',
      quickPrice: offeredPrice(current),
      quickUnit: '台',
      validUntil: addDays(shanghaiToday(), 30),
    });
    const isCurrent = work.isCurrent();
    const [allowed, found] = await Promise.all([mayManageProducts(), readProducts(isCurrent)]);
    if (!isCurrent()) return;
    canManageProducts.value = allowed === true;
    // Takes a plain refusal of the right and a list that was read and found empty. If the list
    // could not be told, `found` is undefined and nothing is claimed.
    hasNone.value = allowed === false && found?.length === 0;
  }

  async function readProducts(isCurrent: () => boolean) {
    const found = await listQuotableProducts();
    if (!isCurrent()) return undefined;
    products.value = found ?? [];
    quickWanted.value = false;
    // A product chosen earlier may no longer be on offer; keeping its id would quote something the
    // list does not show.
    if (!products.value.some(({ id }) => id === entries.productId)) entries.productId = '';
    return found;
  }

  async function generate(): Promise<void> {
    const wanted = slot.value;
    const current = record.value;
    // `begin` also clears the old texts, so it must come before the checks, whose refusals are
    // written into the same place.
    if (!wanted || !current || !documents.begin('QUOTATION')) return;
    // A blank quantity counts as 1, and the same value is checked here and quoted below.
    const quantity = entries.quantity.trim() || '1';
    const fault =
      quantityFault(quantity, decimals.value) ||
      discountFault(entries.discountRate) ||
      validUntilFault(entries.validUntil);
    if (fault) return refuse(fault);
    if (quick.value) {
      // The new product is made in a step of its own, which has to end well before the quotation
      // is submitted.
      if (!(await prepareProduct())) return;
    } else if (!entries.productId) return refuse('请选择报价产品。');
    const remark = stage.reason.value.trim();
    await writing.submit({
      ...quotationTerms(current.opportunity.name, wanted),
      lines: [quotedLine({ ...entries, quantity })],
      ...(remark && { remark }),
      slot: wanted,
      validUntil: entries.validUntil || addDays(shanghaiToday(), 30),
    });
  }

  async function take(
    round: QuotationSnapshot,
    { slot: filled }: { slot: QuotationSlot },
  ): Promise<void> {
    const isCurrent = documents.step.visit();
    await documents.reread();
    if (!isCurrent()) return;
    // Uses the slot of the submission, because the open one may have been closed in the meantime.
    stage.evidence[filled] = round.xlsxRecordFileId;
    latest.value = round;
    close();
    documents.success.value = `已AI生成正式报价单 ${round.quotationNumber}（V${round.versionNo} · 含税总额 ${formatMoney(round.totalAmount)}），并自动关联至当前报价附件。`;
  }

  function refuse(text: string) {
    documents.failure.value = text;
  }

  async function prepareProduct(): Promise<boolean> {
    // Carries a fault in the entries out of the step. Such a fault is not thrown, so it is not
    // treated like a failed write whose outcome has to be looked into.
    let fault = '';
    const ready = await documents.step.run(
      async (isCurrent) => {
        fault = await addProduct(isCurrent);
      },
      async (error) => refuse(await tellFailedWrite(error, describe(error), documents.reread)),
    );
    if (ready && fault) refuse(fault);
    return ready && !fault;
  }

  /** What is wrong with the entered product, or the empty text once there is one. */
  async function addProduct(isCurrent: () => boolean): Promise<string> {
    const name = entries.quickName.trim();
    const standardPrice = typedNumber(entries.quickPrice);
    if (!name || !isAmountAboveZero(standardPrice)) {
      return products.value.length > 0
        ? '请选择报价产品，或填写有效的新产品名称与大于 0 的单价。'
        : '当前企业尚无启用人民币产品，请填写产品名称与大于 0 的标准单价后一键生成。';
    }
    // Asked before anything is created, so a refused price leaves no product behind.
    const fault = await priceFault(standardPrice);
    if (fault) return fault;
    const unitName = entries.quickUnit.trim() || '项';
    const made = await makeProduct({ name, standardPrice, unitName });
    // Reading replaces the list and may empty the chosen id, so the new product is added and
    // chosen only after it.
    await readProducts(isCurrent);
    if (!isCurrent()) return '';
    products.value = withProduct(products.value, made);
    // With the new product chosen and quick mode off, another `generate` after a failed quotation
    // uses this product, as long as the list is not empty, and does not create a second one.
    entries.productId = made.id;
    quickWanted.value = false;
    return '';
  }
}
