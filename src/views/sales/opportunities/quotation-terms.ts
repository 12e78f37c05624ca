import type { QuotationSlot } from '@/api/sales/stage-gates';

/** What a quotation says beyond its products when it is written for the next stage. */
export const quotationTerms = (opportunityName: string, slot: QuotationSlot) => ({
  deliveryTerms: '合同生效后3个工作日内启动交付与验收支持',
  paymentTerms: '签约后5个工作日内对公支付合同款项',
  quotationTitle: `${opportunityName}-${slot === 'quotationFileId' ? '正式报价单' : '变更报价单'}`,
});
