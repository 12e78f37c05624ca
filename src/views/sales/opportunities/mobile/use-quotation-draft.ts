/*
 * Lets a user have a one-product quotation written from the stage form and puts the resulting
 * spreadsheet into an evidence slot. open picks the slot, fills in starting values and loads the
 * products; generate checks the input, creates a product first if quick entry is on, sends the
 * quotation and then closes the form. The slot doubles as the open state: while it is undefined,
 * generate does nothing. Sending runs through drafts.run, so it shares the busy flag, the notice
 * and the failure text with the other drafts.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { createQuotationApi } from '@/api/sales/sales-documents';
import type { ActiveProduct, QuotationDraft } from '@/api/sales/sales-documents';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { listQuotableProducts } from '@/api/sales/quotable-products';
import {
  discountFault,
  isAmountAboveZero,
  quantityFault,
  quotedLine,
  typedNumber,
} from '@/api/sales/quotation-line';
import { STAGE_FILE_SLOT_LABELS } from '@/api/sales/stage-gate-rules';
import type { QuotationSlot } from '@/api/sales/stage-gates';
import { addDays, shanghaiToday } from '@/shared/date-range';
import { formatMoney } from '@/shared/money';
import { useOpenRequest } from '@/records/writes/use-open-request';

import {
  decimalsOf,
  mayManageProducts,
  offeredPrice,
  priceFault,
  useQuickProduct,
  withProduct,
} from '../quick-product';
import { quotationTerms } from '../quotation-terms';
import type { StageFormModel } from './stage-form';
import type { StageDrafts } from './use-stage-drafts';
import type { StageFiles } from './use-stage-files';

export type QuotationDraftForm = ReturnType<typeof useQuotationDraft>;
/** A quotation of one product, written by the service and put into its slot of the evidence. */
export function useQuotationDraft(options: {
  drafts: StageDrafts;
  files: StageFiles;
  model: StageFormModel;
  record: { value: OpportunityRecord };
}) {
  const { drafts, files, model, record } = options;
  const slot = ref<QuotationSlot>();
  const products = shallowRef<readonly ActiveProduct[]>([]);
  /** Without a fitting product in the catalogue one is entered here. */
  const quick = ref(false);
  /** Nothing to quote, and no right to change that */
  const hasNone = ref(false);
  const form = reactive({
    discountRate: '100',
    productId: '',
    quantity: '1',
    quickName: '',
    quickPrice: '',
    quickUnit: '套',
    remark: '',
  });
  const createProduct = useQuickProduct();
  const request = useOpenRequest({
    send: ({ opportunityId, ...wanted }: QuotationDraft & { opportunityId: string }) =>
      createQuotationApi(opportunityId, wanted),
  });

  return {
    close: () => (slot.value = undefined),
    form,
    generate,
    hasNone,
    open,
    products,
    quick: computed(() => quick.value || products.value.length === 0),
    /** Stands on the quotation when it gets no remark of its own. */
    reason: computed(() => model.reason.trim()),
    slot,
  };

  async function open(wanted: QuotationSlot): Promise<void> {
    // While a draft or an upload runs the call is ignored; it would otherwise clear the failure
    // text they share.
    if (drafts.running.value || files.queue.busy.value) return;
    slot.value = wanted;
    files.failure.value = '';
    // A revised quotation starts at 95 instead of the untouched 100; another rate, say 90, is
    // kept.
    if (wanted === 'revisedQuotationFileId' && form.discountRate === '100')
      form.discountRate = '95';
    form.discountRate ||= '100';
    // Fills just what is empty, so a name and price typed earlier survive reopening.
    form.quickName ||= record.value.opportunity.name || '定制解决方案';
    form.quickPrice ||= offeredPrice(record.value);
    const found = await listQuotableProducts();
    takeProducts(found ?? []);
    // Needs an answered, empty catalogue and a definite false: a list that came back as nothing
    // leaves this false, and so does an unknown right.
    hasNone.value = found?.length === 0 && (await mayManageProducts()) === false;
  }

  function takeProducts(found: readonly ActiveProduct[]) {
    products.value = found;
    quick.value = found.length === 0;
  }

  function generate(): Promise<void> {
    const wanted = slot.value;
    if (!wanted) return Promise.resolve();
    return drafts.run(wanted, async (isHere) => {
      const quantity = form.quantity.trim() || '1';
      const decimals = decimalsOf(products.value, quick.value ? '' : form.productId);
      const fault = quantityFault(quantity, decimals) || discountFault(form.discountRate);
      if (fault) return refuse(fault);
      if (quick.value) {
        const missing = await makeProduct();
        if (missing) return refuse(missing);
        // The form may have gone while the product was made; the product exists then, but no
        // quotation is sent.
        if (!isHere()) return;
      } else if (!form.productId) return refuse('请选择报价产品。');
      const { opportunity } = record.value;
      const lineRemark = form.remark.trim();
      // Without its own remark the quotation carries the reason of the stage change, while the
      // line gets none; a remark typed here goes on both.
      const remark = lineRemark || model.reason.trim();
      const round = await request.sendAgain({
        ...quotationTerms(opportunity.name, wanted),
        lines: [
          {
            ...quotedLine({ ...form, quantity }),
            ...(lineRemark && { remark: lineRemark }),
          },
        ],
        opportunityId: opportunity.id,
        ...(remark && { remark }),
        validUntil: addDays(shanghaiToday(), 30),
      });
      if (!isHere()) return;
      // The files are read again before the slot is set, so that the new file can be found among
      // them by its id.
      await files.reread();
      if (!isHere()) return;
      model[wanted] = round.xlsxRecordFileId;
      slot.value = undefined;
      drafts.notice.value = `已AI生成正式报价单 ${round.quotationNumber}（V${round.versionNo} · 含税总额 ${formatMoney(round.totalAmount)}），并自动填入${STAGE_FILE_SLOT_LABELS[wanted]}。`;
    });
  }

  function refuse(text: string) {
    files.failure.value = text;
  }

  /** What is wrong with the entered product, or the empty text once there is one. */
  async function makeProduct(): Promise<string> {
    const name = form.quickName.trim();
    const standardPrice = typedNumber(form.quickPrice);
    if (!name || !isAmountAboveZero(standardPrice)) return '请填写产品名称及大于 0 的标准单价。';
    const fault = await priceFault(standardPrice);
    if (fault) return fault;
    const unitName = form.quickUnit.trim() || '套';
    const made = await createProduct({ name, standardPrice, unitName });
    // generate reads the id from form when it builds the line. With quick off again, a retry after
    // a failed quotation quotes this product instead of making a second one.
    form.productId = made.id;
    takeProducts(withProduct((await listQuotableProducts()) ?? [], made));
    quick.value = false;
    return '';
  }
}
