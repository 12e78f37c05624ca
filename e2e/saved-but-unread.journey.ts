/*
 * Checks what the page says when a write succeeds but the read that follows it fails. A table of
 * cases describes the different writes, and one loop turns each of them into a test: sign in, open
 * the page, arm the failure, press, compare the messages. The order matters, because the failure
 * may not be armed before the page has finished its first reads. In each case the user must learn
 * that the write was saved and that the view is out of date, and must see no word of failure.
 */
import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { expect, staff, test } from './fixtures';
import type { Who } from './fixtures';
import { act, button, dialog, fromMore, row } from './questions';

/**
 * One write and the way to it. The loop below calls open before the failure is armed and command
 * after it, so anything that has to be read successfully belongs in open.
 */
interface Case {
  /** The press that writes */
  command: (page: Page) => Promise<void>;
  /**
   * Should end by waiting for something that shows the page is ready. A first read still under way
   * could otherwise meet the failure meant for the later one.
   */
  open: (page: Page, gateway: GatewayInstance) => Promise<void>;
  /** What is read after the write */
  reads: RegExp;
  /** What is told about it */
  saved: RegExp | string;
  what: string;
  who?: Who;
}

/**
 * Asks the user to refresh and not to submit again, as a second submission would repeat a write
 * that went through.
 */
const OLD_LIST = '请刷新核对，不要重复提交。';

async function openSharing(page: Page, title: string) {
  await row(page, title).getByRole('button', { name: '查看日程' }).click();
}

/**
 * Gives back the button without pressing it; the callers click.
 */
const confirm = (page: Page, question: string) =>
  page.getByRole('dialog').filter({ hasText: question }).getByRole('button', { name: '确认' });

/**
 * Follow-ups are told from other list items by the label of their author.
 */
const followUps = (page: Page) => page.getByRole('listitem').filter({ hasText: '记录人：' });

async function openFollowUps(page: Page) {
  await page.goto('/#/sales/follow-ups');
  await page
    .getByRole('region', { name: '跟进对象' })
    .getByRole('button', { name: '深圳南岭智能装备股份有限公司' })
    .first()
    .click();
  await expect(followUps(page).first()).toBeVisible();
}

/**
 * Shared by two cases: for the deletion it is the write under test, for the restoration just
 * preparation.
 */
async function remove(page: Page) {
  await fromMore(followUps(page), '移入回收区');
  await confirm(page, '将这条跟进记录移入回收区？').click();
}

const cases: Case[] = [
  {
    command: (page) => button(page, '接受日程').click(),
    async open(page) {
      await page.goto('/#/office/calendar-sharing');
      await page.getByRole('combobox', { name: '查看范围' }).click();
      await page.getByTitle('收到的日程', { exact: true }).click();
      await openSharing(page, '一季度重点客户分工');
      // An enabled button shows that the invitation has been read, so the failure can be armed
      // next.
      await expect(button(page, '接受日程')).toBeEnabled();
    },
    reads: /participation$/,
    saved: '已回应日程邀请。',
    what: 'an invitation that was accepted',
  },
  {
    command: (page) => button(page, '保存共享名单').click(),
    async open(page) {
      await page.goto('/#/office/calendar-sharing');
      await openSharing(page, '云杉精密合同签约');
      await page.getByRole('checkbox', { name: '林若溪' }).check();
    },
    reads: /sharing$/,
    saved: '共享名单已保存。',
    what: 'a list of invited colleagues',
    who: 'manager',
  },
  {
    command: remove,
    open: openFollowUps,
    reads: /follow-ups$/,
    saved: '跟进记录已移入回收区。',
    what: 'a deleted follow-up',
  },
  {
    async command(page) {
      await button(page, '恢复跟进').click();
      await confirm(page, '恢复这条跟进记录？').click();
    },
    async open(page) {
      await openFollowUps(page);
      // Listening starts before the deletion so that the answer cannot slip by. The list read
      // after deleting has to be finished here, or it would run into the failure meant for the
      // read after restoring.
      const readAgain = page.waitForResponse(/follow-ups(\?|$)/);
      await remove(page);
      await readAgain;
      await page.getByText('我删除的跟进（1）').click();
    },
    reads: /follow-ups$/,
    saved: '跟进记录已恢复。',
    what: 'a restored follow-up',
  },
  {
    async command(page) {
      const documents = dialog(page, /^购买合同与明细附表预览/);
      await documents.getByRole('button', { name: /^立即生成同步文档/ }).click();
    },
    async open(page, gateway) {
      // Looks for an approved contract of the sales user whose compliance check is still pending.
      // If there is none, the address carries the word undefined and the steps after it fail.
      const contract = gateway
        .part(tradeBook)
        .of('contracts')
        .find(
          ({ fields, ownerUserId, status }) =>
            ownerUserId === staff.sales.id &&
            fields.complianceStatus === 'PENDING_SCAN' &&
            status === 'APPROVED',
        );
      await page.goto(`/#/sales/commercial?tab=contracts&entityId=${contract?.id}`);
      await act(page, '已通过', '购买合同');
      await expect(page.getByText('当前合同尚未生成正式办公文档。')).toBeVisible();
    },
    reads: /generated-documents$/,
    saved: /^已生成 V1 购买合同/,
    what: 'the documents of a contract',
  },
  {
    command: (page) => button(page, '确认创建日程').click(),
    async open(page, gateway) {
      const visit = gateway
        .part(tradeBook)
        .of('visits')
        .find(({ ownerUserId, status }) => ownerUserId === staff.sales.id && status === 'PLANNED');
      // The planned time is set on the record before the page is opened, so the form starts from a
      // known date.
      if (visit) visit.fields.plannedAt = '2026-12-29T02:00:00.000Z';
      await page.goto(`/#/office/visit-schedule?visitId=${visit?.id}`);
      await expect(button(page, '确认创建日程')).toBeEnabled();
    },
    reads: /office-events\/[\da-f-]{36}$/,
    saved: /^已有关联日程：客户拜访/,
    what: 'the event of a visit',
  },
];

for (const { command, open, reads, saved, what, who = 'sales' } of cases) {
  test(`${what}: saved, though it cannot be read again`, async ({ gateway, page, signIn }) => {
    await signIn(who);
    await open(page, gateway);
    // Limited to GET, so the write itself goes through and the read after it gets the 500.
    gateway.fail({ kind: 'status', method: 'GET', path: reads, status: 500 });
    await command(page);
    await expect(page.getByText(saved).first()).toBeVisible();
    await expect(page.getByText(OLD_LIST).first()).toBeVisible();
    // Comes last because a count of zero would also hold before the page has reacted. The two
    // messages above prove that it has.
    await expect(page.getByText(/未完成|失败/)).toHaveCount(0);
  });
}
