/*
 * Mounts a list inside a record page that reports the same failure, and follows it from the failed
 * state through a retry to the normal one. While the list has failed, it shows the message in its
 * own place and the page holds its copy back.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h, ref } from 'vue';

import CrmRecordPage from '@/components/desktop/CrmRecordPage.vue';
import { renderDesktop } from '@/components/desktop/render-desktop';

import PagedRecordList from './PagedRecordList.vue';

test('a failed list says why once, in its own place, without a count beside it', async () => {
  const failed = ref(true);
  // Stands in for a retry that succeeds: clearing the flag is all that ends the failed state.
  const refresh = vi.fn(() => (failed.value = false));
  const list = {
    failed,
    items: ref([]),
    loading: ref(false),
    narrowed: ref(false),
    place: ref({ current: 1, pageSize: 20, total: 1 }),
    refresh,
    turnTo: () => {},
  };
  const message = '服务暂时不可用。（诊断编号：gw-17）';
  await renderDesktop({
    render: () =>
      h(
        CrmRecordPage,
        { feedback: [{ key: 'failure', message, type: 'error' }], pageKey: 'test' },
        () =>
          h(PagedRecordList, {
            busy: false,
            columns: [{ key: 'name', title: '客户' }],
            list,
            rowKey: () => '',
            subject: '客户',
            width: 300,
          } as never),
      ),
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('服务暂时不可用。');
  await expect.element(page.getByRole('button', { name: '复制诊断编号' })).toBeVisible();
  // Page and list both know the message, so a single match proves that it is not shown twice.
  expect(page.getByText(/服务暂时不可用/).elements()).toHaveLength(1);
  // The place still counts one record in total, yet the paging must stay hidden during the
  // failure.
  await expect.element(page.getByRole('navigation')).not.toBeInTheDocument();

  await page.getByRole('button', { name: '重试' }).click();
  expect(refresh).toHaveBeenCalledOnce();
  await expect.element(page.getByRole('navigation')).toBeVisible();
  // The page's own message stands above the list again.
  await expect.element(page.getByRole('alert').first()).toHaveTextContent(message);
});
