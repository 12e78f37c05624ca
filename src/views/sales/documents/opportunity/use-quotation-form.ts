/*
 * Keeps the fields and product lines of the next quotation round, checks them and sends them as a
 * draft. It shares the workspace's write step, so a round cannot be submitted while another write
 * of the workspace runs. Each time the workspace has read its data, choices that no longer exist
 * are removed here. Saving closes the form but keeps its content, from which the next round
 * starts; another opportunity resets it.
 */
import { computed, reactive, ref, watch } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import { createQuotationApi } from '@/api/sales/sales-documents';
import type { QuotationDraft, QuotationSnapshot } from '@/api/sales/sales-documents';
import {
  discountFault,
  quantityFault,
  quotedLine,
  validUntilFault,
} from '@/api/sales/quotation-line';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { addDays, shanghaiToday } from '@/shared/date-range';
import { formatMoney } from '@/shared/money';

import type { DocumentedOpportunity, OfficeWorkspace } from './use-office-workspace';

export type QuotationForm = ReturnType<typeof useQuotationForm>;

const emptyLine = () => ({ discountRate: '100', productId: '', quantity: '1' });

type Line = ReturnType<typeof emptyLine>;

/**
 * A function and not a constant, so that each reset counts the 30 days from the current day in
 * Shanghai.
 */
const emptyTerms = () => ({
  paymentTerms: '签约后5个工作日内支付100%款项',
  quotationTitle: '',
  sellerName: '',
  templateId: '',
  validUntil: addDays(shanghaiToday(), 30),
});

/** The next round; it starts from what the last one of the same opportunity was made of. */
export function useQuotationForm(options: {
  opportunity: Readonly<DocumentedOpportunity>;
  workspace: OfficeWorkspace;
}) {
  const { opportunity, workspace } = options;
  const open = ref(false);
  const fields = reactive(emptyTerms());
  const lines = ref([emptyLine()]);
  /** The user wanted to go on, and sees what is wrong with the lines. */
  const checked = ref(false);
  const saved = ref('');
  // Fields and lines as one text. Comparing it with the saved text tells whether the user has
  // changed anything, without tracking single inputs.
  const content = computed(() => JSON.stringify([fields, lines.value]));
  const allowed = computed(
    () =>
      opportunity.canEdit &&
      opportunity.opportunityStage !== 'WON' &&
      opportunity.opportunityStage !== 'LOST',
  );
  // A form left open disappears once the opportunity is won, lost or no longer editable, and then
  // does not count as dirty either.
  const shown = computed(() => open.value && allowed.value);

  const writing = usePendingWrite({
    describe: (error) => safeServerMessage(error, '生成结构化报价快照失败。'),
    info: workspace.success,
    onSaved(round: QuotationSnapshot) {
      open.value = false;
      // The text waits until settle has read the rounds again, so the new round is in the list
      // when it is announced.
      return workspace.settle(() => toldOf(round));
    },
    reread: workspace.reread,
    send: (draft: QuotationDraft) => createQuotationApi(opportunity.opportunityId, draft),
    step: workspace.step,
  });
  watch(
    () => opportunity.opportunityId,
    () => {
      writing.discard();
      open.value = false;
      Object.assign(fields, emptyTerms());
      lines.value = [emptyLine()];
    },
  );
  watch(workspace.written, (written) => {
    const products = written?.products ?? [];
    const templates = written?.templates ?? [];
    // An empty list also comes from a workspace that was just reset, so it is no proof that the
    // chosen products are gone, and the lines stay as they are.
    if (products.length === 0) return;
    // Has to be worked out before the lines and the master are corrected below, since those
    // corrections change the content.
    const untouched = !open.value || content.value === saved.value;
    for (const line of lines.value) {
      if (!products.some(({ id }) => id === line.productId)) line.productId = '';
    }
    const master = templates.find(({ id }) => id === fields.templateId);
    // Masters that could not be read arrive as an empty list, so the choice is then kept.
    // Otherwise a master that is missing or not published is dropped.
    if (templates.length > 0 && master?.templateState !== 'PUBLISHED') fields.templateId = '';
    // Takes the corrections into the baseline, so that an untouched form does not turn dirty
    // through a refresh. Edits by the user remain dirty.
    if (untouched) saved.value = content.value;
  });

  return {
    addLine: () => void lines.value.push(emptyLine()),
    allowed,
    dirty: computed(() => shown.value && content.value !== saved.value),
    // Before the first submit no faults are shown, so a line just added does not greet the user
    // with errors.
    faultsOf: (line: Line) => (checked.value ? faultsIn(line) : []),
    fields,
    lines,
    removeLine: (index: number) => void lines.value.splice(index, 1),
    shown,
    submit,
    toggle,
    validUntilError: computed(() => (checked.value ? validUntilFault(fields.validUntil) : '')),
  };

  function toggle() {
    open.value = !open.value;
    checked.value = false;
    // The baseline is taken anew at each toggle, so a form just opened is clean even when it holds
    // the content of the last round.
    saved.value = content.value;
  }

  /** Of quantity, discount and product; without a product a line is none. */
  function faultsIn(line: Line): string[] {
    const { discountRate, productId, quantity } = line;
    if (!productId) return [];
    const product = workspace.written.value?.products?.find(({ id }) => id === productId);
    // Only repeats are at fault. With products A, B and A, the first line is its own first match
    // and passes, while the third finds the first line and gets the message.
    const first = lines.value.find((other) => other.productId === productId);
    return [
      quantityFault(quantity, product?.quantityPrecision),
      discountFault(discountRate),
      first === line ? '' : '同一产品不能重复添加。',
    ];
  }

  async function submit(): Promise<void> {
    if (workspace.writing.value || !allowed.value) return;
    checked.value = true;
    // Lines without a product are left out silently, so an empty last line does not block the
    // submit.
    const sent = lines.value.filter(({ productId }) => productId);
    if (validUntilFault(fields.validUntil)) return;
    // The list holds an empty text for a check that passed, so its length says nothing and its
    // entries have to be looked at.
    if (sent.some((line) => faultsIn(line).some(Boolean))) return;
    if (sent.length === 0) {
      workspace.success.value = '';
      workspace.failure.value = '请至少选择 1 项有效产品并填写大于 0 的数量。';
      return;
    }
    // Blank text leaves the key out of the draft altogether, and other text is sent trimmed.
    const given = (key: string, text: string) => (text.trim() ? { [key]: text.trim() } : {});
    await writing.submit({
      deliveryTerms: '合同生效后3个工作日内开通授权并启动实施服务',
      lines: sent.map(quotedLine),
      ...given('paymentTerms', fields.paymentTerms),
      ...given('quotationTitle', fields.quotationTitle),
      ...given('sellerName', fields.sellerName),
      templateId: fields.templateId || null,
      ...given('validUntil', fields.validUntil),
    });
  }
}

function toldOf({ quotationNumber, totalAmount, versionNo }: QuotationSnapshot): string {
  return `已生成报价快照 ${quotationNumber}（V${versionNo} · 含税总额 ${formatMoney(totalAmount)}），并自动归档 .xlsx 正式报价单。`;
}
