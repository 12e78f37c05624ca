/*
 * Checks the frame of a phone record page in a real browser: what it shows for failed, unreadable
 * and ready records, where its action bar stands, and how groups and related lists behave.
 * `openRecord` renders the frame with the real shell registry and a session hook that the test
 * fires by hand. It returns the header state and the retry spy, so a test can act on the page and
 * then compare both. Groups and related lists need no shell and are rendered alone.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { h, nextTick, ref } from 'vue';

import type { MobileReadFailure, MobileReadFailureKind } from '@/api/failures/mobile-failure';
import { MOBILE_SHELL_KEY } from '@/shell/mobile-shell';
import { createMobileShellRegistry } from '@/shell/shell-registry';
import { button } from '@/testing/questions';

import { MobileDetailGroup, MobileDetailShell, MobileRelatedList, MobileSlotCover } from '.';

// One test below shrinks the viewport, so each starts again from the phone size.
beforeEach(() => page.viewport(390, 844));

/**
 * The situation stays the same whatever the kind, so differences between the cases come from
 * `kind` alone.
 */
function failed(kind: MobileReadFailureKind): MobileReadFailure {
  return { kind, message: '读取没有完成。', situation: 'unavailable', traceId: 't-7' };
}

/** The frame inside a stand-in of the phone layout. */
async function openRecord(props: Record<string, unknown>, covered = ref(false)) {
  const registry = createMobileShellRegistry();
  let restoreSession = () => {};
  const onRetry = vi.fn();
  const shell = {
    ...registry,
    // Only the latest callback is kept, for the test to call as if the user had signed in again.
    onSessionRestored(callback: () => void) {
      restoreSession = callback;
      return () => {};
    },
  };
  await render(
    {
      name: 'PhoneLayout',
      // `setup` returns the render function, so `covered.value` is read at each render and a
      // change reaches the cover. The footer stands outside the cover, and buttons placed in it do
      // not vanish merely because the cover hides its content.
      setup: () => () => [
        h(MobileSlotCover, { covered: covered.value }, () =>
          h(MobileDetailShell, { kicker: '客户', onRetry, ...props } as never),
        ),
        h('footer', { id: 'crm-m-actionbar' }),
      ],
    },
    { global: { provide: { [MOBILE_SHELL_KEY as symbol]: shell } } },
  );
  // The arrow reads `restoreSession` when it is called, so it reaches the callback registered by
  // then and not the empty one from the start.
  return { chrome: registry.chrome, covered, onRetry, restoreSession: () => restoreSession() };
}

test.each([
  { kind: 'offline', retry: true, shows: ['读取没有完成。', '诊断编号：t-7', '未能加载'] },
  { kind: 'forbidden', retry: true, shows: ['未能读取这条客户', '诊断编号：t-7', '返回客户'] },
  { kind: 'session-expired', retry: false, shows: ['未能加载'] },
] as const)('a read that fails as $kind', async ({ kind, retry, shows }) => {
  const { onRetry, restoreSession } = await openRecord({ failure: failed(kind), status: 'error' });
  for (const text of shows) await expect.element(page.getByText(text)).toBeVisible();
  restoreSession();
  // Only an expired session is read again by itself once restored. The other kinds wait for the
  // button, so each case ends with exactly one retry.
  expect(onRetry).toHaveBeenCalledTimes(retry ? 0 : 1);
  // The pattern also accepts a space between the two characters of the label.
  const retries = page.getByRole('button', { name: /重\s?试/ });
  expect(retries.elements()).toHaveLength(retry ? 1 : 0);
  if (retry) await retries.click();
  expect(onRetry).toHaveBeenCalledOnce();
});

test('an unreadable record offers only the way back, and its header names no record', async () => {
  // Title, icon actions and refresh are all passed in, to prove that the header withholds them: it
  // falls back to the kicker and drops the icons.
  const { chrome } = await openRecord({
    backTitle: '联系人',
    chrome: {
      iconActions: [{ icon: 'edit', label: '编辑', onClick: vi.fn() }],
      onRefresh: vi.fn(),
    },
    status: 'unreadable',
    title: '杭州云杉精密仪器有限公司',
  });
  await expect.element(page.getByRole('alert')).toHaveTextContent('记录不存在或您没有权限。');
  // The single button is the way back, so a retry offered here would fail the test.
  expect(page.getByRole('button').elements()).toHaveLength(1);
  await expect.element(button('返回联系人')).toBeVisible();
  expect(chrome.value).toMatchObject({ title: '客户' });
  expect(chrome.value.iconActions).toBeUndefined();
});

test('the action bar stands in the footer while the record is in view', async () => {
  const onSelect = vi.fn();
  const { covered } = await openRecord({
    actions: { primary: { label: '写跟进', onClick: vi.fn() } },
    menu: [{ key: 'history', label: '归属历史' }],
    onSelect,
    status: 'ready',
    title: '云杉',
  });
  await expect.element(button('写跟进')).toBeVisible();
  // The button is rendered by the frame but must end up inside the footer element.
  expect(button('写跟进').element().closest('#crm-m-actionbar')).not.toBeNull();
  covered.value = true;
  // The count below is read once, without the waiting of `expect.element`, so the update has to be
  // through first.
  await nextTick();
  expect(page.getByRole('button').elements()).toHaveLength(0);
  covered.value = false;
  await button('更多记录操作').click();
  await button('归属历史').click();
  expect(onSelect).toHaveBeenCalledExactlyOnceWith('history');
});

test('large text cuts no button of the action bar', async () => {
  // Half of 390 by 844 leaves as little room for each character as text at double size.
  await page.viewport(195, 422);
  await openRecord({
    actions: {
      primary: { label: '回款计划', onClick: vi.fn() },
      secondary: { label: '状态历史', onClick: vi.fn() },
    },
    menu: [{ key: 'void', label: '作废' }],
    status: 'ready',
    title: '云杉',
  });
  await expect.element(button('状态历史')).toBeVisible();
  for (const { clientWidth, scrollWidth } of page.getByRole('button').elements()) {
    // A label wider than its button would make `scrollWidth` exceed `clientWidth`.
    expect(scrollWidth).toBeLessThanOrEqual(clientWidth);
  }
});

test('a group stays collapsed on the next record, for the same user', async () => {
  const openGroup = (identity: string) =>
    render(MobileDetailGroup, {
      props: { identity, memoryKey: '客户:基础资料', title: '基础资料' },
      slots: { default: () => '客户编号' },
    });
  const first = await openGroup('t:u1');
  await button('基础资料').click();
  await expect.element(page.getByText('客户编号')).not.toBeVisible();
  // The first group is gone before the next one mounts, so the collapsed state can only come from
  // what was remembered.
  first.unmount();
  const second = await openGroup('t:u1');
  await expect.element(button('基础资料')).toHaveAttribute('aria-expanded', 'false');
  second.unmount();
  // Another identity with the same memory key must not inherit the choice of the first user.
  await openGroup('t:u2');
  await expect.element(button('基础资料')).toHaveAttribute('aria-expanded', 'true');
});

test('related records are named with their number', async () => {
  // A count of 0 is read out as 无 after the description, whereas `null` means no number is known
  // and leaves the label alone.
  const items = [
    { count: 0, description: '进行中 0', key: 'a', label: '商机' },
    { count: null, key: 'b', label: '历史' },
  ];
  await render(MobileRelatedList, { props: { items } });
  await expect.element(button('商机，进行中 0，数量 无')).toBeVisible();
  await expect.element(button('历史')).toBeVisible();
});
