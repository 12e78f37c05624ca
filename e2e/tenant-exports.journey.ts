/*
 * Follows a company data export on the phone, from the request through a lost answer to the
 * download and the end of its storage time. The export book shows how many requests were really
 * stored, and moving the clock stands in for waiting. A second test checks that a manager does not
 * see the entry at all.
 */
import { exportBook } from '../gateway/services/tenant-exports/export-book';
import { expect, phone, test } from './fixtures';
import { button, field } from './questions';

test.use(phone);

test('an export whose answer was lost is there once, and its files are fetched when it is done', async ({
  gateway,
  page,
  signIn,
  time,
}) => {
  const known = gateway.part(exportBook).of('1001').length;
  await signIn('tenantAdmin');
  await page.goto('/#/mobile/mine');
  await page.getByRole('button', { name: /^企业资料导出/ }).click();
  await field(page, /^导出原因/).fill('年');
  await button(page, '提交导出申请').click();
  await expect(page.getByText('请填写导出原因（至少 2 个字）。')).toBeVisible();
  await field(page, /^导出原因/).fill('年度归档备份');
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /tenant-exports$/ });
  await button(page, '提交导出申请').click();
  await expect(page.getByText(/^当前已有正在排队的导出任务，/)).toBeVisible();
  expect(gateway.part(exportBook).of('1001')).toHaveLength(known + 1);

  await time.pass(100_000);
  await button(page, '刷新').click();
  // Listening starts before the press, without awaiting, since a download that began earlier than
  // the listener would be missed.
  const download = page.waitForEvent('download');
  await page.getByRole('button', { name: /^下载 业务数据（/ }).click();
  expect((await download).suggestedFilename()).toMatch(/^企业资料-业务数据-.*\.zip$/);

  // The page stays open until they are kept no longer.
  gateway.clock.advance(8 * 24 * 60 * 60 * 1000);
  // The button is still on the page from before the clock moved. Pressing it makes the page find
  // out that the files are gone and withdraw the download buttons.
  await page.getByRole('button', { name: /^下载 业务数据（/ }).click();
  await expect(page.getByRole('button', { name: /^下载/ })).toHaveCount(0);
});

test('nobody but an administrator is offered the export', async ({ page, signIn }) => {
  await signIn('manager');
  await page.goto('/#/mobile/mine');
  await expect(page.getByRole('button', { name: /^修改密码/ })).toBeVisible();
  await expect(page.getByRole('button', { name: /^企业资料导出/ })).toBeHidden();
});
