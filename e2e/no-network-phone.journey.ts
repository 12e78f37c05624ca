/*
 * Checks on the phone that confirming a change while offline sends nothing and can be repeated
 * once the network returns. Each case brings the steps that lead up to the last tap, the tap
 * itself and the words that prove success; the loop at the end turns each into a test. The same
 * tap runs twice, so the form must survive the failed attempt with its answers still in it.
 */
import type { Page } from '@playwright/test';

import { contactBook } from '../gateway/services/customers/contact-book';
import type { GatewayInstance } from '../gateway/core/types';
import { expect, phone, test } from './fixtures';
import type { Who } from './fixtures';
import { button, dialog, field } from './questions';

test.use(phone);

interface Case {
  confirm: (page: Page) => Promise<void>;
  done: string;
  open: (page: Page, gateway: GatewayInstance) => Promise<void>;
  what: string;
  who: Who;
}

const cases: Case[] = [
  {
    confirm: (page) => button(page, '确认释放').click(),
    done: '已释放到公海',
    async open(page) {
      await page.goto('/#/sales/customers');
      await button(page, '更多操作：长沙岳麓生物科技有限公司').click();
      await button(page, '协作与公海').click();
      await button(page, '释放到公海').click();
      await field(page, '释放原因').fill('三个月没有采购计划');
    },
    what: 'a sheet that asks for a reason',
    who: 'sales',
  },
  {
    confirm: (page) =>
      dialog(page, '设为主联系人？').getByRole('button', { name: '设为主联系人' }).click(),
    done: '已设为主联系人',
    async open(page, gateway) {
      // Two values are skipped, so this takes the third contact; with fewer than three, the
      // address would end in undefined.
      const [, , second] = gateway.part(contactBook).contacts.values();
      await page.goto(`/#/sales/contacts?entityId=${second?.id}`);
      await button(page, '更多记录操作').click();
      await button(page, '设为主联系人').click();
    },
    what: 'a question',
    who: 'everything',
  },
  {
    confirm: (page) => button(page, '确认分配').click(),
    done: '已分配给陈思远',
    async open(page) {
      await page.goto('/#/sales/workbench?type=ASSIGN_LEAD&scope=TENANT');
      await button(page, /^分配：/)
        .first()
        .click();
      await page.getByRole('radio', { name: /陈思远/ }).click();
      await field(page, '分配理由').fill('负责该区域');
    },
    what: 'a to-do',
    who: 'tenantAdmin',
  },
];

for (const { confirm, done, open, what, who } of cases) {
  test(`${what} sends nothing without a network, and can be answered once it is back`, async ({
    context,
    gateway,
    page,
    signIn,
  }) => {
    await signIn(who);
    await open(page, gateway);
    const sent: string[] = [];
    // Listening starts after open, so writes made while signing in or filling the form do not
    // count. A request that fails for lack of a network still raises this event, so an empty list
    // means that none was attempted.
    page.on('request', (request) => {
      if (request.method() !== 'GET') sent.push(request.url());
    });
    await context.setOffline(true);
    await confirm(page);
    await expect(page.getByText('无法连接服务器，请检查网络后重试。').first()).toBeVisible();
    expect(sent).toEqual([]);
    await context.setOffline(false);
    await confirm(page);
    await expect(page.getByText(done)).toBeVisible();
  });
}
