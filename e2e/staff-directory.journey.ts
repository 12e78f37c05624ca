/*
 * Covers the staff entries, the accounts linked to them and the work contacts that colleagues see
 * in the directory. The tests work through the forms while the gateway plays the awkward parts: an
 * empty answer, a lost one, or a change made by somebody else in between. Two helpers lead to the
 * contact form, edit by way of the staff list and lookUp by way of the directory, and both return
 * the drawer in which the messages appear. Where another viewer matters, a second browser page
 * with its own session is opened and its clock set to that of the gateway.
 */
import type { Locator, Page } from '@playwright/test';

import { directory } from '../gateway/core/directory';
import type { Gateway } from '../gateway/core/types';
import { expect, phone, staff, test } from './fixtures';
import { button, dialog, field, row, tab } from './questions';

const { newcomer } = staff;
const contacts = '/foundation-api/admin/hr-master/work-contacts';
const openText = '操作结果需重新读取后核对。';

/**
 * The first person of that name wins, so it suits names that occur once. A name that is not found
 * gives an empty string and no error.
 */
const staffIdOf = (gateway: Gateway, name: string) =>
  gateway
    .part(directory)
    .staffOf('1001')
    .find((person) => person.name === name)?.id ?? '';

/** The staff entry of somebody, opened to be changed */
async function edit(page: Page, name: string): Promise<Locator> {
  await page.goto('/#/hr/employees');
  await field(page, '姓名 / 工号').fill(name);
  await field(page, '姓名 / 工号').press('Enter');
  // Waits until the search has narrowed the list to two rows; a click before that could meet a row
  // that is about to be replaced.
  await expect(page.getByRole('row')).toHaveCount(2);
  await row(page, name).getByRole('button', { name: '编辑' }).click();
  await button(page, '编辑工作联络资料').click();
  // A locator is looked up at each use, so the drawer returned by one call still fits after edit
  // has opened it again.
  return dialog(page, '编辑员工档案');
}

/** What the directory tells of somebody */
async function lookUp(page: Page, name: string): Promise<Locator> {
  await page.goto('/#/office/directory');
  await field(page, '姓名').fill(name);
  // The newcomer is listed twice until the account is linked, hence the first match.
  await row(page, name).first().getByRole('button', { name: '查看' }).click();
  return dialog(page, name);
}

test('a new entry says what is missing; a post whose code is taken is corrected in its form', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('hrClerk');
  await page.goto('/#/hr/employees');
  await button(page, '新增').click();
  const entry = dialog(page, '新增员工档案');
  await expect(entry.getByText('个人资料')).toHaveCount(0);
  await entry.getByRole('textbox', { name: '工号' }).fill('CH90001');
  await entry.getByRole('textbox', { name: '姓名' }).fill('沈嘉宁');
  await button(page, '保存').click();
  await expect(entry.getByText('请填写首选部门')).toBeVisible();
  // The refused save also puts the focus on the field that is missing.
  await expect(page.getByRole('combobox', { name: '首选部门' })).toBeFocused();
  await page.getByRole('combobox', { name: '首选部门' }).click();
  await page.getByRole('option', { name: '客户服务部' }).click();
  // An answer that names no entry leaves open whether there is one.
  gateway.fail({ kind: 'empty', method: 'POST', path: /master\/staffs$/ });
  await button(page, '保存').click();
  // The save alone cannot close the form after an empty answer; the check reads the entries again,
  // finds the new one and closes it.
  await button(page, '刷新核对').click();
  await expect(entry).toBeHidden();

  await tab(page, '岗位目录').click();
  await expect(row(page, '销售总监')).toBeVisible();
  await button(page, '新增').click();
  const post = dialog(page, '新增岗位');
  await field(page, '岗位编码').fill('GW002');
  await post.getByRole('textbox', { name: '岗位名称' }).fill('渠道经理');
  await button(page, '保存').click();
  await expect(post.getByText('岗位编码重复')).toBeVisible();
  // Only the code is typed again: the form stayed open with its name, and the finished row shows
  // both.
  await field(page, '岗位编码').fill('GW102');
  await button(page, '保存').click();
  await expect(row(page, '渠道经理')).toContainText('GW102');
});

test('an account is linked to its owner, whom the directory then lists once', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  await signIn('hrManager');
  await page.goto('/#/office/directory');
  await field(page, '姓名').fill(newcomer.name);
  // Before the link the newcomer has two rows, one for the account and one for the staff entry.
  // Once linked, the same search must give one.
  await expect(row(page, newcomer.name)).toHaveCount(2);
  await page.goto('/#/hr/employees');
  await row(page, newcomer.name).getByRole('button', { name: '关联账号' }).click();
  const link = dialog(page, '关联员工账号');
  await field(page, '查找账号').fill(newcomer.name);
  await link.getByRole('button', { exact: true, name: '选择' }).click();
  await link.getByRole('button', { name: '确认' }).click();
  await expect(page.getByText(/^确认将该账号关联到此员工？/)).toBeVisible();
  await dialog(page, '请确认操作').getByRole('button', { name: '确认' }).click();
  await expect(link).toBeHidden();
  await expect(row(page, newcomer.name)).not.toContainText('尚未关联账号');

  await page.goto('/#/office/directory');
  // The address changes behind the hash alone, which loads no new document, so the list is asked
  // for again explicitly.
  await button(page, '刷新').click();
  await expect(row(page, newcomer.name)).toHaveCount(1);
  await button(page, '设为常用').click();
  await expect(button(page, '取消常用')).toBeVisible();

  // A context of its own shares no cookies or storage with the first page. What was marked there
  // can therefore show up here by way of the service alone.
  const context = await browser.newContext({ baseURL: server.origin, ...phone });
  const other = await context.newPage();
  // Installed before the first address is opened, so the page starts with the time of the gateway.
  await other.clock.install({ time: gateway.clock.now() });
  await signIn('hrManager', other);
  await other.goto('/#/office/directory');
  await other.getByRole('button', { name: '筛选' }).click();
  await other.getByRole('button', { name: '我关注的' }).click();
  await button(other, '查询').click();
  await expect(other.getByRole('article')).toHaveCount(1);
  await expect(other.getByRole('article').filter({ hasText: newcomer.name })).toContainText(
    '已关注',
  );
  await context.close();
});

test('an account that a colleague has linked meanwhile stays where it is', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('hrManager');
  await page.goto('/#/hr/employees');
  await row(page, newcomer.name).getByRole('button', { name: '关联账号' }).click();
  const link = dialog(page, '关联员工账号');
  await field(page, '查找账号').fill(newcomer.name);
  await link.getByRole('button', { exact: true, name: '选择' }).click();
  const people = gateway.part(directory);
  const first = staffIdOf(gateway, staff.hrClerk.name);
  // The colleague's link is made straight in the gateway, after the account was chosen and before
  // the confirmation. The page thus confirms on a state that is out of date.
  people.linkAccount(newcomer.id, first);
  await link.getByRole('button', { name: '确认' }).click();
  await dialog(page, '请确认操作').getByRole('button', { name: '确认' }).click();
  await expect(link.getByRole('alert')).toContainText('关联未完成或结果未知，请刷新核对；');
  // Looks past the message into the gateway: the earlier link must not have been overwritten.
  expect(people.member(newcomer.id)?.staffId).toBe(first);
});

test('an extension is reached through the house, by whom it is meant for', async ({
  browser,
  gateway,
  page,
  server,
  signIn,
}) => {
  await signIn('hrManager');
  const drawer = await edit(page, newcomer.name);
  // An extension alone cannot be dialled from outside, so the save is refused until an office with
  // a switchboard or an office phone stands beside it.
  await field(page, '分机').fill('8123');
  await button(page, '保存工作联络资料').click();
  await expect(
    drawer.getByText('只填分机时，请关联有总机的办公点，或填写办公电话。'),
  ).toBeVisible();
  await button(page, '新增办公点').click();
  await field(page, '办公点名称').fill('苏州服务站');
  await field(page, '办公点总机').fill('0512-5550 1800');
  await button(page, '保存办公点').click();
  await expect(drawer.getByText('办公点已保存。关联到该员工仍需保存工作联络资料。')).toBeVisible();
  // Saving the office has not saved the contact; without this second save the extension would not
  // reach the directory.
  await button(page, '保存工作联络资料').click();
  await expect(drawer.getByText('已保存，同事目录按所选范围显示。')).toBeVisible();
  // The entry itself has a version of its own.
  await field(page, '擅长领域').fill('设备交付');
  await button(page, '保存').click();
  await expect(drawer).toBeHidden();

  const other = await browser.newPage({ baseURL: server.origin });
  await other.clock.install({ time: gateway.clock.now() });
  await signIn('tenantAdmin', other);
  const name = { exact: true, name: '查看' } as const;
  await other.goto('/#/office/directory');
  await field(other, '姓名').fill(newcomer.name);
  // The name still matches two rows, and the one without an account is the staff entry that
  // carries the contact.
  await row(other, '未关联账号').getByRole('button', name).click();
  // The number is put together from both parts: switchboard 0512-5550 1800 and extension 8123.
  await expect(dialog(other, newcomer.name)).toContainText('0512-5550 1800 转 8123');
  await expect(button(other, '编辑工作联络资料')).toHaveCount(0);

  await edit(page, newcomer.name);
  await page.getByRole('combobox', { name: '目录可见范围' }).click();
  // Narrows the audience to the department. The other viewer, who has just seen the number, must
  // find it gone after closing and reopening the entry.
  await page.getByRole('option', { name: '本部门有权同事' }).click();
  await button(page, '保存工作联络资料').click();
  await expect(drawer.getByText('已保存，同事目录按所选范围显示。')).toBeVisible();
  await dialog(other, newcomer.name).getByRole('button', { name: '关闭' }).click();
  await row(other, '未关联账号').getByRole('button', name).click();
  await expect(dialog(other, newcomer.name)).toContainText('未提供可见的工作联系方式。');
  await other.close();
});

test('a contact whose answer got lost shows as saved; one that never arrived is still typed', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('hrManager');
  const drawer = await lookUp(page, staff.manager.name);
  await button(page, '编辑工作联络资料').click();
  const path = `${contacts}/colleagues/${staff.manager.id}`;
  // The change is carried out and its answer withheld. The page cannot know the result, so it
  // locks the field until the contact is read again.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path });
  await field(page, '办公电话').fill('0571-5550 1888');
  await button(page, '保存工作联络资料').click();
  await expect(drawer.getByText(openText)).toBeVisible();
  await expect(field(page, '办公电话')).toBeDisabled();
  await button(page, '重新读取').click();
  await expect(drawer.getByText('已保存，同事目录按所选范围显示。')).toBeVisible();
  // The extension 8003 is not typed in this test; it belongs to the contact already and is joined
  // to the new number.
  await expect(drawer).toContainText('0571-5550 1888 转 8003');

  // This time the change never reaches the service. Reading again finds the old number, the typed
  // one stays in the field, and a further save brings it through.
  gateway.fail({ kind: 'drop-before', method: 'PUT', path });
  await field(page, '办公电话').fill('0571-5550 1999');
  await button(page, '保存工作联络资料').click();
  await button(page, '重新读取').click();
  await expect(drawer.getByText(/^已读取最新资料。您填写的内容仍在/)).toBeVisible();
  await expect(field(page, '办公电话')).toHaveValue('0571-5550 1999');
  await button(page, '保存工作联络资料').click();
  await expect(drawer).toContainText('0571-5550 1999 转 8003');
});

test('what is typed of the contact outlives the save of the entry, and closing asks', async ({
  page,
  signIn,
}) => {
  await signIn('hrManager');
  const drawer = await edit(page, staff.colleague.name);
  await field(page, '办公电话').fill('0571-5550 1777');
  // This button saves the entry and not the contact, so the typed number stays unsaved and closing
  // has something to ask about.
  await button(page, '保存').click();
  await expect(page.getByText('已保存。').first()).toBeVisible();
  await expect(field(page, '办公电话')).toHaveValue('0571-5550 1777');
  await drawer.getByRole('button', { name: '关闭' }).click();
  const question = dialog(page, '资料尚未保存，确定放弃修改？');
  // Both answers are tried: cancelling keeps the drawer and the number, confirming gives them up.
  await question.getByRole('button', { name: '取消' }).click();
  await expect(field(page, '办公电话')).toHaveValue('0571-5550 1777');
  await drawer.getByRole('button', { name: '关闭' }).click();
  await question.getByRole('button', { name: '确认' }).click();
  await expect(drawer).toBeHidden();
});

test.describe('on the phone', () => {
  test.use(phone);

  test('the directory is read again once the network is back', async ({
    gateway,
    page,
    signIn,
  }) => {
    // Both drops must be used up by the time the retry is pressed, or the list would fail again.
    gateway.fail({
      kind: 'drop-before',
      path: '/crm-office/v1/office-content/directory',
      times: 2,
    });
    await signIn('sales');
    await page.goto('/#/office/directory');
    await expect(page.getByText('无法连接服务器，请检查网络后重试。')).toBeVisible();
    await button(page, '重试').click();
    await expect(page.getByRole('article').filter({ hasText: '何静怡' })).toContainText('已关注');
  });
});
