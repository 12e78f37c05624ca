/*
 * Offers the products for the day and currency of the open contract and turns a picked one into a
 * line of the drawer's form. open() reads them for the picker, and pick() adds a line and closes
 * it. Apart from that, a watcher looks up the offer of a new contract whenever its terms change,
 * merely to learn whether there is one.
 */
import { ref, shallowRef, watch } from 'vue';

import { tradeProductSelectionsApi } from '@/api/sales/trade-records';
import type { BusinessRecord, BusinessRecordKind } from '@/api/sales/trade-records';
import type { PageWork } from '@/records/desktop/use-page-work';
import { useStep } from '@/records/use-step';

import { offerOf } from './trade-form';
import type { TradeDrawer } from './use-trade-drawer';

const MOST_LINES = 100;

/** The products of the open contract, and the list from which they are picked. */
export function useContractLines(context: {
  drawer: TradeDrawer;
  kind: BusinessRecordKind;
  work: PageWork;
}) {
  const { drawer, kind, work } = context;
  const { form, lines } = drawer;
  const products = shallowRef<readonly BusinessRecord<'products'>[]>();
  /** Known before the rest of a new contract is typed; the picker tells of a failure. */
  const noneOffered = ref(false);
  const look = useStep({ describe: () => '' });

  // Yields the terms as one string, so typing in other fields asks nothing, and neither does a
  // half-typed currency such as "CN".
  watch(
    () => drawer.creating.value && kind === 'contracts' && canPick() && terms().join(' '),
    (asked) => {
      noneOffered.value = false;
      // Stops the earlier look even when no new one follows, so a late answer for old terms cannot
      // set the notice.
      look.stop();
      if (!asked) return;
      void look.start(async (isCurrent) => {
        const offered = await tradeProductSelectionsApi(...terms());
        if (isCurrent()) noneOffered.value = offered.length === 0;
      });
    },
  );

  return { canPick, close, noneOffered, open, pick, products, remove };

  function terms(): [day: string, currency: string] {
    return [form.orderDate ?? '', form.currency ?? ''];
  }

  /** Prices hold for a day and a currency. */
  function canPick(): boolean {
    return Boolean(form.orderDate) && /^[A-Za-z]{3}$/.test(form.currency ?? '');
  }

  async function open(): Promise<void> {
    if (!canPick() || work.busy.value) return;
    await work.read(async (isCurrent) => {
      const read = await tradeProductSelectionsApi(...terms());
      if (isCurrent()) products.value = read;
    });
  }

  function close() {
    products.value = undefined;
  }

  function pick(id: string) {
    const product = products.value?.find((offered) => offered.id === id);
    const named = lines.value.some(({ productId }) => productId === id);
    // A product stands on a contract once, as remove() finds lines by productId. A refused pick
    // leaves the picker open.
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
