/*
 * Runs one scenario against both the desktop and the phone field. A narrower tier is emitted under
 * its own name and the widest one as undefined, so "no filter" stands for everything the user may
 * see. The test feeds the chosen value back itself through rerender, as a parent would.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';

import CrmDataScopeField from './CrmDataScopeField.vue';
import MobileDataScopeSection from './MobileDataScopeSection.vue';
import type { DataScope } from '@/framework/auth/data-scope-tiers';

const tiers: DataScope[] = ['SELF', 'DEPT', 'TENANT'];

test.each([
  ['desktop', CrmDataScopeField, '本部门（含下级）'],
  ['phone', MobileDataScopeSection, '本部门'],
])('the %s field gives only a tier narrower than the widest', async (_face, field, department) => {
  const { emitted, rerender } = await render(field, {
    props: { departments: ['华东销售部'], modelValue: undefined as DataScope | undefined, tiers },
  });
  const group = page.getByRole('group', { name: '数据范围' }).last();
  await group.getByText(department, { exact: true }).click();
  await rerender({ modelValue: 'DEPT' });
  await group.getByText('本租户').click();
  expect(emitted('update:modelValue')).toEqual([['DEPT'], [undefined]]);
  // One tier leaves nothing to choose, so even the label goes.
  await rerender({ tiers: ['SELF'] });
  await expect.element(page.getByText('数据范围')).not.toBeInTheDocument();
});
