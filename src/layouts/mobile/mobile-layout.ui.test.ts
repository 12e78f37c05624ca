import '@/styles/index.css';

import { createPinia, setActivePinia } from 'pinia';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-vue';
import { defineComponent, h, onMounted, onUnmounted, ref, useTemplateRef, watch } from 'vue';
import type { Router } from 'vue-router';
import { createRouter, createWebHashHistory, RouterView, useRoute } from 'vue-router';

import { refreshKeepingScroll, useFocusRefresh } from '@/components/mobile/list';
import { MobileDateRange } from '@/components/mobile/pickers';
import MobileSheet from '@/components/mobile/sheet/MobileSheet.vue';
import { useAuthStore } from '@/framework/auth/auth-store';
import { useAccessStore, useUserStore } from '@/framework/stores';
import type { CrmRoute, CrmUserInfo } from '@/framework/types';
import { MOBILE_DEPTH_STATE_KEY, planOpen } from '@/shell/back-planner';
import { useMobileChrome } from '@/shell/mobile-chrome';
import { useMobileShell } from '@/shell/mobile-shell';
import { useMobileUnsaved } from '@/shell/mobile-unsaved';
import { useSheetBackGuard } from '@/shell/sheet-back-guard';
import { pushSheet } from '@/shell/sheet-stack';
import { button } from '@/testing/questions';

import MobileLayout from './MobileLayout.vue';

const heading = (name: string) => page.getByRole('heading', { level: 1, name });
const question = page.getByRole('dialog', { name: '放弃未保存的修改？' });
const note = page.getByLabelText('备注');
const leaveField = () => (document.activeElement as HTMLElement).blur();
const keepEditing = () => button('继续编辑').click();

function noteField(text: ReturnType<typeof ref<string>>) {
  return h('input', {
    'aria-label': '备注',
    onInput: (event: Event) => {
      text.value = (event.target as HTMLInputElement).value;
    },
    value: text.value,
  });
}

function useNote(subject: string) {
  const text = ref('');
  useMobileUnsaved({
    discard: () => {
      text.value = '';
    },
    isDirty: () => text.value !== '',
    isSaving: () => false,
    kind: 'edit',
    subject: () => subject,
  });
  return text;
}

/** A full-screen panel with a form, which in turn opens a sheet. */
const Panel = defineComponent({
  emits: ['close'],
  setup(_props, { emit }) {
    const shell = useMobileShell();
    const root = useTemplateRef<HTMLElement>('root');
    const sheetOpen = ref(false);
    const text = useNote('跟进记录');
    useMobileChrome({ onClose: () => emit('close'), replaceTabbar: true, title: '写跟进' });
    useSheetBackGuard();
    onUnmounted(
      pushSheet({
        close: () => shell?.closePanel(),
        id: 'panel',
        root: () => root.value,
        trapFocus: false,
      }),
    );
    return () =>
      h('div', { ref: 'root' }, [
        noteField(text),
        h('button', { onClick: () => (sheetOpen.value = true) }, '选择客户'),
        h(
          MobileSheet,
          {
            onClose: () => (sheetOpen.value = false),
            open: sheetOpen.value,
            title: '客户',
          },
          () => h('p', '没有客户'),
        ),
      ]);
  },
});

const refreshed = vi.fn();
const seenAddress = vi.fn();

const Customers = defineComponent({
  setup() {
    const route = useRoute();
    watch(() => route.fullPath, seenAddress);
    const open = ref(false);
    const choosing = ref(false);
    const claimed = ref(false);
    const keyword = ref('');
    const field = useTemplateRef<HTMLElement>('field');
    // Read again, a list begins at its top.
    const { markRefreshed } = useFocusRefresh(() =>
      refreshKeepingScroll(field.value, async () => {
        await Promise.resolve();
        field.value?.closest('main')?.scrollTo({ top: 0 });
      }),
    );
    onMounted(markRefreshed);
    useMobileChrome(() => ({
      create: { label: '新增客户', onClick: () => (open.value = true) },
      info: { render: () => h('p', '客户由负责人维护。') },
      menuItems: [{ key: 'export', label: '导出', onSelect: () => (open.value = true) }],
      onRefresh: refreshed,
    }));
    return () => [
      h('input', {
        'aria-label': '关键词',
        ref: 'field',
        onInput: (event: Event) => {
          keyword.value = (event.target as HTMLInputElement).value;
        },
        value: keyword.value,
      }),
      h('button', { onClick: () => (open.value = true) }, '写跟进'),
      h('button', { onClick: () => (choosing.value = true) }, '选择日期'),
      !claimed.value && h('button', { onClick: () => (claimed.value = true) }, '领取'),
      h(
        MobileSheet,
        { onClose: () => (choosing.value = false), open: choosing.value, title: '日期' },
        () => [
          h('input', { 'aria-label': '日期' }),
          h(MobileDateRange, { label: '创建时间', modelValue: { preset: 'custom' } }),
        ],
      ),
      h('p', { style: 'height: 3000px' }, '很长的列表'),
      open.value && h(Panel, { onClose: () => (open.value = false) }),
    ];
  },
});

/** A page of its own with unsaved input. */
const Visits = defineComponent({
  setup() {
    const text = useNote('回访');
    const shell = useMobileShell();
    return () => [
      noteField(text),
      h('button', { onClick: () => shell?.requestLogout() }, '退出'),
      h('button', { onClick: () => shell?.navigator.switchEntry('home') }, '回首页'),
    ];
  },
});

function view(name: string, title: string, path: string, component: object): CrmRoute {
  return { component, meta: { title }, name, path };
}

const routes = [
  view('Overview', '今日经营', '/overview', { render: () => h('p', '首页') }),
  view('SalesCustomers', '客户', '/sales/customers', Customers),
  view('SalesLeads', '线索', '/sales/leads', { render: () => h('p', '线索列表') }),
  view('SalesVisits', '客户回访', '/sales/visits', Visits),
  view('MobileMine', '我的', '/mobile/mine', { render: () => h('p', '本人') }),
];

let router: Router;

beforeEach(async () => {
  await page.viewport(390, 844);
  const pinia = createPinia();
  setActivePinia(pinia);
  useUserStore().userInfo = { userId: '7' } as CrmUserInfo;
  Object.assign(useAccessStore(), {
    accessRoutes: routes,
    accessToken: 't',
    isAccessChecked: true,
  });
  router = createRouter({
    history: createWebHashHistory(),
    routes: [{ children: routes, component: MobileLayout, path: '/' }],
  });
  await router.push('/overview');
  await render(RouterView, { global: { plugins: [pinia, router], stubs: { transition: false } } });
});

afterEach(() => {
  router.options.history.destroy();
  vi.clearAllMocks();
});

const tab = (name: string) =>
  page.getByRole('navigation', { name: '主导航' }).getByRole('button', { name }).click();

test('Escape and history back close one layer each and never lose input', async () => {
  await tab('客户');
  await button('写跟进').click();
  await note.fill('约定下周再谈');

  for (const closeTop of [() => userEvent.keyboard('{Escape}'), () => router.back()]) {
    await button('选择客户').click();
    const sheet = page.getByRole('dialog', { name: '客户' });
    await expect.element(button('关闭')).toHaveFocus();
    await closeTop();
    await expect.element(sheet).not.toBeInTheDocument();
    await expect.element(button('选择客户')).toHaveFocus();
    await expect.element(question).not.toBeInTheDocument();
  }

  const ways = [
    () => button('返回客户，未保存的修改需确认').click(),
    () => userEvent.keyboard('{Escape}'),
    () => router.back(),
  ];
  for (const leave of ways) {
    await leave();
    await expect.element(question).toBeVisible();
    await expect.element(button('继续编辑')).toHaveFocus();
    await keepEditing();
    await expect.element(question).not.toBeInTheDocument();
    await expect.element(note).toHaveValue('约定下周再谈');
  }

  await router.back();
  await button('放弃修改').click();
  await expect.element(heading('客户')).toBeVisible();
  await expect.element(heading('客户')).toHaveFocus();
  expect(router.currentRoute.value.path).toBe('/sales/customers');
  router.back();
  await expect.element(heading('今日经营')).toBeVisible();
});

test('a page with unsaved input is left only with the user’s word, however often back is pressed', async () => {
  await tab('客户');
  await router.push('/sales/visits');
  await note.fill('满意');
  history.back();
  await expect.element(question).toBeVisible();
  history.back();
  await expect.poll(() => location.hash).toBe('#/overview');
  await keepEditing();
  await expect.element(note).toHaveValue('满意');
  await expect.poll(() => location.hash).toBe('#/sales/visits');

  history.back();
  await button('放弃修改').click();
  await expect.element(heading('客户')).toBeVisible();
  await expect.poll(() => location.hash).toBe('#/sales/customers');
});

test('a tab shows again as it was left, and never sees the address of another page', async () => {
  await tab('客户');
  await router.replace('/sales/customers?status=ACTIVE');
  await page.getByLabelText('关键词').fill('云杉');
  leaveField();
  const body = page.getByRole('main').element();
  body.scrollTop = 1200;

  await tab('工作台');
  await expect.element(heading('今日经营')).toBeVisible();
  await router.push('/sales/leads?entityId=9');
  await tab('客户');
  await tab('工作台');
  await router.push('/sales/customers?status=ACTIVE');

  await expect.element(page.getByLabelText('关键词')).toHaveValue('云杉');
  await expect.poll(() => body.scrollTop).toBe(1200);
  expect(seenAddress.mock.calls.map(([address]) => address)).toEqual([
    '/sales/customers?status=ACTIVE',
  ]);
});

test('a button that goes with what it did leaves the focus to the heading', async () => {
  await tab('客户');
  await button('领取').click();
  await expect.element(heading('客户')).toHaveFocus();
});

test('a tab that takes the place of a page deep down starts anew', async () => {
  await tab('客户');
  await router.push({ path: '/sales/visits', state: { [MOBILE_DEPTH_STATE_KEY]: 3 } });
  await button('回首页').click();
  await expect.element(heading('今日经营')).toBeVisible();
  expect(planOpen(history.state, true)).toEqual({ depth: 1, replace: false });
});

test('the more menu is a layer of its own and gives the focus back', async () => {
  await tab('客户');
  const more = button('更多操作');
  const menu = page.getByRole('menu', { name: '页面操作' });

  for (const close of [() => userEvent.keyboard('{Escape}'), () => history.back()]) {
    await more.click();
    const first = page.getByRole('menuitem', { name: '导出' });
    await expect.element(first).toHaveFocus();
    const { left, top } = first.element().getBoundingClientRect();
    // The chips below the header bar lie under the menu.
    expect(first.element().contains(document.elementFromPoint(left + 20, top + 20))).toBe(true);
    await close();
    await expect.element(menu).not.toBeInTheDocument();
    await expect.element(more).toHaveFocus();
    await expect.element(heading('客户')).toBeVisible();
  }

  await more.click();
  await expect.element(menu).toBeVisible();
  await tab('工作台');
  await expect.element(heading('今日经营')).toBeVisible();
  await tab('客户');
  await expect.element(menu).not.toBeInTheDocument();

  await more.click();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(refreshed).toHaveBeenCalledOnce();

  await more.click();
  await page.getByRole('menuitem', { name: '通用说明' }).click();
  const info = page.getByRole('dialog', { name: '通用说明' });
  await expect.element(info.getByText('客户由负责人维护。')).toBeVisible();
  await userEvent.keyboard('{Escape}');
  await expect.element(more).toHaveFocus();
});

test('the keyboard takes the room of tab bar and create button', async () => {
  await tab('客户');
  const bar = page.getByRole('navigation', { name: '主导航' });
  await expect.element(button('新增客户')).toBeVisible();
  await page.getByLabelText('关键词').click();
  await expect.element(bar).not.toBeInTheDocument();
  await expect.element(button('新增客户')).not.toBeInTheDocument();
  leaveField();
  await expect.element(bar).toBeVisible();
  await expect.element(button('新增客户')).toBeVisible();

  // A sheet with a field of its own lies over the bar and leaves it alone.
  await button('选择日期').click();
  await expect.element(page.getByRole('textbox', { exact: true, name: '日期' })).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(bar).toBeVisible();

  await button('写跟进').click();
  await note.click();
  await page.viewport(390, 330);
  await expect.element(note).toBeInViewport({ ratio: 1 });
});

test('back closes the calendar of a filter first', async () => {
  await tab('客户');
  await button('选择日期').click();
  const sheet = page.getByRole('dialog', { name: '日期' });
  await sheet.getByLabelText('开始日期').click();
  const calendar = button('下个月');
  await expect.element(calendar).toBeVisible();
  history.back();
  await expect.element(calendar).not.toBeInTheDocument();
  await expect.element(sheet).toBeVisible();
  history.back();
  await expect.element(sheet).not.toBeInTheDocument();
  await expect.element(heading('客户')).toBeVisible();
});

test('a panel gives the focus back to the button that opened it, though that was drawn anew', async () => {
  await tab('客户');
  await button('新增客户').click();
  await note.fill('');
  await userEvent.keyboard('{Escape}');
  await expect.element(button('新增客户')).toHaveFocus();
});

test('a tab that is no longer granted leads to the first one left', async () => {
  await tab('客户');
  const access = useAccessStore();
  access.accessRoutes = routes.filter(({ name }) => name !== 'Overview');
  await expect.element(heading('客户')).toBeVisible();
  access.accessRoutes = routes.filter(({ path }) => !path.startsWith('/sales'));
  await expect.element(page.getByText('部分功能已调整，已为您回到工作台')).toBeVisible();
  await expect.element(heading('今日经营')).toBeVisible();
});

test('a sign-out that fails says so and leaves everything as it was', async () => {
  vi.spyOn(useAuthStore(), 'logout').mockRejectedValue(new Error('offline'));
  await router.push('/sales/visits');
  await note.fill('满意');
  await button('退出').click();
  const ask = page.getByRole('dialog', { name: '退出登录？' });
  await expect.element(ask.getByRole('button', { name: /取\s?消/ })).toHaveFocus();
  await ask.getByRole('button', { name: '退出登录' }).click();
  await expect.element(page.getByText('未能退出登录，请稍后重试')).toBeVisible();
  history.back();
  await expect.element(question).toBeVisible();
  await keepEditing();
  await expect.element(note).toHaveValue('满意');
});
