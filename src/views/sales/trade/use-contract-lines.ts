import { shallowRef } from 'vue';

import { tradeProductSelectionsApi } from '@/api/sales/trade-records';
import type { BusinessRecord } from '@/api/sales/trade-records';
import type { PageWork } from '@/records/desktop/use-page-work';

import { offerOf } from './trade-form';
import type { TradeDrawer } from './use-trade-drawer';

const MOST_LINES = 100;

/** The products of the open contract, and the list from which they are picked. */
export function useContractLines({ drawer, work }: { drawer: TradeDrawer; work: PageWork }) {
  const { form, lines } = drawer;
  const products = shallowRef<readonly BusinessRecord<'products'>[]>();

  return { canPick, close, open, pick, products, remove };

  /** Prices hold for a day and a currency. */
  function canPick(): boolean {
    return Boolean(form.orderDate) && /^[A-Za-z]{3}$/.test(form.currency ?? '');
  }

  async function open(): Promise<void> {
    if (!canPick() || work.busy.value) return;
    await work.read(async (isCurrent) => {
      const read = await tradeProductSelectionsApi(form.orderDate ?? '', form.currency ?? '');
      if (isCurrent()) products.value = read;
    });
  }

  function close() {
    products.value = undefined;
  }

  function pick(id: string) {
    const product = products.value?.find((offered) => offered.id === id);
    const named = lines.value.some(({ productId }) => productId === id);
    if (!product || named || lines.value.length >= MOST_LINES) return;
    lines.value.push({
      ...offerOf(product),
      discountRate: '0',
      productId: id,
      productName: product.data.name,
      quantity: '1',
      quantityPrecision: product.data.quantityPrecision ?? 2,
      unitPrice: product.amountText ?? '0.00',
    });
    close();
  }

  function remove(productId: string) {
    lines.value = lines.value.filter((line) => line.productId !== productId);
  }
}
