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

/** The pages of lists may need so many kilobytes of script. */
const LIST_AIMS = { desktop: 550, phone: 350 };

/** Add a page here when it is finished, with a text for each face that stands only when the last row does. */
const addresses: {
  name: string;
  path: string;
  scriptAims?: Record<Face, number>;
  stands: Partial<Record<Face, string>>;
  /** The manager when not given */
  who?: BenchPage['who'] | 'nobody';
}[] = [
  {
    name: 'Sign-in page',
    path: '/auth/login',
    scriptAims: { desktop: 200, phone: 200 },
    stands: {
      desktop: '根据企业授权查看和维护业务资料',
      phone: '使用Corvane统一认证平台的账号登录',
    },
    who: 'nobody',
  },
  {
    name: 'Home page',
    path: '/overview',
    scriptAims: LIST_AIMS,
    stands: { desktop: '武汉楚江 · 年度耗材框架协议', phone: '其中已逾期' },
  },
  { name: 'My settings', path: '/profile', stands: { desktop: '企业登录账号' }, who: 'sales' },
  {
    name: 'Customers',
    path: '/sales/customers',
    scriptAims: LIST_AIMS,
    stands: { desktop: '沈阳铁西重型机床有限公司', phone: '沈阳铁西重型机床有限公司' },
  },
  {
    name: 'Leads',
    path: '/sales/leads',
    stands: { desktop: '南通通州船舶年度设备采购', phone: '南通通州船舶年度设备采购' },
  },
  { name: 'Campaigns', path: '/sales/marketing', stands: { desktop: '质检升级专题推广' } },
  {
    name: 'Channel accounts',
    path: '/channels/accounts',
    stands: { desktop: '抖音移动应用' },
    who: 'tenantAdmin',
  },
  {
    name: 'Sales intelligence',
    path: '/agent/sales-intelligence',
    stands: {
      desktop: '分析结果不代表成交概率，请结合人工确认资料判断。',
      phone: '分析结果不代表成交概率，请结合人工确认资料判断。',
    },
  },
  {
    name: 'Approval overview',
    path: '/agent/approvals',
    stands: {
      desktop: '楚江新材料展会物料制作费用申请',
      phone: '楚江新材料展会物料制作费用申请',
    },
    who: 'sales',
  },
  {
    name: 'Sales reports',
    path: '/agent/reports',
    stands: { desktop: '销售周报', phone: '销售周报' },
    who: 'sales',
  },
  {
    name: 'Virtual operator',
    path: '/agent/operator-orchestration',
    stands: { desktop: '办结售后工单：', phone: '办结售后工单：' },
    who: 'tenantAdmin',
  },
  {
    name: 'Conversation desk',
    path: '/channels/conversations',
    stands: { desktop: '黄书瑶', phone: '黄书瑶' },
  },
  {
    name: 'New media',
    path: '/agent/new-media-growth',
    stands: { desktop: '澄海装备头条号' },
  },
  { name: 'Submissions', path: '/sales/inbound', stands: { desktop: '无锡太湖设备询价' } },
  {
    name: 'Contracts',
    path: '/sales/commercial?tab=contracts',
    stands: { desktop: '-0025', phone: '武汉楚江 · 冷链温度监控系统合同' },
  },
  {
    name: 'Approvals',
    path: '/office/approvals',
    stands: {
      desktop: '武汉楚江 · 冷链温度监控系统补充协议',
      phone: '光谷办事处年度备件框架特价申请',
    },
  },
  {
    name: 'Calendar',
    path: '/office/calendar',
    stands: { desktop: '编辑日程', phone: '时间按上海时间（UTC+8）显示。' },
  },
  {
    name: 'Tasks',
    path: '/office/tasks',
    stands: {
      desktop: '归档第三季度合同扫描件',
      phone: '整理云杉精密三坐标验收报告并寄出盖章原件',
    },
  },
  {
    name: 'Work logs',
    path: '/office/logs',
    stands: { desktop: '云杉精密拜访记录', phone: '云杉精密拜访记录' },
  },
  {
    name: 'Cockpit',
    path: '/bi/reports',
    stands: { desktop: '明细记录数', phone: '产品签约数量' },
  },
  {
    name: 'Projects',
    path: '/projects/list',
    stands: {
      desktop: '乌鲁木齐 · 冷链温度监控系统跟进项目',
      phone: '乌鲁木齐 · 冷链温度监控系统跟进项目',
    },
  },
  {
    name: 'Staff',
    path: '/hr/employees',
    stands: { desktop: 'CH00020', phone: '彭静雯' },
    who: 'hrManager',
  },
  {
    name: 'Colleagues',
    path: '/office/directory',
    stands: { desktop: '邓俊杰', phone: '宋国栋' },
  },
  {
    name: 'To-dos',
    path: '/sales/workbench',
    scriptAims: LIST_AIMS,
    stands: { desktop: '规则：sales-todo-v2', phone: '点分类查看全部' },
  },
  {
    name: 'Opportunities',
    path: '/sales/opportunities',
    stands: { desktop: '昆明滇池 · 三坐标测量设备', phone: '昆明滇池 · 三坐标测量设备' },
  },
  {
    name: 'Follow-ups',
    path: '/sales/follow-ups',
    stands: { desktop: '西安雁塔软件服务有限公司', phone: '昆明滇池花卉供应有限公司' },
  },
];

export const pages = addresses.flatMap(({ name, path, scriptAims, stands, who = 'manager' }) =>
  (['desktop', 'phone'] as const).flatMap((face): BenchPage[] => {
    const text = stands[face];
    if (!text) return [];
    const user = who === 'nobody' ? undefined : who;
    const scriptAim = scriptAims?.[face];
    return [{ face, name: `${name}, ${face}`, path, scriptAim, stands: text, who: user }];
  }),
);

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
  openingDrawer('Opening a customer', 'Customers', ['.crm-drawer td', '.xlsx']),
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
  openingDrawer('Opening a to-do', 'To-dos', ['.crm-drawer', '系统资料（只读）']),
  openingDrawer('Opening an opportunity', 'Opportunities', ['.crm-drawer h3', '业务附件']),
  openingPhoneRecord('Opening an opportunity', 'Opportunities', /^当前阶段：/, '返回商机'),
  openingPhoneRecord(
    'Opening a contract',
    'Contracts',
    '小计与合计取服务端计算结果，页面不重新计算。',
    '返回产品与交易',
  ),
  openingPhoneRecord('Opening a lead', 'Leads', '系统资料（只读）', '返回线索'),
  openingPhoneRecord('Opening a customer', 'Customers', '系统资料（只读）', '返回客户'),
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

function openingDrawer(name: string, list: string, [selector, hasText]: [string, string]) {
  return {
    back: async (page: Page) => {
      await page.getByRole('dialog').getByRole('button', { exact: true, name: '关闭' }).click();
      await page.locator('.crm-drawer').waitFor({ state: 'detached' });
    },
    go: async (page: Page) => {
      // Questions by role would read the whole page and count as its own work.
      await page.locator('.crm-row-actions > button').first().click();
      await page.locator(selector, { hasText }).waitFor();
    },
    heap: true,
    name: `${name}, desktop`,
    on: `${list}, desktop`,
  };
}

function openingPhoneRecord(name: string, list: string, text: RegExp | string, back: string) {
  const card = (page: Page) => page.getByRole('button', { name: /^查看：/ }).first();
  return {
    back: async (page: Page) => {
      await page.getByRole('button', { exact: true, name: back }).click();
      await card(page).waitFor();
    },
    go: async (page: Page) => {
      await card(page).click();
      await page.getByText(text).waitFor();
    },
    heap: true,
    name: `${name}, phone`,
    on: `${list}, phone`,
  };
}
