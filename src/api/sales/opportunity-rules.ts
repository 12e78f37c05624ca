/*
 * These rules decide whether an opportunity's fields can be saved and whether it may move to a
 * chosen stage. Fields are checked in a fixed order and the first fault comes back with its field,
 * so a form can mark it; `validateOpportunityFields` reduces that to a text. An empty text means
 * valid. Nothing is trimmed for the caller, who still has to tidy the values before sending.
 */
import { isDateText, shanghaiToday } from '@/shared/date-range';

import type {
  OpportunityReadOnlyReason,
  OpportunityRecord,
  OpportunityStage,
} from './opportunity-records';

/**
 * Typed by reason, so a new reason does not compile until it has a text.
 */
export const OPPORTUNITY_READ_ONLY_TEXTS: Readonly<Record<OpportunityReadOnlyReason, string>> =
  Object.freeze({
    CUSTOMER_INACTIVE: '所属客户已停用，商机历史可查，不能维护。',
    NOT_OWNER: '当前可查阅商机；维护需商机负责人或管理员且客户可编辑。',
    READ_ONLY_SHARE: '当前客户只读，不能维护商机。',
    TERMINAL: '商机已结束，资料和阶段历史只读。',
  });

const AMOUNT_TEXT = '金额需为正数，最多17位整数和2位小数。';

export interface OpportunityInput {
  currency: string;
  expectedAmount: string;
  expectedCloseDate: string;
  name: string;
}

export interface OpportunityFault {
  field: keyof OpportunityInput;
  message: string;
}

/** The first thing that is wrong. A stored date may stay although it has passed meanwhile. */
export function findOpportunityFault(
  { currency, expectedAmount, expectedCloseDate, name }: OpportunityInput,
  storedCloseDate?: string,
  today = shanghaiToday(),
): OpportunityFault | undefined {
  const { length } = name.trim();
  if (length === 0 || length > 160) {
    return { field: 'name', message: '商机名称需填写1至160个字符。' };
  }
  const amount = expectedAmount.trim();
  if (!/^\d{1,17}(?:\.\d{1,2})?$/.test(amount)) {
    return { field: 'expectedAmount', message: AMOUNT_TEXT };
  }
  // '0.00' passes the pattern above but has no digit from 1 to 9. Testing the text avoids a
  // conversion to a float, which cannot hold 17 digits exactly.
  if (!/[1-9]/.test(amount)) return { field: 'expectedAmount', message: '预计金额必须大于零。' };
  if (!/^[a-z]{3}$/i.test(currency.trim())) {
    return { field: 'currency', message: '币种需为三位英文字母。' };
  }
  if (!isDateText(expectedCloseDate)) {
    return { field: 'expectedCloseDate', message: '请选择有效的预计成交日期。' };
  }
  // Dates written as year, month and day sort as text just as they do in time, so `<` is enough
  // once `isDateText` has passed.
  if (expectedCloseDate !== storedCloseDate && expectedCloseDate < today) {
    return {
      field: 'expectedCloseDate',
      message: '新增或改变的预计成交日期不能早于今天；已逾期记录可保留原日期。',
    };
  }
  return undefined;
}

export function validateOpportunityFields(
  ...input: Parameters<typeof findOpportunityFault>
): string {
  return findOpportunityFault(...input)?.message ?? '';
}

export function validateStageChange(
  record: Pick<OpportunityRecord, 'availableStages' | 'canEdit'> | undefined,
  target: '' | OpportunityStage,
  reason: string,
): string {
  // The offered stages come with the record; no order of stages is known here.
  if (!target || !record?.canEdit || !record.availableStages.includes(target)) {
    return '请选择当前允许的下一阶段。';
  }
  const { length } = reason.trim();
  if (length > 500) return '变更说明不能超过500个字符。';
  const ends = target === 'WON' || target === 'LOST';
  return ends && length === 0 ? '赢单或失单必须填写原因。' : '';
}
