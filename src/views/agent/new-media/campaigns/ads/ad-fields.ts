/*
 * Describes the inputs of two forms that share one AdForm: the binding of a plan to a remote
 * campaign, and the report of a conversion. CONVERSIONS feeds the choices of both, so the goal and
 * the reported event use the same codes.
 */
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import type { AdForm } from './ad-form';

const BID_STRATEGIES = { OCPA: '按转化出价（oCPA）', CPC: '按点击出价（CPC）' };

/** What the platform optimises for, and what it is told about */
export const CONVERSIONS = {
  QUALIFIED_LEAD: '有效线索',
  BOOKED_DEMO: '预约演示',
  CLOSED_DEAL: '成交',
};

/**
 * usePlanAds settles exactly these keys after a binding is saved, so a field added here is settled
 * with it.
 */
export const BINDING_FIELDS: readonly FormField<AdForm>[] = [
  { key: 'advertiserAccountId', label: '广告主账户 ID', wide: true },
  { key: 'externalCampaignId', label: '远端广告计划 ID' },
  { key: 'externalAdgroupId', label: '远端广告组 ID' },
  { key: 'bidStrategy', label: '出价方式', options: labelOptions(BID_STRATEGIES) },
  { key: 'deepConversionGoal', label: '优化目标', options: labelOptions(CONVERSIONS) },
  { key: 'dailyBudgetYuan', label: '日预算（元）', type: 'amount' },
  { key: 'bidCpaYuan', label: '转化出价（元）', type: 'amount' },
  { key: 'autoPauseOnBreaker', label: '达到日上限时自动暂停远端计划', type: 'tick' },
  {
    key: 'pushToRemotePlatform',
    label: '保存时推送到广告平台（首次推送即开始投放）',
    type: 'tick',
  },
];

/**
 * Spaces alone do not satisfy the required click id, since report checks it again after trimming.
 */
export const POSTBACK_FIELDS: readonly FormField<AdForm>[] = [
  {
    key: 'attributionClickId',
    label: '点击归因 ID（click_id / callback）',
    max: 2000,
    required: true,
    wide: true,
  },
  { key: 'conversionEvent', label: '转化事件', options: labelOptions(CONVERSIONS) },
  { key: 'conversionValueYuan', label: '转化价值（元）', type: 'amount' },
  { key: 'crmContractOrOrderId', label: '关联合同或订单 ID', wide: true },
];
