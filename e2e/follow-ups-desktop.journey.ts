/*
 * Plays the desktop page of follow-ups through writing, deleting, restoring, failed saves, links
 * and unsaved text. Small helpers find controls by their visible names; `open` picks a subject,
 * and `write` fills and saves the form for the subject that is open. What the page shows is
 * compared with the records the gateway holds, and some journeys change those records directly to
 * create states the page has not heard of. A fault set with `gateway.fail` has to stand before the
 * action whose request it is to meet.
 */
import { readFile } from 'node:fs/promises';

import type { Page } from '@playwright/test';

import type { GatewayInstance } from '../gateway/core/types';
import { customerBook } from '../gateway/services/customers/customer-book';
import { requirementDocuments } from '../gateway/services/documents/requirement-documents';
import { followUpBook } from '../gateway/services/follow-ups';
import { expect, staff, test } from './fixtures';
import { holdRequests } from './hold-requests';
import { button, dialog, fromMore, row } from './questions';

const address = '/?layout=desktop#/sales/follow-ups';
const content = '客户确认下周三到厂验收，需带两份合格证。';
const quiet = '长沙岳麓生物科技有限公司';
const other = '杭州云杉精密仪器有限公司';
const path = '/crm-api/v1/follow-ups';

const subject = (page: Page, name: string) =>
  page.getByRole('region', { name: '跟进对象' }).getByRole('button', { name }).first();
const entry = (page: Page, text = content) => page.getByRole('listitem').filter({ hasText: text });
const timeline = (page: Page) => page.getByRole('region', { name: '客户沟通与跟进动态' });
const text = (page: Page) => page.getByRole('textbox', { name: '跟进内容' });
const save = (page: Page) => button(page, '建立跟进记录');
/**
 * Counts in the gateway's own records, across all subjects, so a second copy is found even when
 * the page does not show it.
 */
const written = (gateway: GatewayInstance) =>
  [...gateway.part(followUpBook).records.values()].filter((record) => record.content === content);

function idOf(gateway: GatewayInstance, wanted: string): string {
  const customers = [...gateway.part(customerBook).customers.values()];
  return customers.find(({ name }) => name === wanted)?.id ?? '';
}

/**
 * The second question mark comes after the hash, so the subject belongs to the route within the
 * page. Going from `address` to such a link changes the hash alone and does not load the page
 * anew.
 */
const linkTo = (gateway: GatewayInstance, wanted: string) =>
  `${address}?subjectType=CUSTOMER&subjectId=${idOf(gateway, wanted)}`;

/**
 * Waits for the line that names the subject, so that what follows is not typed into the form of
 * the one before.
 */
async function open(page: Page, name = quiet) {
  await subject(page, name).click();
  await expect(page.getByText(`对象：客户 · ${name}；作者为当前账号。`)).toBeVisible();
}

/**
 * Does not wait for the outcome: callers expect success, a refusal or a request still held back.
 */
async function write(page: Page) {
  await text(page).fill(content);
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await save(page).click();
}

/**
 * The question picks the dialog, so an unexpected one is not confirmed by mistake.
 */
const answer = (page: Page, question: string | RegExp, name: string) =>
  page
    .getByRole('dialog')
    .filter({ hasText: question })
    .getByRole('button', { exact: true, name })
    .click();

test('a follow-up is written, deleted, restored by who deleted it, and becomes an opportunity', async ({
  context,
  gateway,
  page,
  signIn,
}) => {
  // Both pages share a context, but session storage belongs to a tab, so each can be signed in as
  // someone else.
  const administrator = await context.newPage();
  await signIn('sales');
  await signIn('tenantAdmin', administrator);
  await page.goto(address);
  await open(page);
  await expect(save(page)).toBeDisabled();
  await write(page);
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  await expect(text(page)).toHaveValue('');
  await expect(entry(page)).toContainText('2026年12月18日 09:30');

  await fromMore(entry(page), '移入回收区');
  await expect(page.getByRole('dialog').getByRole('button', { name: '取消' })).toBeFocused();
  await answer(page, '将这条跟进记录移入回收区？', '确认');
  await page.getByText('我删除的跟进（1）').click();
  await expect(entry(page)).toContainText('删除于：2026年12月18日 09:30');

  // Opened after the deletion: the administrator finds neither the record nor the list of deleted
  // ones, which belongs to the person who deleted it.
  await administrator.goto(linkTo(gateway, quiet));
  await expect(administrator.getByText('当前范围没有跟进记录。')).toBeVisible();
  await expect(administrator.getByText(/^我删除的跟进/)).toBeHidden();

  await button(page, '恢复跟进').click();
  await answer(page, '恢复这条跟进记录？', '确认');
  await expect(page.getByText(/^我删除的跟进/)).toBeHidden();
  await expect(entry(page)).toContainText('2026年12月18日 09:30');

  await entry(page).getByRole('button', { name: '转商机' }).click();
  await expect(page.getByText('商机由客户跟进动态发起')).toBeVisible();
});

test('what was deleted elsewhere is not deleted twice', async ({ context, page, signIn }) => {
  const second = await context.newPage();
  await signIn('sales');
  await signIn('sales', second);
  // Both windows load the record before either deletes it. The first page therefore still offers a
  // deletion that the second has already carried out.
  for (const window of [page, second]) {
    await window.goto(address);
    await open(window, '深圳南岭智能装备股份有限公司');
  }
  const remove = async (window: Page) => {
    await fromMore(window.getByRole('listitem').filter({ hasText: '记录人：' }), '移入回收区');
    await answer(window, '将这条跟进记录移入回收区？', '确认');
  };
  await remove(second);
  await expect(second.getByText('我删除的跟进（1）')).toBeVisible();
  await remove(page);
  await expect(page.getByText(/请先刷新动态核对当前状态，不要重复提交。$/)).toBeVisible();
  await fromMore(timeline(page), '刷新跟进动态');
  // Still one after both attempts: the late deletion added nothing.
  await expect(page.getByText('我删除的跟进（1）')).toBeVisible();
});

test('a refusal leaves the text; after a lost answer nothing is written twice', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(address);
  await open(page);
  const body = { code: 'VALIDATION_FAILED', message: '内容不符合要求' };
  // The first of four saves of the same text. Each of the first three must fail without leaving a
  // record, or the count at the end would exceed one.
  gateway.fail({ body, kind: 'status', method: 'POST', path, status: 422 });
  await write(page);
  await expect(page.getByText(/^提交的内容不符合要求/)).toBeVisible();
  await expect(text(page)).toHaveValue(content);

  const customer = gateway.part(customerBook).customers.get(idOf(gateway, quiet));
  // Changed in the gateway's store behind the page's back, so the page learns of it when it saves.
  // It has to be active again before the next steps, whose saves are to fail for other reasons.
  if (customer) customer.status = 'INACTIVE';
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await save(page).click();
  await expect(page.getByText('这条记录现在已不能修改，您填写的内容没有保存。')).toBeVisible();
  if (customer) customer.status = 'ACTIVE';

  gateway.fail({ kind: 'status', method: 'POST', path, status: 503 });
  // `check()` does nothing to a ticked box, so this step holds whether or not the failed save
  // cleared the tick.
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await save(page).click();
  await button(page, '刷新核对').click();
  await expect(page.getByText(/^已核对：没有保存。/)).toBeVisible();

  // Unlike the 503 above, this save does reach the records; the page just never hears of it. Until
  // the check has run, saving stays disabled so that the text cannot be written a second time.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path });
  await page.getByRole('checkbox', { name: /^已确认内容/ }).check();
  await save(page).click();
  await expect(page.getByText(/提交未获确认，请先刷新动态核对，再决定重新建立。$/)).toBeVisible();
  await expect(save(page)).toBeDisabled();
  await expect(text(page)).toHaveValue(content);

  await button(page, '刷新核对').click();
  await expect(page.getByText('已核对：操作已完成。').first()).toBeVisible();
  await expect(entry(page)).toHaveCount(1);
  await expect(text(page)).toHaveValue('');
  expect(written(gateway)).toHaveLength(1);
});

test('a follow-up counts as written although the timeline cannot be read again', async ({
  gateway,
  page,
  signIn,
}) => {
  const { records } = gateway.part(followUpBook);
  const [sample] = records.values();
  if (!sample) throw new Error('No follow-up');
  const about = { subjectId: idOf(gateway, quiet), subjectType: 'CUSTOMER' } as const;
  const hidden = { ownerUserId: staff.manager.id, visibility: 'OWNER_ONLY' } as const;
  // Gives the customer a record that the salesperson may not see, hence the message about visible
  // records below. The order of the spreads matters: subject, owner and visibility replace those
  // of the sample, and the id comes last so that it matches the key.
  records.set('hidden', { ...sample, ...about, ...hidden, id: 'hidden' });
  await signIn('sales');
  await page.goto(address);
  await open(page);
  const none = page.getByText('没有您可见的跟进记录。');
  await expect(none).toBeVisible();
  // Set once the first reading is on screen, so it strikes the one that follows the save. The
  // retry below gets through.
  gateway.fail({ kind: 'status', method: 'GET', path, status: 500 });
  await write(page);
  await expect(page.getByText('跟进记录已建立。')).toBeVisible();
  // After a failed reading the page must not go on saying that there are no records, since one has
  // just been written.
  await expect(none).toBeHidden();
  await button(page, '重试').click();
  await expect(entry(page)).toBeVisible();
});

test('typed text is not dropped unasked; the same link leads to its record each time', async ({
  gateway,
  page,
  signIn,
}) => {
  const link = linkTo(gateway, quiet);
  await signIn('sales');
  await page.goto(link);
  await expect(page.getByText(`对象：客户 · ${quiet}；作者为当前账号。`)).toBeVisible();
  await text(page).fill(content);
  await subject(page, other).click();
  await answer(page, '放弃尚未保存的跟进或沟通草稿并切换对象？', '取消');
  await page.getByRole('link', { exact: true, name: '线索' }).click();
  await answer(page, '放弃尚未保存的跟进或沟通草稿并离开？', '取消');
  const asked: string[] = [];
  // A listener has to answer the dialog itself, or the page stays blocked. Dismissing this one
  // cancels the reload and keeps the text.
  page.once('dialog', (question) => {
    asked.push(question.type());
    void question.dismiss();
  });
  // Started from within the page, because `page.reload()` would wait for a navigation that the
  // dismissed question prevents.
  await page.evaluate(() => window.location.reload());
  expect(asked).toEqual(['beforeunload']);
  await expect(text(page)).toHaveValue(content);

  await subject(page, other).click();
  await answer(page, '放弃尚未保存的跟进或沟通草稿并切换对象？', '确认');
  await expect(page.getByText(`对象：客户 · ${other}；作者为当前账号。`)).toBeVisible();
  await expect(text(page)).toHaveValue('');
  await page.goto(link);
  await expect(page.getByText(`对象：客户 · ${quiet}；作者为当前账号。`)).toBeVisible();
});

test('a link that is followed while a follow-up is being saved leads on once it is', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto(address);
  await open(page);
  const letGo = await holdRequests(page, /\/follow-ups$/);
  await write(page);
  // Only the hash changes, so the page lives on with its save still pending. It may move to the
  // other customer once `letGo` releases the request.
  await page.goto(linkTo(gateway, other));
  letGo();
  await expect(page.getByText(`对象：客户 · ${other}；作者为当前账号。`)).toBeVisible();
  await expect(page).toHaveURL(/subjectId=/);
  expect(written(gateway)).toHaveLength(1);
  await write(page);
  await expect(entry(page)).toBeVisible();
  // Both records have the same text, so the subjects tell them apart: two different ids show that
  // the held save stayed with the first customer and the new one went to the second.
  expect(new Set(written(gateway).map(({ subjectId }) => subjectId)).size).toBe(2);
});

test('a link to the requirements of a customer shows them once, to be downloaded', async ({
  gateway,
  page,
  signIn,
}) => {
  const document = [...gateway.part(requirementDocuments).values()].find(({ filename }) =>
    filename.startsWith(quiet),
  );
  await signIn('sales');
  await page.goto(
    `${address}?subjectType=CUSTOMER&subjectId=${document?.customerId}&customerDocId=${document?.id}`,
  );
  const preview = dialog(page, `需求确认清单在线预览 · ${quiet}-需求确认清单.xlsx`);
  await expect(preview).toContainText('工作表：需求确认清单');
  // Waiting begins before the click, and is awaited after it, so that a quick download is not
  // missed.
  const download = page.waitForEvent('download');
  await preview.getByRole('button', { name: '下载 CSV (.csv)' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe(`${quiet}-需求确认清单.csv`);
  expect(await readFile(await file.path(), 'utf8')).toContain(`"客户：${quiet}"`);
  await page.keyboard.press('Escape');
  await expect(preview).toBeHidden();

  await subject(page, other).click();
  await expect(button(page, '在线预览')).toBeHidden();
  // Coming back to the customer offers the preview again but does not open it: the link has had
  // its effect once.
  await open(page);
  await expect(button(page, '在线预览')).toBeVisible();
  await expect(preview).toBeHidden();
  await button(page, '查看客户业务附件').click();
  await expect(dialog(page, '客户业务附件（对象级附件）')).toContainText(document?.filename ?? '');
});

test.describe('with the projects', () => {
  test.use({
    granted: { sales: ['/sales/follow-ups', '/projects/list', '/projects/tasks'] },
  });

  test('the tasks that were started from a record stand beside its follow-ups', async ({
    page,
    signIn,
  }) => {
    await signIn('sales');
    await page.goto(address);
    await open(page, other);
    const task = page.getByRole('listitem').filter({ hasText: '核对安装条件' });
    await expect(page.getByText(`所属项目：${other}跟进项目`)).toBeVisible();
    await expect(task).toContainText(`完成人：${staff.sales.name}`);
    // Without the page of opportunities nothing leads there.
    await expect(button(page, '转商机')).toBeHidden();
  });
});

test('the way from a customer to the follow-ups takes the keyboard along', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await row(page, '杭州云杉精密仪器有限公司').getByRole('button', { name: '查看' }).first().click();
  await button(page, '打开沟通与跟进').click();
  await expect(page.getByRole('heading', { name: '记录跟进' })).toBeVisible();
  // With the focus on the main region, the keyboard goes on in the new page rather than at the
  // button left behind.
  await expect(page.getByRole('main')).toBeFocused();
});
