import type { ExternalMallOrderLine } from '@/api/sales/contract-documents';

export const emptyMallLine = (): ExternalMallOrderLine => ({
  discountRate: '0.00',
  productName: '',
  quantity: '1',
  skuCode: '',
  unit: '套',
  unitPrice: '',
});

/** The sum of the lines, each rounded to the cent by itself; a line that cannot be read adds nothing. */
export function mallOrderTotal(lines: readonly ExternalMallOrderLine[]): string {
  const cents = lines.reduce((sum, { discountRate, quantity, unitPrice }) => {
    const [count = 0, price = 0, off = 0] = [quantity, unitPrice, discountRate].map(Number);
    const readable = [count, price, off].every(Number.isFinite);
    if (!readable || count <= 0 || price < 0 || off < 0 || off >= 100) return sum;
    return sum + Math.round(count * price * ((100 - off) / 100) * 100);
  }, 0);
  return (cents / 100).toFixed(2);
}
