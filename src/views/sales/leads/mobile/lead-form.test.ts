/*
 * Checks the contact rules of the lead forms: which field a fault is shown at, when a replacement
 * may be saved, and which values fit a mask.
 */
import { expect, it } from 'vitest';

import { fitsMask, leadContactRules } from './lead-contact-write';
import { contactFault, leadFormModel } from './lead-form';
import type { LeadFormModel } from './lead-form';

// Each row is typed over an empty form. A purpose alone is no fault, and a result without a fault
// names `purpose` because that is the fallback field.
it.each<[Partial<LeadFormModel>, string, string]>([
  [{ purpose: '备用' }, 'purpose', ''],
  [{ mobile: '1234', purpose: '' }, 'mobile', '手机号需为5至40个数字或电话格式字符。'],
  [{ mobile: '+(0571) 138 1234-6027', purpose: '来电' }, 'purpose', ''],
  [{ email: 'gu@', purpose: '来电' }, 'email', '请填写有效邮箱地址。'],
  [{ email: 'gu@example.cn' }, 'purpose', '填写联系方式时请写明使用目的和修改依据。'],
])('of a new lead with %j the %s says "%s"', (typed, field, text) => {
  expect(contactFault({ ...leadFormModel(), ...typed })).toEqual({ field, text });
});

it('a ticked contact value may be cleared; without a tick there is nothing to save', () => {
  const model = { email: '', mobile: '', purpose: '号码停用', replaceEmail: false };
  const check = (replaceMobile: boolean) => {
    const { mobile, purpose } = leadContactRules({ ...model, replaceMobile });
    // An empty text is falsy, so the purpose is asked only when the mobile number has no fault.
    return mobile.fault() || purpose.fault();
  };
  expect(check(true)).toBe('');
  expect(check(false)).toBe('请至少选择一项要修改的联系方式。');
});

// Spaces and hyphens in the value do not count, and the visible digits at both ends must match.
it.each([
  ['138****4477', '138 6120-4477', true],
  ['138****4477', '13861200000', false],
  ['g***@example.cn', 'gu@example.cn', true],
  [null, '', true],
  ['138****4477', '', false],
  [null, '13861204477', false],
])('behind %s there may be "%s": %s', (mask, value, fits) => {
  expect(fitsMask(mask, value)).toBe(fits);
});
