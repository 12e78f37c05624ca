import { expect, test } from 'vitest';
import { h } from 'vue';

import { staff } from '@gateway/core/people';

import { openPage } from '@/testing/open-page';
import { button, field, row, text } from '@/testing/questions';

import HrRecords from './HrRecords.vue';

test('a month that has its payslip already is told before any amount is typed', async () => {
  const payslips = { render: () => h(HrRecords, { domain: 'payroll' }) };
  await openPage(payslips, { path: '/hr/payroll', user: staff.hrManager });
  await button('新增').click();
  await button('选择员工').click();
  await field('关键词').last().fill('林若溪');
  await button('查询').last().click();
  await row('林若溪 人事档案').getByRole('button').click();
  const month = field('工资月份');
  const taken = text('该员工当月已有工资单。');
  await month.fill('2026-12');
  await expect.element(taken).toBeVisible();
  await month.fill('2026-10');
  await expect.element(taken).not.toBeInTheDocument();
});
