/*
 * Puts a list of sales, attendance, knowledge and target actions through the same two failures: a
 * request dropped on its way, then one that was carried out but whose answer was lost. A table
 * tells how to open and fill a dialog and how to recognise its request, and a loop makes a test of
 * each entry. The same dialog stays open through both rounds, so the second depends on the first
 * ending in "not saved". A separate test at the end covers a comment whose form was closed while
 * its outcome was still unknown.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { knowledgeBook } from '../gateway/services/intelligence/knowledge-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import type { Who } from './fixtures';
import { act, button, dialog, field, row, tab, typeTime } from './questions';

/**
 * The optional parts have defaults in the loop below: without `ok` the button is 确认, without
 * `done` the message is 已核对：操作已完成。, and without `who` the user is sales. Without `fill` the dialog
 * is sent as it opens.
 */
interface Case {
  /** Title of the dialog */
  action: string;
  /** What is told of it in the end; a form that was edited stays open */
  done?: string;
  /** Fills in what it asks for. */
  fill?: (page: Page) => Promise<void>;
  /** The button that sends it */
  ok?: string;
  /** Starts the action on a record. */
  open: (page: Page, gateway: GatewayInstance) => Promise<void>;
  /**
   * Tested against the pathname alone when requests are counted, and handed to the gateway to
   * choose what fails. A pattern that also matched another writing request of the same page would
   * spoil the count.
   */
  path: RegExp;
  what: string;
  who?: Who;
}

/**
 * The field is looked up inside the dialog but the option on the whole page, so the list of
 * choices need not be part of the dialog.
 */
const pickFirst = async (page: Page, label: string) => {
  await page.getByRole('dialog').getByLabel(label).click();
  await page.getByRole('option').first().click();
};

const cases: Case[] = [
  {
    action: '推进商机阶段',
    // 失单 is matched at the end of the option's name, so text in front of it does not matter.
    async fill(page) {
      await page.getByRole('combobox', { name: '下一阶段' }).click();
      await page.getByRole('option', { name: /失单$/ }).click();
      await page.getByRole('textbox', { name: /^变更说明/ }).fill('客户预算取消');
      await page.getByRole('dialog').getByRole('checkbox').check();
    },
    async open(page) {
      await page.goto('/#/sales/opportunities?status=NEGOTIATION');
      // Row 0 is the header, so `nth(1)` is the first opportunity. Its name is read from the page,
      // so the test is not bound to a particular record among those in negotiation.
      const name = await page.getByRole('row').nth(1).getByRole('strong').textContent();
      await act(page, name ?? '', '推进阶段');
    },
    path: /\/stage$/,
    what: 'an opportunity that was lost',
  },
  {
    action: '领取',
    async open(page) {
      await page.goto('/#/sales/customers');
      // The customer is looked for among those that can be claimed, so the filter has to be set
      // and the query sent before its row is used.
      await page.getByText('可访问客户').click();
      await page.getByTitle('可领取公海').click();
      await button(page, '查询').click();
      await act(page, '青岛远洲冷链物流有限公司', '领取');
    },
    path: /actions$/,
    what: 'a customer that was claimed',
  },
  {
    action: '移交',
    async fill(page) {
      await pickFirst(page, '目标用户');
      await page.getByLabel('变更原因').fill('区域调整');
    },
    async open(page) {
      await page.goto('/#/sales/customers');
      await row(page, '长沙岳麓生物科技有限公司')
        .first()
        .getByRole('button', { name: '更多' })
        .click();
      await page.getByRole('menuitem', { name: '移交' }).click();
    },
    path: /actions$/,
    what: 'a customer that was handed over and is out of sight',
  },
  {
    action: '移交负责人',
    async fill(page) {
      await pickFirst(page, '目标成员');
      await page.getByRole('dialog').getByLabel('原因').fill('区域调整');
    },
    async open(page) {
      await page.goto('/#/sales/leads');
      await act(page, '嘉兴南湖光伏科技产线改造咨询', '移交');
    },
    path: /workflow-action$/,
    what: 'a lead that was handed over and is out of sight',
  },
  {
    action: '完成回访',
    async fill(page) {
      await page.getByLabel('回访结果').fill('设备运行稳定。');
      await page.getByLabel('已核对并确认本次操作').check();
    },
    async open(page, gateway) {
      // Takes a planned visit of the signed-in user from the gateway's own data, as the address
      // needs its id and the row is found by its number.
      const visit = gateway
        .part(tradeBook)
        .of('visits')
        .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
      await page.goto(`/#/sales/visits?entityId=${visit?.id}`);
      // Waits until the list is narrowed to the one visit, so that the menu is not opened on a
      // list about to be replaced.
      await expect(page.getByText('共 1 条')).toBeVisible();
      await row(page, visit?.fields.number ?? '')
        .getByRole('button', { name: '更多' })
        .click();
      await page.getByRole('menuitem', { exact: true, name: '完成回访' }).click();
    },
    path: /visits\/.*\/actions\//,
    what: 'a visit that was completed',
  },
  {
    action: '打卡',
    ok: '确认上班打卡',
    async open(page) {
      await page.goto('/#/hr/attendance');
      await button(page, '上班打卡').click();
    },
    path: /\/punch$/,
    what: 'a punch',
  },
  {
    action: '新增请假申请',
    async fill(page) {
      await typeTime(page, '请假开始', '2026-12-21 09:00');
      await typeTime(page, '请假结束', '2026-12-21 17:00');
      await field(page, '申请原因').fill('家中有事');
    },
    ok: '保存',
    async open(page) {
      await page.goto('/#/hr/attendance');
      await button(page, '申请请假').click();
    },
    path: /hr\/records$/,
    what: 'a leave that was asked for',
  },
  {
    action: '知识草稿',
    done: '已核对：修改已保存。',
    async fill(page) {
      await field(page, '正文').fill('先看现场供电与地基，再给正式报价。');
      await page.getByRole('checkbox', { name: /^已移除个人联系方式/ }).check();
    },
    ok: '保存草稿',
    async open(page, gateway) {
      const title = '报价前先约现场勘察';
      const draft = {
        content: '先看现场。',
        deidentified: true,
        expectedRevision: 0,
        expiresAt: '2027-03-18T15:59:59.000Z',
        kind: 'METHOD',
        requestId: crypto.randomUUID(),
        scope: 'PRIVATE',
        title,
      } as const;
      // Saved straight into the gateway as the sales user's private draft, so there is a known
      // record to edit. This happens before the page is opened and does not count among the
      // requests the page sends.
      gateway.part(knowledgeBook).save(crypto.randomUUID(), draft, staff.sales);
      await page.goto('/#/agent/sales-intelligence');
      await tab(page, '销售方法与实战经验').click();
      await row(page, title).getByRole('button', { name: '编辑' }).click();
    },
    path: /knowledge\/[^/]+$/,
    what: 'a knowledge draft that was changed',
  },
  {
    action: '维护月度销售目标',
    done: '已核对：修改已保存。',
    async fill(page) {
      await field(page, '目标金额').fill('680000.5');
      await field(page, '修改原因').fill('新增重点项目');
    },
    ok: '保存',
    async open(page) {
      await page.goto('/#/bi/reports');
      await tab(page, '合同/回款目标').click();
      await page.getByRole('button', { name: '编辑' }).first().click();
    },
    path: /targets$/,
    what: 'a monthly target that was changed',
    who: 'tenantAdmin',
  },
];

for (const {
  action,
  done = '已核对：操作已完成。',
  fill,
  ok = '确认',
  open,
  path,
  what,
  who = 'sales',
} of cases) {
  test(`${what} is found by checking, whether it arrived or not, and done once`, async ({
    gateway,
    page,
    signIn,
  }) => {
    // Bodies of the matching requests other than GET, in the order sent; one without a body counts
    // as an empty string. Comparing whole bodies shows whether a repeat is the same request: two
    // equal bodies make a set of one, while a newly made request id would make it two.
    const sent: string[] = [];
    page.on('request', (request) => {
      if (request.method() !== 'GET' && path.test(new URL(request.url()).pathname)) {
        sent.push(request.postData() ?? '');
      }
    });
    await signIn(who);
    await open(page, gateway);
    await fill?.(page);
    const asked = dialog(page, action);
    const confirm = asked.getByRole('button', { exact: true, name: ok });
    const check = asked.getByRole('button', { name: '刷新核对' });
    // Set just before the press, so that opening and filling the dialog run undisturbed.
    gateway.fail({ kind: 'drop-before', path });
    await confirm.click();
    // A second press does nothing further.
    await expect(check).toBeVisible();
    // While the outcome is unknown the dialog offers checking instead of sending again.
    await expect(confirm).toBeDisabled();
    await check.click();
    // Nothing had reached the gateway, so the check may say so. The count of one shows that the
    // checking itself sent no further matching write.
    await expect(asked.getByText(/^已核对：没有保存。/)).toBeVisible();
    expect(sent).toHaveLength(1);

    // The second round sends the unchanged form again. This time the gateway has carried it out,
    // so the check has to find it done.
    gateway.fail({ kind: 'lose-answer', path });
    await confirm.click();
    await check.click();
    await expect(page.getByText(done).first()).toBeVisible();
    await expect(check).toBeHidden();
    // Sent or asked for again, it was the same request.
    expect(new Set(sent).size).toBe(1);
  });
}

test('what is open stays to be looked at, also from another record, and nothing false is told', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/office/logs');
  await row(page, '南沙港二号库现场复核').getByRole('button', { name: '查看' }).click();
  await button(page, '发表评论').click();
  const comment = dialog(page, '发表评论');
  await comment.getByRole('textbox').fill('请补充照片');
  // Limited to POST, so that reading under the same path would not use the failure.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /comment$/ });
  await comment.getByRole('button', { name: '确认' }).click();
  await expect(comment.getByRole('alert')).toBeVisible();
  // Leaves by the ordinary way out: Escape asks about the unsaved text, and then the log itself is
  // closed. The open question must survive both.
  await page.keyboard.press('Escape');
  await dialog(page, '放弃尚未保存的内容？').getByRole('button', { name: '确认' }).click();
  await dialog(page, '查看工作日志').getByRole('button', { name: '关闭' }).click();

  await expect(
    page.getByRole('region', { name: '页面提示' }).getByRole('button', { name: '刷新核对' }),
  ).toBeVisible();
  await row(page, '云杉精密拜访记录').getByRole('button', { name: '查看' }).click();
  // The block holds for another log as well, and lifts once the check has loaded fresh data. The
  // message asks the user to compare and does not claim that the comment was saved.
  await expect(button(page, '发表评论')).toBeDisabled();
  await button(page, '刷新核对').click();
  await expect(
    page.getByText('已载入最新资料，请核对上次操作是否已经生效。').first(),
  ).toBeVisible();
  await expect(button(page, '发表评论')).toBeEnabled();
});
