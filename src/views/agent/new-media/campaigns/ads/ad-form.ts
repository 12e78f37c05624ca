/*
 * Converts between the ad form, which holds amounts as text, and the requests that carry them as
 * numbers. emptyAd gives the defaults and, through its return type, the shape of the form. Callers
 * check amounts with isYuan before they send, because Number turns a blank into 0 and other text
 * into NaN.
 */
import type { AdBindingWrite, ConversionPostbackWrite } from '@/api/agent/new-media/advertising';
import type { AdCampaignBinding, DistributionPlan } from '@/api/agent/new-media/distribution';
import { filledTexts } from '@/api/agent/new-media/media-request';

/** Amounts in yuan, as they are typed */
export const emptyAd = () => ({
  advertiserAccountId: '',
  attributionClickId: '',
  autoPauseOnBreaker: true,
  bidCpaYuan: '85',
  bidStrategy: 'OCPA',
  conversionEvent: 'QUALIFIED_LEAD',
  conversionValueYuan: '0',
  crmContractOrOrderId: '',
  dailyBudgetYuan: '300',
  deepConversionGoal: 'QUALIFIED_LEAD',
  externalAdgroupId: '',
  externalCampaignId: '',
  pushToRemotePlatform: true,
});

export type AdForm = ReturnType<typeof emptyAd>;

/** 85.00 is typed as 85, and 0 stands for no amount. */
const amountOf = (text: null | string | undefined) => (Number(text) ? String(Number(text)) : '');

/**
 * Each amount falls back from the binding to the plan and then to the default: without a binding,
 * a targetCpl of 80.00 gives a bid of 80, and one of 0 gives 85. The conversion fields and
 * pushToRemotePlatform are left out of the result.
 */
export function adFormOf(plan: DistributionPlan, binding: AdCampaignBinding | undefined) {
  const usual = emptyAd();
  return {
    advertiserAccountId: binding?.advertiserAccountId ?? '',
    autoPauseOnBreaker: binding?.autoPauseOnBreaker ?? true,
    bidCpaYuan: amountOf(binding?.bidCpaYuan) || amountOf(plan.targetCpl) || usual.bidCpaYuan,
    bidStrategy: binding?.bidStrategy || usual.bidStrategy,
    dailyBudgetYuan:
      amountOf(binding?.dailyBudgetYuan) || amountOf(plan.dailyBudgetCap) || usual.dailyBudgetYuan,
    deepConversionGoal: binding?.deepConversionGoal || usual.deepConversionGoal,
    externalAdgroupId: binding?.externalAdgroupId ?? '',
    externalCampaignId: binding?.externalCampaignId ?? '',
  };
}

/** The platform knows of it. */
export const isPushed = (binding: AdCampaignBinding | undefined): boolean =>
  binding !== undefined && binding.remoteStatus !== 'NOT_PUSHED';

/**
 * Takes one to nine digits and at most two decimals: 0, 85 and 85.50 pass, while a blank, -1, 85.
 * and 85.505 do not.
 */
export const isYuan = (text: string): boolean => /^\d{1,9}(?:\.\d{1,2})?$/.test(text.trim());

/**
 * requestId is missing from the type because the action that submits the binding adds it.
 */
export function bindingOf(form: AdForm): Omit<AdBindingWrite, 'requestId'> {
  const { advertiserAccountId, externalAdgroupId, externalCampaignId } = form;
  return {
    autoPauseOnBreaker: form.autoPauseOnBreaker,
    bidCpaYuan: Number(form.bidCpaYuan),
    bidStrategy: form.bidStrategy,
    dailyBudgetYuan: Number(form.dailyBudgetYuan),
    deepConversionGoal: form.deepConversionGoal,
    pushToRemotePlatform: form.pushToRemotePlatform,
    ...filledTexts({ advertiserAccountId, externalAdgroupId, externalCampaignId }),
  };
}

/**
 * Trimming happens here so that report can test the finished click id for emptiness.
 */
export const postbackOf = (
  { attributionClickId, conversionEvent, conversionValueYuan, crmContractOrOrderId }: AdForm,
  planId: string,
): Omit<ConversionPostbackWrite, 'requestId'> => ({
  attributionClickId: attributionClickId.trim(),
  conversionEvent,
  conversionValueYuan: Number(conversionValueYuan),
  planId,
  ...filledTexts({ crmContractOrOrderId }),
});
