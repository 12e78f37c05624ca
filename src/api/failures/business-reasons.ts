/*
 * Translates reason codes of refused requests into a failure situation and the words users read.
 * isBusinessReason narrows an arbitrary string to a known code, after which it can index
 * BUSINESS_REASONS. A second table labels the kinds of business that block a release to the pool.
 */
import { REQUEST_FAILURE_TEXTS } from '@/shared/failure-texts';

import type { FailureSituation } from './request-error';

export interface BusinessReasonEntry {
  detail?: string;
  /** The failure lists what stands in the way. */
  itemized?: boolean;
  /**
   * Wording for the public surface where it has to differ; the daily limit, for one, warns there
   * that the input will be lost.
   */
  publicDetail?: string;
  publicTitle?: string;
  refreshList?: boolean;
  /**
   * Chosen by meaning, as it steers the placement: for a public submit, placeFailure turns an
   * ended campaign (`not-found`) into the `public-closed` page, but one not yet open
   * (`business-rejected`) into an alert on the form.
   */
  situation: FailureSituation;
  title: string;
}

/**
 * The type parameter keeps the literal codes as keys while each entry is still checked; annotating
 * the table with string keys would widen BusinessReason to any string.
 */
function defineReasons<Reason extends string>(entries: Record<Reason, BusinessReasonEntry>) {
  return Object.freeze(entries);
}

/** Refusals that the gateway names by a reason code, in our own words. */
export const BUSINESS_REASONS = defineReasons({
  CONTENT_WITHDRAWN: { situation: 'not-found', title: '内容已撤回，不能再查看。' },
  HUMAN_VERIFICATION_EXPIRED: {
    situation: 'field-invalid',
    title: '验证已过期，请重新验证',
  },
  HUMAN_VERIFICATION_FAILED: {
    situation: 'field-invalid',
    title: '验证失败，请刷新验证码重试',
  },
  HUMAN_VERIFICATION_REQUIRED: { situation: 'field-invalid', title: '请先完成人机验证' },
  INBOUND_DAILY_LIMIT_REACHED: {
    publicDetail: '已填写的内容不会保存，离开页面后需要重新填写。',
    publicTitle: '今日提交已达上限，请明天再试，或通过其他方式联系提供方。',
    situation: 'business-rejected',
    title: '今日提交已达上限，请明天再试。',
  },
  INBOUND_FORM_CLOSED: {
    detail: '如需联系，请通过其他方式联系提供方。',
    situation: 'not-found',
    title: '该表单已停止收集资料',
  },
  MARKETING_CAMPAIGN_ENDED: {
    detail: '感谢关注，如需了解后续活动，请联系活动主办方。',
    situation: 'not-found',
    title: '活动报名已结束',
  },
  MARKETING_CAMPAIGN_NOT_OPEN: {
    detail: '请在活动开放报名后重新打开此链接。',
    situation: 'business-rejected',
    title: '活动暂未开放报名',
  },
  POOL_ALREADY_IN_POOL: {
    refreshList: true,
    situation: 'business-rejected',
    title: '客户已在公海中，请刷新后核对。',
  },
  POOL_ALREADY_OWNED_BY_YOU: {
    refreshList: true,
    situation: 'business-rejected',
    title: '您已是该客户的负责人，无需重复领取。',
  },
  POOL_CLAIMED_BY_OTHER: {
    detail: '已为您刷新公海列表。',
    refreshList: true,
    situation: 'business-rejected',
    title: '未能领取：客户已被其他同事领取。',
  },
  POOL_CUSTOMER_UNASSIGNED: {
    refreshList: true,
    situation: 'business-rejected',
    title: '客户当前没有负责人，不能放入公海，请刷新后核对。',
  },
  POOL_NOT_IN_POOL: {
    detail: '客户已由管理员分配负责人或已被移出公海。已为您刷新公海列表。',
    refreshList: true,
    situation: 'business-rejected',
    title: '未能领取：客户已不在公海。',
  },
  NETWORK_UNREACHABLE: {
    situation: 'unavailable',
    title: REQUEST_FAILURE_TEXTS.networkUnreachable,
  },
  POOL_RELEASE_BLOCKED: {
    detail: '请先处理以下业务后再释放：',
    itemized: true,
    situation: 'business-rejected',
    title: '客户暂不能进入公海',
  },
  POOL_REQUEST_REUSED: {
    situation: 'business-rejected',
    title: '本次操作未能完成，请刷新页面后重新操作。',
  },
  RESTORE_RETENTION_EXPIRED: {
    refreshList: true,
    situation: 'business-rejected',
    title: '已超过保留期，不能恢复。',
  },
  SESSION_UNCONFIRMED: {
    situation: 'unavailable',
    title: '暂时无法确认登录状态，请稍后重试。',
  },
  SYSTEM_ADMIN_REQUIRED: { situation: 'forbidden', title: '只有系统管理员可以执行该操作。' },
});

export type BusinessReason = keyof typeof BUSINESS_REASONS;

/**
 * Tests own keys only, so an inherited name such as `toString` is no reason, and neither is
 * undefined.
 */
export function isBusinessReason(reason: string | undefined): reason is BusinessReason {
  return reason !== undefined && Object.hasOwn(BUSINESS_REASONS, reason);
}

/** Business that keeps a customer out of the public pool. */
export const POOL_RELEASE_BLOCKER_LABELS: Readonly<Record<string, string>> = Object.freeze({
  ACTIVE_OPPORTUNITY: '存在活跃商机',
  IN_PROGRESS_CONTRACT: '存在进行中的合同',
  IN_PROGRESS_INVOICE: '存在进行中的发票业务',
  IN_PROGRESS_PAYMENT_RECEIPT: '存在进行中的回款记录',
  OUTSTANDING_PAYMENT_PLAN: '存在未结清的回款计划',
});

/**
 * Names no particular business, so it also fits a blocker that has no label in the table above.
 */
export const OTHER_BLOCKER_LABEL = '还有其他业务需要先处理';
