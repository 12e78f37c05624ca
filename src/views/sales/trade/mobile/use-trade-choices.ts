/*
 * Provides the choices in the forms for contracts and payments, computed from the form's model so
 * that they follow what is typed. A contract's products are read for its order date and currency,
 * while its contacts and opportunities come from the customer's options. A payment's instalments
 * are read anew for each contract chosen, and choosing one may fill in the amount. In both,
 * withNone builds the lists of optional links, so a link that is already set stays visible.
 */
import { computed, watch } from 'vue';

import { tradePaymentPlansApi } from '@/api/sales/payment-plans';
import { findScanFault } from '@/api/sales/trade-form-rules';
import {
  tradeProductSelectionsApi,
  type BusinessRecord,
  type CustomerTradeOptions,
  type TradeOptions,
} from '@/api/sales/trade-records';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';
import { shanghaiToday } from '@/shared/date-range';

import { payableContracts } from '../create-rights';
import { createAmountOffer, outstandingNote, paidNote } from '../payment-plans';
import { offerOf } from '../trade-form';
import type { TradeModel } from './trade-model';
import { tradeMoneyText, trimmed } from './trade-texts';
import { onlyOne } from './use-trade-start';

interface Choice {
  label: string;
  value: string;
}

/** What a contract can refer to; what it refers to already stays among the choices. */
export function useContractChoices(options: {
  model: TradeModel;
  /**
   * A function rather than a value, so that the computed lists follow once the options arrive.
   * Until then it gives undefined, which withNone treats as no records.
   */
  ofCustomer: () => CustomerTradeOptions | undefined;
  /** An approved contract names one that it lets be won. */
  settled: boolean;
}) {
  const { model, ofCustomer, settled } = options;
  // A blank currency counts as CNY, and " usd " becomes "USD".
  const currency = computed(() => model.currency.trim().toUpperCase() || 'CNY');
  // A half-typed code such as "US" fails here, so no request goes out for it and the catalogue is
  // an empty list. That list does not count as nothing on offer, because noneOffered asks for a
  // valid code as well.
  const isPriced = () => /^[A-Z]{3}$/.test(currency.value);
  const catalogue = useBlockRead(async () =>
    isPriced() ? tradeProductSelectionsApi(model.orderDate || shanghaiToday(), currency.value) : [],
  );
  // The catalogue depends on both the day and the currency, so a change of either reads it again.
  // The normalised currency is watched: turning "usd" into "USD" causes no second read.
  watch([() => model.orderDate, currency], catalogue.reload, { immediate: true });

  return {
    add,
    catalogue,
    contacts: computed(() =>
      withNone('联系人', model.primaryContactId, ofCustomer()?.contacts, (it) => it.displayName),
    ),
    opportunities: computed(() =>
      withNone(
        '商机',
        model.opportunityId,
        ofCustomer()?.opportunities.filter(({ ended }) => !settled || !ended),
        ({ name }) => name,
      ),
    ),
    noneOffered: computed(() => isPriced() && catalogue.data.value?.length === 0),
    products: computed(() =>
      (catalogue.data.value ?? [])
        .filter(({ id }) => !model.lines.some(({ productId }) => productId === id))
        .map((product) => ({ label: productLabel(product), value: product.id })),
    ),
  };

  function productLabel(product: BusinessRecord<'products'>): string {
    const price = priceOf(product);
    if (!price) return productName(product);
    // A blank unit drops out together with its slash: "CNY/箱" with one, "CNY" without.
    const per = [currency.value, trimmed(product.data.unitName)].filter(Boolean).join('/');
    return `${productName(product)}（${tradeMoneyText(price)} ${per}）`;
  }

  function add(productId: string) {
    const product = catalogue.data.value?.find(({ id }) => id === productId);
    // An id outside the catalogue is ignored, and so is a product that already has a line, so
    // adding twice leaves one line.
    if (!product || model.lines.some((line) => line.productId === productId)) return;
    // Only a missing precision becomes 4 below; a precision of 0 is kept.
    const places = product.data.quantityPrecision;
    // What offerOf gives is spread first, so the values named after it win.
    model.lines.push({
      ...offerOf(product),
      discountRate: '0',
      productId,
      productName: productName(product) || '已选产品',
      quantity: '1',
      quantityPrecision: places ?? 4,
      unitPrice: priceOf(product) || '0.00',
    });
  }
}

/** The approved contracts, and the instalments of the chosen one. */
export function usePaymentChoices(options: {
  /**
   * Narrows the contracts to the payable ones and lets an instalment set the amount. For an
   * existing payment the amount is left alone.
   */
  creating: boolean;
  known: () => TradeOptions | undefined;
  model: TradeModel;
  /** The payment to edit */
  record: BusinessRecord | undefined;
}) {
  const { creating, known, model, record } = options;
  const planned = useBlockRead(async (config) =>
    model.contractId ? tradePaymentPlansApi(model.contractId, config) : undefined,
  );
  const plans = () => planned.data.value?.plans;
  // One instance serves all calls, because it remembers the amount it offered last and tells a
  // typed amount by the difference.
  const offerAmount = createAmountOffer();
  watch(
    () => model.contractId,
    () => {
      // No instalment has an empty id, so an amount offered for the former contract is emptied
      // here, while a typed one stays.
      followInstalment('');
      planned.clear();
      void planned.reload();
    },
    { immediate: true },
  );

  const contracts = computed(() => {
    const all = known();
    if (!all) return [];
    return creating ? payableContracts(all) : all.contracts;
  });
  // Undefined while the options are not known, or when the contract is not among those listed. The
  // currency then comes from the record being edited, and failing that is CNY.
  const chosen = computed(() => contracts.value.find(({ id }) => id === model.contractId));

  return {
    chooseInstalment,
    contracts: computed(() =>
      contracts.value.map(({ data, id }) => ({
        label: [data.number, data.name].map(trimmed).filter(Boolean).join(' · ') || id,
        value: id,
      })),
    ),
    currency: computed(
      () => trimmed((chosen.value ?? record)?.data.currency).toUpperCase() || 'CNY',
    ),
    outstanding: computed(() => outstandingNote(planned.data.value)),
    /** The contract that a new payment can only be for */
    onlyOf: (customerId: string) =>
      onlyOne(contracts.value.filter(({ data }) => !customerId || data.customerId === customerId))
        ?.id ?? '',
    instalments: computed(() =>
      withNone(
        '回款计划',
        model.paymentPlanId,
        plans()?.filter(({ status }) => status !== 'VOIDED'),
        ({ dueDate, plannedAmount, sequenceNumber }) =>
          `第 ${sequenceNumber} 期 · 计划 ${plannedAmount} · 到期 ${dueDate}`,
      ),
    ),
    paid: computed(() => paidNote(plans(), model.paymentPlanId)),
    /** What is refused as things stand; the scan may be checked meanwhile. */
    scanNote: computed(() => {
      // Without a chosen contract, or without a status on it, there is no note.
      const status = chosen.value?.data.complianceStatus;
      return status ? findScanFault('payments', status, known()?.paymentsWaitForScan) : '';
    }),
  };

  // The link and the amount change together. An empty id removes the link and takes back an
  // offered amount.
  function chooseInstalment(id: string) {
    model.paymentPlanId = id;
    followInstalment(id);
  }

  function followInstalment(id: string) {
    // With 120.01 outstanding of 300.00, an untouched amount becomes 120.01, and the next
    // instalment chosen replaces it. Once the user has typed 88, it stays 88 whichever instalment
    // follows.
    const plan = plans()?.find((known) => known.id === id);
    if (creating) model.amount = offerAmount(model.amount, plan);
  }
}

/** The records that one can refer to, or none of them. */
export function withNone<T extends { id: string }>(
  noun: string,
  chosen: string,
  records: readonly T[] | undefined,
  labelOf: (record: T) => string,
): Choice[] {
  const choices = (records ?? []).map((record) => ({ label: labelOf(record), value: record.id }));
  // A chosen id can be absent because its record was filtered out or the records are not there
  // yet. It then gets an entry at the end under a general label, so the field does not look empty.
  // With nothing chosen, the first entry covers the empty value.
  const lost = chosen && !choices.some(({ value }) => value === chosen);
  return [
    { label: `暂不关联${noun}`, value: '' },
    ...choices,
    ...(lost ? [{ label: `当前关联${noun}`, value: chosen }] : []),
  ];
}

/**
 * The standard price goes before the amount text. With neither, the result is empty: the label
 * then shows no price, and a new line starts at 0.00.
 */
const priceOf = ({ amountText, data }: BusinessRecord<'products'>): string =>
  trimmed(data.standardPrice) || trimmed(amountText);

/**
 * A blank code or name is left out along with the separator. With both blank the result is empty,
 * and a new line takes a general name instead.
 */
const productName = ({ data }: BusinessRecord<'products'>): string =>
  [data.code, data.name].map(trimmed).filter(Boolean).join(' · ');
