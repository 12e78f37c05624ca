/*
 * Renders the identity card with different users in the store and checks what takes the place of a
 * picture or a name, and how a long list of roles is shortened.
 */
import { createPinia, setActivePinia } from 'pinia';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';

import { renderPhone } from '@/components/mobile/render-phone';
import { useUserStore } from '@/framework/stores';
import type { CrmUserInfo } from '@/framework/types';

import MineIdentity from './MineIdentity.vue';

const card = page.getByRole('region', { name: '当前账号' });

async function showUser(user: Partial<CrmUserInfo>) {
  // A new store for each rendering. It has to be active before `useUserStore` is called, and the
  // component gets the same one.
  const pinia = createPinia();
  setActivePinia(pinia);
  useUserStore().userInfo = user as CrmUserInfo;
  await renderPhone(MineIdentity, [pinia]);
}

test.each(['/crm/corvane-crm-user.svg', 'data:image/png;base64,broken'])(
  'an initial stands for the picture %s; many roles are counted',
  async (avatar) => {
    // Two roles are named and the others counted, so five leave `另有 3 个角色`.
    const roleNames = ['销售', '主管', '审批人', '客服', '讲师'];
    await showUser({ avatar, displayName: '林若溪', roleNames, username: 'linruoxi' });
    await expect.element(card.getByText('林', { exact: true })).toBeVisible();
    await expect
      .element(card.getByRole('group', { name: '角色' }))
      .toHaveTextContent(/^销售\s*主管\s*另有 3 个角色$/);
  },
);

test('a user without a name has an icon', async () => {
  // The picture is just a blank and the name is missing. The first character of the substitute
  // text `暂不可用` must not pass for an initial.
  await showUser({ avatar: ' ' });
  await expect.element(card.getByRole('heading')).toHaveTextContent('暂不可用');
  await expect.element(card.getByText('暂', { exact: true })).not.toBeInTheDocument();
});
