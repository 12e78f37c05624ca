import type { Page } from 'playwright';

import type { staff } from '../gateway/core/people';

export type Face = 'desktop' | 'phone';

export interface BenchPage {
  face: Face;
  name: string;
  /** Address of the page, as a path of the router. */
  path: string;
  /** Most kilobytes of compressed script that it may need, where that is laid down. */
  scriptAim?: number;
  /** A text that stands only when the page's last row does. */
  stands: string;
  /** Who looks at it; nobody for the pages before the sign-in. */
  who?: keyof typeof staff;
}

/** One gesture of a user on a page: the longest task that it causes is measured. */
export interface BenchMove {
  /** Undoes the gesture, so that it can be repeated; its own tasks do not count. */
  back?: (page: Page) => Promise<void>;
  /** Resolves once the result stands. */
  go: (page: Page) => Promise<void>;
  /** Repeated 100 times to see whether it leaves anything behind; needs a way back. */
  heap?: boolean;
  name: string;
  /** Name of the page in the list below. */
  on: string;
  /** Most milliseconds that a task may take, where the usual aim is too weak. */
  taskAim?: number;
}

/** Add a page here when it is finished. */
export const pages: BenchPage[] = [
  {
    face: 'phone',
    name: 'Sign-in page, phone',
    path: '/auth/login',
    scriptAim: 200,
    stands: '使用Corvane统一认证平台的账号登录',
  },
  {
    face: 'desktop',
    name: 'Sign-in page, desktop',
    path: '/auth/login',
    scriptAim: 200,
    stands: '根据企业授权查看和维护业务资料',
  },
  {
    face: 'desktop',
    name: 'Home page, desktop',
    path: '/overview',
    scriptAim: 550,
    stands: '武汉楚江 · 年度耗材框架协议',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Home page, phone',
    path: '/overview',
    scriptAim: 350,
    stands: '其中已逾期',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'My settings, desktop',
    path: '/profile',
    stands: '企业登录账号',
    who: 'sales',
  },
  {
    face: 'desktop',
    name: 'Customers, desktop',
    path: '/sales/customers',
    scriptAim: 550,
    stands: '沈阳铁西重型机床有限公司',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Submissions, desktop',
    path: '/sales/inbound',
    stands: '无锡太湖设备询价',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Contracts, desktop',
    path: '/sales/commercial?tab=contracts',
    stands: '-0025',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Contracts, phone',
    path: '/sales/commercial?tab=contracts',
    stands: '武汉楚江 · 冷链温度监控系统合同',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Approvals, desktop',
    path: '/office/approvals',
    stands: '武汉楚江 · 冷链温度监控系统补充协议',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Approvals, phone',
    path: '/office/approvals',
    stands: '光谷办事处年度备件框架特价申请',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Calendar, desktop',
    path: '/office/calendar',
    stands: '编辑日程',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Calendar, phone',
    path: '/office/calendar',
    stands: '时间按上海时间（UTC+8）显示。',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Customers, phone',
    path: '/sales/customers',
    scriptAim: 350,
    stands: '沈阳铁西重型机床有限公司',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'To-dos, desktop',
    path: '/sales/workbench',
    scriptAim: 550,
    stands: '规则：sales-todo-v2',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'To-dos, phone',
    path: '/sales/workbench',
    scriptAim: 350,
    stands: '点分类查看全部',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Opportunities, desktop',
    path: '/sales/opportunities',
    stands: '昆明滇池 · 三坐标测量设备',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Opportunities, phone',
    path: '/sales/opportunities',
    stands: '昆明滇池 · 三坐标测量设备',
    who: 'manager',
  },
  {
    face: 'desktop',
    name: 'Follow-ups, desktop',
    path: '/sales/follow-ups',
    stands: '西安雁塔软件服务有限公司',
    who: 'manager',
  },
  {
    face: 'phone',
    name: 'Follow-ups, phone',
    path: '/sales/follow-ups',
    stands: '昆明滇池花卉供应有限公司',
    who: 'manager',
  },
];

/** Add here: opening a record, turning a page, opening a drawer. */
export const moves: BenchMove[] = [
  {
    // Another record each time; the page stays as it is.
    go: async (page) => {
      await page.locator('.crm-object-choice li button').nth(2).click();
      await page.locator('.follow-up-timeline li').first().waitFor();
    },
    name: 'Choosing a record to follow up, desktop',
    on: 'Follow-ups, desktop',
  },
  {
    back: async (page) => {
      await page.keyboard.press('Escape');
      await page.getByRole('region', { name: '通知中心' }).waitFor({ state: 'detached' });
    },
    go: async (page) => {
      await page.getByRole('button', { name: /^通知中心/ }).click();
      await page.getByText('站内通知').waitFor();
    },
    heap: true,
    name: 'Opening the notifications, desktop',
    on: 'My settings, desktop',
  },
  {
    back: async (page) => {
      await page.getByRole('dialog').getByRole('button', { exact: true, name: '关闭' }).click();
      await page.locator('.crm-drawer').waitFor({ state: 'detached' });
    },
    go: async (page) => {
      // Questions by role would read the whole page and count as its own work.
      await page.locator('.crm-row-actions > button').first().click();
      await page.locator('.crm-drawer td', { hasText: '.xlsx' }).waitFor();
    },
    heap: true,
    name: 'Opening a customer, desktop',
    on: 'Customers, desktop',
  },
  {
    back: async (page) => {
      await page.locator('[aria-label="第 1 页"]').click();
      await page.locator('td', { hasText: '沈阳铁西重型机床' }).waitFor();
    },
    go: async (page) => {
      await page.locator('[aria-label="第 2 页"]').click();
      await page.locator('td', { hasText: '石家庄燕赵制药设备' }).waitFor();
    },
    name: 'Turning a page of customers, desktop',
    on: 'Customers, desktop',
  },
  {
    back: async (page) => {
      await page.getByRole('dialog').getByRole('button', { exact: true, name: '关闭' }).click();
      await page.locator('.crm-drawer').waitFor({ state: 'detached' });
    },
    go: async (page) => {
      await page.locator('.crm-row-actions > button').first().click();
      await page.locator('.crm-drawer', { hasText: '系统资料（只读）' }).waitFor();
    },
    heap: true,
    name: 'Opening a to-do, desktop',
    on: 'To-dos, desktop',
  },
  {
    back: async (page) => {
      await page.getByRole('dialog').getByRole('button', { exact: true, name: '关闭' }).click();
      await page.locator('.crm-drawer').waitFor({ state: 'detached' });
    },
    go: async (page) => {
      await page.locator('.crm-row-actions > button').first().click();
      await page.locator('.crm-drawer h3', { hasText: '业务附件' }).waitFor();
    },
    heap: true,
    name: 'Opening an opportunity, desktop',
    on: 'Opportunities, desktop',
  },
  {
    back: async (page) => {
      await page.getByRole('button', { exact: true, name: '返回商机' }).click();
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .waitFor();
    },
    go: async (page) => {
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .click();
      await page.getByText(/^当前阶段：/).waitFor();
    },
    heap: true,
    name: 'Opening an opportunity, phone',
    on: 'Opportunities, phone',
  },
  {
    back: async (page) => {
      await page.getByRole('button', { exact: true, name: '返回产品与交易' }).click();
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .waitFor();
    },
    go: async (page) => {
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .click();
      await page.getByText('小计与合计取服务端计算结果，页面不重新计算。').waitFor();
    },
    heap: true,
    name: 'Opening a contract, phone',
    on: 'Contracts, phone',
  },
  {
    back: async (page) => {
      await page.getByRole('button', { exact: true, name: '返回客户' }).click();
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .waitFor();
    },
    go: async (page) => {
      await page
        .getByRole('button', { name: /^查看：/ })
        .first()
        .click();
      await page.getByText('系统资料（只读）').waitFor();
    },
    heap: true,
    name: 'Opening a customer, phone',
    on: 'Customers, phone',
  },
  {
    go: async (page) => {
      for (const count of [40, 60, 80]) {
        await page.locator('.crm-m-more > button').click();
        await page.locator(`article:nth-of-type(${count})`).waitFor();
      }
      await page.evaluate(async () => {
        const body = document.querySelector('main');
        for (let top = body?.scrollHeight ?? 0; body && top > 0; top -= 300) {
          body.scrollTop = top;
          await new Promise(requestAnimationFrame);
        }
      });
    },
    name: 'Loading and scrolling 80 customers, phone',
    on: 'Customers, phone',
    taskAim: 50,
  },
];
