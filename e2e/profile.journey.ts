/*
 * Checks the profile page: the nickname, the way to the password and the notification switches. A
 * write of the basic data names the values it expects to find, and the first test makes these
 * outdated by a second write sent straight to the gateway. The page must then refuse to overwrite,
 * keep what was typed and save once the user has refreshed.
 */
import { expect, staff, test } from './fixtures';

test('a new nickname is saved, a change made elsewhere meanwhile is not overwritten', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/profile');
  const nickname = page.getByLabel('昵称');
  const save = page.getByRole('button', { name: '更新基本信息' });
  // One click selects the whole account, digits, slash and login name, ready to be copied.
  await page.getByRole('textbox', { name: '企业登录账号' }).click();
  await expect.poll(() => page.evaluate(() => String(getSelection()))).toMatch(/^\d+\/linruoxi$/);

  // Spaces alone count as no nickname; around a name they are cut off, as the next save shows.
  await nickname.fill('   ');
  await save.click();
  await expect(page.getByText('请输入昵称')).toBeVisible();
  await nickname.fill(' 若溪 ');
  await save.click();
  await expect(page.getByText('基本信息已保存')).toBeVisible();
  await expect(nickname).toHaveValue('若溪');

  // A token of its own lets the test act as the same user elsewhere, without the open page
  // noticing.
  const { access_token: token } = gateway.tokens.issue(staff.sales.id);
  const url = 'http://gateway/admin/user/self-profile';
  const headers = { Authorization: `Bearer ${token}` };
  const stored = async () => {
    const read = await gateway.fetch(new Request(url, { headers }));
    const { data } = (await read.json()) as { data: { introduction: string; nickname: string } };
    return data;
  };
  // Read after the page's own save, so `before` is 若溪; with an older value the gateway would turn
  // this write down as well.
  const { introduction, nickname: before } = await stored();
  const elsewhere = {
    expectedIntroduction: introduction,
    expectedNickname: before,
    introduction,
    nickname: '别处改的名',
  };
  await gateway.fetch(
    new Request(url, { body: JSON.stringify(elsewhere), headers, method: 'PUT' }),
  );

  // The page still expects 若溪 while 别处改的名 is stored, so this save has to fail.
  await nickname.fill('小林');
  await save.click();
  await expect(
    page.getByText('保存未完成，请核对提示；资料冲突时先刷新核对，勿重复提交。'),
  ).toBeVisible();
  await expect(nickname).toHaveValue('小林');
  // Just the part after the hash changes, so the browser does not reload and the page can ask
  // before it leaves.
  await page.goto('/#/sales/customers');
  const question = page.getByRole('dialog', { name: '放弃尚未保存的资料并离开？' });
  await question.getByRole('button', { name: '取消' }).click();
  await expect(nickname).toHaveValue('小林');
  // Refreshing renews what the page expects to find but leaves the typed name, which is why the
  // same save succeeds afterwards.
  await page.getByRole('button', { name: '刷新资料' }).click();
  await expect(page.getByText('已在别处修改：昵称“别处改的名”。')).toBeVisible();
  await expect(nickname).toHaveValue('小林');
  await save.click();
  // The click returns before the write is done, so the stored name is asked for until it has
  // changed.
  await expect.poll(async () => (await stored()).nickname).toBe('小林');
  await expect(nickname).toHaveValue('小林');
});

test('the password is changed at the platform, and a platform that is down is told', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/profile');
  await page.getByRole('tab', { name: '登录安全' }).click();
  await expect(page.getByText('*******2001')).toBeVisible();
  await page.getByRole('button', { name: '修改密码' }).click();

  gateway.fail({ kind: 'status', path: '/auth/oauth2/authorize', status: 503 });
  await page.getByRole('button', { name: '前往Corvane统一认证平台修改密码' }).click();
  await expect(page.getByText('暂时无法打开Corvane统一认证平台')).toBeVisible();
  // The failure was meant for one request, so the retry reaches the platform without further
  // preparation.
  await page.getByRole('button', { name: '重试' }).click();
  await expect(page).toHaveURL(/account\/password\?redirect=.*profile/);
});

test('optional notifications can be switched off, necessary ones cannot', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/profile');
  await page.getByRole('tab', { name: '消息提醒' }).click();
  await expect(page.getByRole('switch', { name: '业务待办' })).toBeDisabled();
  const announcements = page.getByRole('switch', { name: '系统公告' });
  await announcements.click();
  await expect(announcements).not.toBeChecked();
  // After a reload the switch can be off only if the choice was kept outside the running page.
  await page.reload();
  await page.getByRole('tab', { name: '消息提醒' }).click();
  await expect(announcements).not.toBeChecked();
});
