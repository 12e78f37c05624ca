/*
 * Prepares a draft shift whose only assigned person has left, then checks in the edit form that
 * the name is still shown and can be taken off.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { staff } from '@gateway/core/people';
import { hrBook } from '@gateway/services/hr/hr-book';

import { openPage } from '@/testing/open-page';
import { act } from '@/testing/questions';

import HrRecords from './HrRecords.vue';

test('a shift still names who has left, and lets them go', async () => {
  const shifts = { render: () => h(HrRecords, { domain: 'attendance', initialKind: 'SHIFT' }) };
  const { gateway } = await openPage(shifts, { path: '/hr/attendance', user: staff.hrManager });
  const book = gateway.part(hrBook);
  const profile = book.ofKind('1001', 'EMPLOYEE').find(({ title }) => title.startsWith('何静怡'));
  // The form is opened by the title 客服周末班 below, so the first draft found here has to be that
  // shift.
  const shift = book.ofKind('1001', 'SHIFT').find(({ status }) => status === 'DRAFT');
  if (!profile || !shift) throw new Error('The shift to work with is missing');
  profile.data = { ...profile.data, employmentState: 'EXITED' };
  // People are assigned by the user id of their profile, not by the id of the profile record.
  shift.data = { ...shift.data, assignedSubjectIds: [profile.subjectUserId] };

  await act('客服周末班', '编辑');
  const chosen = page.getByRole('combobox', { name: '适用任职档案' });
  await expect.element(chosen).toHaveValue('何静怡（已离职）');
  await chosen.click();
  // Picking the chosen option again takes it away, and as it was the only one the field ends up
  // empty.
  await page.getByRole('option', { name: '何静怡（已离职）' }).click();
  await expect.element(chosen).toHaveValue('');
});
