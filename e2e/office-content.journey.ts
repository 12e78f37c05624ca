/*
 * Drives the office logs and reports in a browser, against a gateway whose stored documents the
 * tests can read and change directly. The tests type into a drawer, make the gateway lose a
 * request or an answer, or alter its records behind the page, and then check what the page tells
 * and, where it matters, what is stored. Order counts: a failure is armed shortly before the click
 * it should hit, and a record is changed after the page has loaded the older one.
 */
import type { Page } from '@playwright/test';

import { contentBook } from '../gateway/services/office-content/content-book';
import { contentSample } from '../gateway/services/office-content/content-seed';
import { salesReportSample } from '../gateway/services/sales-reports/report-book';
import { expect, phone, staff, test } from './fixtures';
import { act, button, dialog, field, row } from './questions';

const documents = '/crm-office/v1/office-content/documents';

/** The words of a document, typed into its open form */
async function write(page: Page, title: string, content: string) {
  await field(page, '标题').fill(title);
  await field(page, /^(正文|报告内容)/).fill(content);
}

async function choose(page: Page, label: string, entry: RegExp | string) {
  await page.getByRole('combobox', { name: label }).click();
  await page.getByRole('option', { name: entry }).first().click();
}

test('a long work log outlives a lost request and a lost answer, and is there once', async ({
  gateway,
  page,
  signIn,
}) => {
  // A function rather than a value, since the book has to be read again after each attempt.
  const stored = () =>
    gateway
      .part(contentBook)
      .of(staff.sales)
      .filter(({ title }) => title === '港口联调记录');
  await signIn('sales');
  await page.goto('/#/office/logs');
  await button(page, '新增').click();
  const drawer = dialog(page, '新增工作日志');
  // The sentence has 10 characters, so 990 copies make a log of 9,900.
  const text = '逐条核对出入库指令。'.repeat(990);
  await write(page, '港口联调记录', text);

  // Lost on its way in: nothing is stored, as the zero below confirms. Saving stays disabled until
  // the check has settled the outcome, since a blind second click could store the log twice.
  gateway.fail({ kind: 'drop-before', method: 'POST', path: `${documents}/LOG` });
  await drawer.getByRole('button', { name: '保存草稿' }).click();
  await expect(drawer.getByRole('alert')).toContainText('操作结果未确认，');
  await expect(drawer.getByRole('button', { name: '保存草稿' })).toBeDisabled();
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(drawer.getByRole('alert')).toContainText(
    '已核对：没有保存。填写的内容仍在，可以再次提交。',
  );
  await expect(field(page, '正文')).toHaveValue(text);
  expect(stored()).toHaveLength(0);

  // This time the log is stored and its answer goes missing. The check finds it and the drawer
  // closes without another save, which is why the count must be one.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: `${documents}/LOG` });
  await drawer.getByRole('button', { name: '保存草稿' }).click();
  await drawer.getByRole('button', { name: '刷新核对' }).click();
  await expect(drawer).toBeHidden();
  await expect(row(page, '港口联调记录')).toHaveCount(1);
  expect(stored()).toHaveLength(1);
});

test('a confirmed sales report becomes a staff report, which its recipient reads and reviews', async ({
  browser,
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(`/#/office/reports?sourceAgentDraftId=${salesReportSample(0)}`);
  await button(page, '载入已确认销售报告').click();
  const drawer = dialog(page, '新增员工日报、周报和月报');
  await expect(drawer).toContainText('已载入本人已确认销售报告，尚未保存。');
  await expect(field(page, '报告内容')).toHaveValue(/范围：本人/);

  // Nobody typed it, and still it is not saved.
  await drawer.getByRole('button', { name: '关闭' }).click();
  // Cancelling keeps the drawer and its loaded text, on which the following steps build.
  await dialog(page, '放弃尚未保存的内容？').getByRole('button', { name: '取消' }).click();
  await choose(page, '接收员工', /何静怡/);
  // Several can be chosen: the list stays open.
  await page.keyboard.press('Escape');
  await drawer.getByRole('button', { name: '引用工作日志' }).click();
  await dialog(page, '引用工作日志')
    .getByRole('row')
    .filter({ hasText: '南沙港二号库现场复核' })
    .getByRole('button', { name: '引用' })
    .click();
  await drawer.getByRole('button', { name: '保存草稿' }).click();
  const saved = dialog(page, '查看员工日报、周报和月报');
  // The s flag lets the dot run over line breaks between the title and the link.
  await expect(saved.getByRole('region', { name: '引用资料' })).toContainText(
    /南沙港二号库现场复核.*前往来源（重新核验权限）/s,
  );
  await saved.getByRole('button', { name: '提交报告' }).click();
  await dialog(page, '提交报告').getByRole('button', { name: '确认' }).click();
  await expect(row(page, '销售周报 2026-12-07')).toContainText('待批阅');

  const reviewing = await browser.newPage();
  // A page from browser.newPage has its own context, so the manager's session stays apart from the
  // sales one. Its clock is set to the gateway's before the app loads, so that both count from the
  // same time.
  await reviewing.clock.install({ time: gateway.clock.now() });
  await signIn('manager', reviewing);
  await reviewing.goto(`${new URL(page.url()).origin}/#/office/reports`);
  await act(reviewing, '销售周报 2026-12-07', '确认已读');
  await dialog(reviewing, '确认已读').getByRole('button', { name: '确认' }).click();
  await expect(row(reviewing, '销售周报 2026-12-07')).toContainText('1 / 1 已读；0 已批阅');
  await act(reviewing, '销售周报 2026-12-07', '批阅');
  const review = dialog(reviewing, '批阅');
  await review.getByRole('textbox', { name: '批阅意见' }).fill('数据清楚，\n按计划推进。');
  // The pattern spares the test from looking up the report's id.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/review$/ });
  await review.getByRole('button', { name: '确认' }).click();
  await review.getByRole('button', { name: '刷新核对' }).click();
  await expect(row(reviewing, '销售周报 2026-12-07')).toContainText('已批阅');

  await row(reviewing, '销售周报 2026-12-07').getByRole('button', { name: '查看' }).click();
  await reviewing.getByRole('link', { name: '前往来源（重新核验权限）' }).click();
  await expect(dialog(reviewing, '查看工作日志')).toContainText('南沙港二号库现场复核');
  await reviewing.close();
});

test('a second report for a week is refused without losing its text, and told beforehand once it is known', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/office/reports');
  const drawer = dialog(page, '新增员工日报、周报和月报');
  const begin = async () => {
    await button(page, '新增').click();
    await write(page, '本周工作', '完成三家客户回访。');
    await choose(page, '报告类型', '周报');
  };
  // The form keeps its default date, which must lie in the week of the report added next:
  // 2026-12-14 is a Monday, so that week runs to 2026-12-20. The page has not read that report, so
  // the clash comes to light on saving.
  await begin();
  // From another window, while this one was typed
  gateway.part(contentBook).add('REPORT', staff.sales, {
    businessDate: '2026-12-14',
    content: '已提前汇总。',
    nextPlan: '',
    periodType: 'WEEKLY',
    recipients: [],
    references: [],
    title: '本周汇总',
  });
  await button(page, '保存草稿').click();
  await expect(drawer.getByRole('alert')).toContainText('记录或报告期间已变化，请刷新后重新核对。');
  await expect(field(page, '报告内容')).toHaveValue('完成三家客户回访。');
  // Seven days after the other report is the next Monday, in a free week, which the row shows as
  // 2026-12-21 to 2026-12-27.
  await field(page, '业务日期').fill('2026-12-21');
  await drawer.getByRole('button', { name: '保存草稿' }).click();
  await expect(row(page, '本周工作')).toContainText('2026-12-21 ～ 2026-12-27');
  await expect(button(page, '提交报告')).toBeDisabled();
  await dialog(page, '查看员工日报、周报和月报').getByRole('button', { name: '关闭' }).click();

  // Back at the default date, the page now knows of the clash: the date field explains it, and
  // saving is disabled instead of being refused afterwards.
  await begin();
  await expect(field(page, '业务日期')).toHaveAccessibleDescription(
    /^该期间已有一份同类型的员工报告。/,
  );
  await expect(button(page, '保存草稿')).toBeDisabled();
});

test('only colleagues who are here and can be told apart receive a log; old drafts are gone', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/office/logs');
  await row(page, '安装常见问题整理').getByRole('button', { name: '编辑' }).click();
  const drawer = dialog(page, '编辑工作日志');
  await expect(drawer).toContainText('有接收人已超出范围或无法区分，请移除后重新选择。');
  await expect(drawer.getByRole('button', { name: '保存草稿' })).toBeDisabled();
  const recipients = page.getByRole('combobox', { name: '接收员工' });
  await recipients.click();
  // Clicking an option that is already chosen takes it out again, which lifts the block on saving.
  await page.getByRole('option', { name: '接收人已失效' }).click();
  await recipients.fill('同名');
  await expect(page.getByRole('option', { disabled: true })).toHaveCount(4);
  await page.keyboard.press('Escape');
  await drawer.getByRole('button', { name: '保存草稿' }).click();
  // What was forgotten is added from here.
  await dialog(page, '查看工作日志').getByRole('button', { name: '编辑' }).click();
  await drawer.getByRole('button', { name: '关闭' }).click();

  await expect(row(page, '展会报价初稿').getByRole('button', { name: '更多' })).toBeHidden();
  // The test counts on deleted being the stored object itself, so that writing to it changes what
  // the gateway decides. The original retainUntil is kept aside because the first restore
  // overwrites it.
  const { deleted } = gateway.part(contentBook).own(contentSample(3), staff.sales);
  const { retainUntil = '' } = deleted ?? {};
  // The date changes after the question is open and before it is answered, so the period runs out
  // in between. Set earlier, it could reach the page first, and the refusal of a late answer would
  // go untested.
  const restore = async (until: string) => {
    await act(page, '南沙港现场记录（重复）', '恢复');
    const confirm = dialog(page, '恢复').getByRole('button', { name: '确认' });
    await expect(confirm).toBeVisible();
    Object.assign(deleted ?? {}, { retainUntil: until });
    await confirm.click();
  };
  await restore('2026-12-01T00:00:00Z');
  await expect(page.getByRole('region', { name: '页面提示' })).toContainText(
    '已超过保留期，不能恢复。',
  );
  await expect(row(page, '南沙港现场记录（重复）')).toContainText('（已期满）');

  // The original date goes back before the refresh, because the row is marked as expired and has
  // to be read anew. The restore that follows writes the same date again, which changes nothing,
  // and goes through.
  Object.assign(deleted ?? {}, { retainUntil });
  await button(page, '刷新').click();
  await restore(retainUntil);
  await expect(row(page, '南沙港现场记录（重复）')).toContainText('草稿');
});

test.describe('on the phone', () => {
  test.use(phone);

  test('reports are looked through; a notification leads to one', async ({
    gateway,
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto('/#/office/reports');
    const report = page.getByRole('article').filter({ hasText: '销售周报：现场复核与报价' });
    await expect(report).toContainText('2026-11-30 至 2026-12-06');
    await expect(report).toContainText('已读 2 / 3 人；已批阅 1 人');
    const stored = gateway.part(contentBook).of(staff.sales);
    const weekly = stored.find(({ title }) => title === '销售周报：现场复核与报价');
    // The id comes from the store, found by title; opened with it, the page must show that one
    // report alone.
    await page.goto(`/#/office/reports?entityId=${weekly?.id}`);
    await expect(page.getByText('共 1 条')).toBeVisible();
    await expect(report).toBeVisible();
  });
});
