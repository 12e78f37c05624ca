import type { QuotationDraft, QuotationSnapshot } from '../../../src/api/sales/office-documents';
import { capitalAmount } from '../../core/capital-amount';
import { invalid } from '../../core/error';
import { lineAmount, moneyText, sumOf } from '../../core/money';
import type { Gateway, GatewayUser } from '../../core/types';
import { tradeBook } from '../trade/trade-book';
import { documentBook } from './document-book';

/** The rounds of each opportunity's quotation, newest first. */
export function quotationBook() {
  const rounds = new Map<string, QuotationSnapshot[]>();
  return {
    add(opportunityId: string, round: QuotationSnapshot) {
      const earlier = rounds.get(opportunityId) ?? [];
      for (const old of earlier) {
        if (old.snapshotStatus === 'ACTIVE') old.snapshotStatus = 'SUPERSEDED';
      }
      rounds.set(opportunityId, [round, ...earlier]);
    },
    of: (opportunityId: string): readonly QuotationSnapshot[] => rounds.get(opportunityId) ?? [],
  };
}

export function registerQuotations(gateway: Gateway): void {
  const documents = gateway.part(documentBook);
  const quotations = gateway.part(quotationBook);
  const trade = gateway.part(tradeBook);
  let count = 0;

  function priced({ lines }: QuotationDraft, user: GatewayUser) {
    if (!lines?.length) throw invalid({ lines: '报价至少包含一项产品。' });
    const products = trade.seenBy(user, 'products');
    return lines.map(({ discountRate, productId, quantity, remark }) => {
      const product = products.find(({ id, status }) => id === productId && status === 'ACTIVE');
      if (product?.fields.currency !== 'CNY')
        throw invalid({ productId: '请选择在售的报价产品。' });
      if (!(Number(quantity) > 0)) throw invalid({ quantity: '报价数量必须大于 0。' });
      const paid = Number(discountRate || '100');
      if (!(paid > 0 && paid <= 100))
        throw invalid({ discountRate: '折扣率需大于 0 且不超过 100。' });
      const { standardPrice: unitPrice } = product.fields;
      const amountAt = (off: number) =>
        lineAmount({ discountRate: off.toFixed(2), quantity, unitPrice });
      return {
        amount: amountAt(100 - paid),
        cells: [product.fields.name, quantity, product.fields.unitName, unitPrice, `${paid}%`],
        full: amountAt(0),
        remark: remark ?? '',
      };
    });
  }

  gateway.post<QuotationDraft, QuotationSnapshot>(
    '/crm-api/v1/opportunities/:id/quotations',
    async ({ body, params, user }) => {
      const stored = documents.worksOn(params.id, user);
      const lines = priced(body, user);
      const original = sumOf(lines.map(({ full }) => full));
      const total = sumOf(lines.map(({ amount }) => amount));
      const totalAmount = moneyText(total);
      const versionNo = quotations.of(stored.id).length + 1;
      count += 1;
      const day = gateway.clock.iso().slice(0, 10).replaceAll('-', '');
      const quotationNumber = `BJ-${day}-${String(count).padStart(4, '0')}`;
      const title = body.quotationTitle?.trim() || `${stored.name}-报价单`;
      const file = await documents.write(stored, user, {
        name: `${title}-V${versionNo}`,
        preview: {
          sheets: [
            {
              bannerLines: [title, `报价编号：${quotationNumber}`],
              headers: ['产品', '数量', '单位', '单价（元）', '折扣', '小计（元）', '备注'],
              rows: [
                ...lines.map(({ amount, cells, remark }) => [...cells, amount, remark]),
                ['含税总额', '', '', '', '', totalAmount, capitalAmount(totalAmount)],
              ],
              sheetName: '报价明细',
            },
          ],
          title,
        },
        reason: '生成报价单',
      });
      const round: QuotationSnapshot = {
        convertedContractId: null,
        discountAmount: moneyText(original - total),
        id: file.id,
        originalAmount: moneyText(original),
        quotationNumber,
        snapshotStatus: 'ACTIVE',
        totalAmount,
        totalAmountUppercase: capitalAmount(totalAmount),
        validUntil: body.validUntil ?? null,
        versionNo,
        xlsxFilename: file.filename,
        xlsxRecordFileId: file.recordFileId,
      };
      quotations.add(stored.id, round);
      return round;
    },
    { buttons: ['CRM_OPPORTUNITY_WRITE'] },
  );
}
