/*
 * Puts one bad amount, one good amount and one bad month through a single call; '12800.5' passes
 * with one decimal, '202612' fails without its hyphen.
 */
import { expect, test } from 'vitest';

import { emptyHrForm, hrFormFaults } from './hr-form';

test('months and amounts that no payslip takes are all named at once', () => {
  const form = { ...emptyHrForm('PAYROLL'), basic: '1.2万', bonus: '12800.5', period: '202612' };
  const { basic, bonus, period } = hrFormFaults('PAYROLL', form);
  expect({ basic, bonus, period }).toEqual({
    basic: '基本工资须为非负数，最多2位小数。',
    bonus: undefined,
    period: '月份须为YYYY-MM，例如2026-12。',
  });
});
