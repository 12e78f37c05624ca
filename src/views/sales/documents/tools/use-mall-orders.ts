/*
 * Lists the orders of an external shop and takes in one that is typed by hand. `orderOf` turns the
 * fields and lines into an order, `submit` hands it to the pending write, and `onSaved` reports
 * the contract made from it. Opening and closing drop the list but not the typed order, and saving
 * does not empty it either.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import {
  listExternalMallOrdersApi,
  syncExternalMallOrdersApi,
} from '@/api/sales/contract-documents';
import type {
  ExternalMallOrder,
  ExternalMallOrderLine,
  MallOrderStatus,
  SyncedMallOrder,
} from '@/api/sales/contract-documents';
import { isSoundInLine } from '@/api/sales/mall-order-rules';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { formatMoney } from '@/shared/money';

import { useOrderedSteps } from '../ordered-steps';
import { emptyMallLine, mallOrderTotal } from './mall-order-total';

/** Orders of the tenant's own shop, and the one that is typed in; it outlasts the dialog. */
export function useMallOrders(options: { onSynced: () => void; open: () => boolean }) {
  const { onSynced, open } = options;
  const steps = useOrderedSteps();
  const { failure, success } = steps;
  const { busy: loading, run: read } = steps.kind();
  const { busy, step } = steps.kind();
  const orders = shallowRef<readonly ExternalMallOrder[]>();
  const form = reactive({
    buyerName: '',
    buyerTaxNo: '',
    externalOrderNo: '',
    mallChannel: 'OFFICIAL_WEB',
    orderStatus: 'PENDING_SIGN' as MallOrderStatus,
    sellerName: '',
  });
  /** The user wanted to take the order in, and sees what is missing; the service decides on it. */
  const checked = ref(false);
  // A deep `ref`, unlike `orders`: a change within one line has to reach `total`.
  const lines = ref([emptyMallLine()]);
  const total = computed(() => mallOrderTotal(lines.value));
  const { release, submit } = usePendingWrite({
    describe: (error) => safeServerMessage(error, '同步外部商城订单并生成购买合同失败。'),
    info: success,
    // The form keeps its contents after saving, so `checked` goes back to stop it from showing
    // faults. `onSynced` comes last, once `load` has resolved.
    async onSaved(made: SyncedMallOrder) {
      // Any status other than EFFECTIVE is told as awaiting signature.
      const stage = made.orderStatus === 'EFFECTIVE' ? '已生效履约版' : '待签署价格冻结版';
      checked.value = false;
      success.value = `外部订单 ${made.externalOrderNo} 已同步生成合同 ${made.contractNo}（${stage} · ${formatMoney(made.totalAmount)}）。`;
      await load();
      onSynced();
    },
    reread: load,
    send: syncExternalMallOrdersApi,
    step,
  });

  // `checked` is left alone here, so faults that were showing are there again when the dialog
  // reopens.
  watch(
    open,
    () => {
      steps.stop();
      release();
      orders.value = undefined;
      if (open()) void load();
    },
    { immediate: true },
  );

  return {
    addLine: () => void lines.value.push(emptyMallLine()),
    busy,
    failure,
    form,
    // Judges the line as it would be sent: an emptied discount counts as '0.00', an emptied unit
    // as '套'.
    isFaulty: (line: ExternalMallOrderLine, key: keyof ExternalMallOrderLine) =>
      checked.value && !isSoundInLine(sentLine(line), key),
    lines,
    load,
    loading,
    missing: (key: 'buyerName' | 'externalOrderNo' | 'mallChannel', label: string) =>
      checked.value && !form[key].trim() ? `请填写${label}。` : '',
    orders,
    // The last line can go too; the total is then '0.00'.
    removeLine: (index: number) => void lines.value.splice(index, 1),
    // Nothing is held back here: raising `checked` makes gaps visible, and the order goes to the
    // pending write either way.
    submit() {
      checked.value = true;
      return submit(orderOf());
    },
    success,
    total,
  };

  function load(): Promise<boolean> {
    return read('读取外部商城同步订单失败。', async (isCurrent) => {
      const listed = await listExternalMallOrdersApi();
      if (isCurrent()) orders.value = listed;
    });
  }

  // Spreading an empty text adds no key, so a blank tax number or seller is left out instead of
  // being sent as ''.
  function orderOf() {
    const buyerTaxNo = form.buyerTaxNo.trim();
    const sellerName = form.sellerName.trim();
    return {
      buyerName: form.buyerName.trim(),
      ...(buyerTaxNo && { buyerTaxNo }),
      externalOrderNo: form.externalOrderNo.trim(),
      lines: lines.value.map(sentLine),
      mallChannel: form.mallChannel.trim(),
      orderStatus: form.orderStatus,
      ...(sellerName && { sellerName }),
      totalAmount: total.value,
    };
  }
}

/**
 * Blank discount and unit get their defaults; a blank quantity or price stays '' and is not
 * replaced by a number.
 */
const sentLine = (line: ExternalMallOrderLine): ExternalMallOrderLine => ({
  discountRate: line.discountRate.trim() || '0.00',
  productName: line.productName.trim(),
  quantity: line.quantity.trim(),
  skuCode: line.skuCode.trim(),
  unit: line.unit.trim() || '套',
  unitPrice: line.unitPrice.trim(),
});
