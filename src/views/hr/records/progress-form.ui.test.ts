/*
 * Works on draft reviews through the page while reaching into the simulated gateway's own book,
 * both to prepare a record and to see what was saved. The first test registers progress as an
 * employee, the second opens the edit form as an HR manager after the person responsible has left.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { directory } from '@gateway/core/directory';
import { staff } from '@gateway/core/people';
import { hrBook } from '@gateway/services/hr/hr-book';

import { openPage } from '@/testing/open-page';
import { act, button } from '@/testing/questions';

import HrRecords from './HrRecords.vue';

test('progress goes on from what is registered', async () => {
  const reviews = {
    render: () => h(HrRecords, { domain: 'performance', initialKind: 'PERFORMANCE' }),
  };
  const { gateway } = await openPage(reviews, { path: '/hr/performance', user: staff.sales });
  const own = gateway.part(hrBook).ofKind('1001', 'PERFORMANCE');
  const review = own.find(({ status }) => status === 'DRAFT');
  if (!review) throw new Error('The review to work with is missing');
  // Two values are registered but only one is typed below. The 90 has to survive the save, which
  // shows that the form sends the other value along and does not drop it.
  review.secret = { actualValues: { 客户回访完成率: '90', 新签合同额: '80' } };

  await act(review.title, '更新实际值 / 进展');
  await page.getByLabelText(/^新签合同额/).fill('100');
  await page.getByLabelText('操作说明').fill('又签一单');
  await button('确认更新实际值 / 进展').click();
  // The value is read again until it matches, because the click does not wait for the save to
  // arrive in the book.
  await expect
    .poll(() => review.secret.actualValues)
    .toEqual({ 客户回访完成率: '90', 新签合同额: '100' });
});

test('a metric still names whoever answers for it, also after leaving', async () => {
  const reviews = {
    render: () => h(HrRecords, { domain: 'performance', initialKind: 'PERFORMANCE' }),
  };
  const { gateway } = await openPage(reviews, { path: '/hr/performance', user: staff.hrManager });
  const all = gateway.part(hrBook).ofKind('1001', 'PERFORMANCE');
  const review = all.find(({ status }) => status === 'DRAFT');
  // The destructured metric is still the object inside the review, so setting its owner below
  // changes the record in the book.
  const [metric] = (review?.data.metrics ?? []) as { ownerUserId?: string }[];
  if (!metric || !review) throw new Error('The review to work with is missing');
  metric.ownerUserId = staff.colleague.id;
  const people = gateway.part(directory);
  people.changeStaff(people.member(staff.colleague.id)?.staffId ?? '', { left: true });

  await act(review.title, '编辑');
  // Each metric has an owner field of its own; the first belongs to the metric changed above. The
  // expected suffix is the one that nameOfChosen puts after a name from the record.
  await expect
    .element(page.getByRole('combobox', { name: /^指标负责人/ }).first())
    .toHaveValue(`${staff.colleague.name}（已离职）`);
});
