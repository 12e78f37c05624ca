/*
 * A salesperson fills in extra fields and uploads a file for one customer on the computer, then
 * opens the same customer on a page with phone settings and finds the data and the file. The phone
 * page signs in by itself and shares no browser state with the first, so what it shows has been
 * stored and read back.
 */
import { expect, phone, test } from './fixtures';

const customer = '西安雁塔软件服务有限公司';

test('what a customer is given on the computer, data and file, is read on the phone', async ({
  browser,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/sales/customers');
  await page
    .getByRole('row')
    .filter({ hasText: customer })
    .getByRole('button', { name: '编辑' })
    .click();
  const data = page.getByRole('region', { name: '自定义业务资料' });
  await data.getByLabel('主营产品').fill('工业软件');
  await data.getByLabel('修改理由').fill('首次拜访');
  await data.getByRole('button', { name: '保存自定义资料' }).click();
  // 所属行业 is left empty for the first save to bring up this refusal. The alert must also be in the
  // viewport, because a message that needs scrolling would go unnoticed.
  await expect(data.getByRole('alert')).toHaveText('请填写“所属行业”。');
  await expect(data.getByRole('alert')).toBeInViewport();
  await data.getByLabel('所属行业').click();
  await page.getByTitle('电子信息').click();
  await data.getByRole('button', { name: '保存自定义资料' }).click();
  await expect(data.getByText(/扩展资料版本 1。/)).toBeVisible();

  const files = page.getByRole('region', { name: '业务附件' });
  await files.getByRole('button', { name: '上传' }).click();
  const dialog = page.getByRole('dialog', { name: '上传附件' });
  const content = { buffer: Buffer.from('部署在内网'), mimeType: 'text/plain' };
  await dialog.getByLabel('选择附件').setInputFiles({ ...content, name: '部署说明.txt' });
  await dialog.getByLabel('操作理由').fill('首次拜访资料');
  await dialog.getByRole('button', { name: '确认' }).click();
  await expect(files.getByRole('row', { name: /部署说明\.txt/ })).toBeVisible();

  // A page taken from the browser gets a context of its own, without the first page's session. Its
  // base address comes from the first page, so that the relative address below leads to the same
  // server.
  const pocket = await browser.newPage({ ...phone, baseURL: new URL(page.url()).origin });
  // The clock is installed before signing in, so that the page's scripts see this time from their
  // first run.
  await pocket.clock.install({ time: new Date('2026-12-18T09:40:00+08:00') });
  await signIn('sales', pocket);
  await pocket.goto('/#/sales/customers');
  await pocket.getByRole('article').filter({ hasText: customer }).getByText(customer).click();
  await expect(pocket.getByRole('definition').filter({ hasText: '电子信息' })).toBeVisible();
  await expect(pocket.getByRole('definition').filter({ hasText: '工业软件' })).toBeVisible();
  await expect(pocket.getByRole('button', { name: '下载 部署说明.txt' })).toBeVisible();
  await pocket.close();
});
