import { NOTHING_TO_QUOTE } from '@/api/sales/quotable-products';
import { listActiveProductsApi } from '@/api/sales/sales-documents';
import type { ActiveProduct } from '@/api/sales/sales-documents';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { shanghaiToday } from '@/shared/date-range';
import { sameDecimal } from '@/shared/display-format';

/** Products are priced in yuan: the amount of an opportunity in another currency says nothing. */
export const offeredPrice = ({ expectedAmountText, opportunity }: OpportunityRecord): string =>
  opportunity.currency === 'CNY' ? expectedAmountText || '1000' : '';

/** What is wrong with the price of a new product, or the empty text. */
export async function priceFault(price: string): Promise<string> {
  const { checkMoneyText } = await import('@/api/sales/trade-form-rules');
  return checkMoneyText(price);
}

/** A product that is made here is counted by the piece. */
export const decimalsOf = (products: readonly ActiveProduct[], productId: string) =>
  productId ? products.find(({ id }) => id === productId)?.quantityPrecision : 0;

/** Told to who has no right to make the first product; the service decides on it. */
export const NO_PRODUCT_TO_QUOTE = `${NOTHING_TO_QUOTE}也可直接关联已上传的报价单附件。`;

/** Nothing when it could not be read. */
export function mayManageProducts(): Promise<boolean | undefined> {
  return import('@/api/sales/trade-records')
    .then(({ tradeOptionsApi }) => tradeOptionsApi())
    .then((trade) => trade.canManageProducts)
    .catch(() => undefined);
}

type QuickProduct = Pick<ActiveProduct, 'name' | 'standardPrice' | 'unitName'>;

/**
 * Makes a product for a quotation. After a lost answer the next press looks in
 * the catalogue first and takes the one that was made.
 */
export function useQuickProduct(): (product: QuickProduct) => Promise<ActiveProduct> {
  let sentCode = '';

  return async (product) => {
    const made = (await findMade(product)) ?? (await create(product));
    sentCode = '';
    return made;
  };

  async function findMade({
    name,
    standardPrice,
  }: QuickProduct): Promise<ActiveProduct | undefined> {
    if (!sentCode) return undefined;
    const products = await listActiveProductsApi();
    return products.find(
      (made) =>
        made.code === sentCode &&
        made.name === name &&
        sameDecimal(made.standardPrice, standardPrice),
    );
  }

  async function create(product: QuickProduct): Promise<ActiveProduct> {
    const { createTradeRecordApi, reserveTradeNumberApi } =
      await import('@/api/sales/trade-records');
    const reserved = await reserveTradeNumberApi('products').catch(() => undefined);
    const today = shanghaiToday();
    const spare = `PRD-${today.replaceAll('-', '')}-${1000 + Math.floor(Math.random() * 9000)}`;
    sentCode = reserved?.number || spare;
    const { id } = await createTradeRecordApi(
      'products',
      {
        ...product,
        code: sentCode,
        currency: 'CNY',
        description: '商机阶段推进快速建档产品',
        quantityPrecision: '0',
        specification: '标准交付规格',
        validFrom: today,
      },
      reserved?.reservationId,
    );
    return { ...product, code: sentCode, currency: 'CNY', id, status: 'ACTIVE' };
  }
}

/** Also when the catalogue cannot be read now: another press must not make another product. */
export function withProduct(
  products: readonly ActiveProduct[],
  made: ActiveProduct,
): readonly ActiveProduct[] {
  return products.some(({ id }) => id === made.id) ? products : [made, ...products];
}
