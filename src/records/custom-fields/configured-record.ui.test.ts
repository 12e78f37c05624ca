/*
 * Drives the custom data form in a browser page against a gateway that runs in the same page, and
 * checks what the user sees as well as what was sent and stored. A test starts with openRecord,
 * which gives it a gateway of its own, acts on the form by its labels and mostly saves through the
 * helper that fills in a reason. Some tests change the gateway's books behind the open form, so
 * that its next save meets a newer revision or configuration.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { h } from 'vue';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { cloneConfiguration } from '@/shared/configuration-rules';
import { button, choose, field } from '@/testing/questions';

import { grant } from '@gateway/core/pages';
import { staff } from '@gateway/core/people';
import { registerConfiguration } from '@gateway/services/configuration';
import { configurationBook } from '@gateway/services/configuration/configuration-book';
import { configuredRecordBook } from '@gateway/services/configuration/configured-record-book';
import { registerCustomers } from '@gateway/services/customers';
import { customerBook } from '@gateway/services/customers/customer-book';
import ConfiguredRecord from './ConfiguredRecord.vue';

const alert = page.getByRole('alert');

/** Opens the custom data of the first customer as its owner. */
async function openRecord() {
  const user = { ...staff.sales, pages: grant(['/sales/customers']) };
  const opened = openGatewayInPage([registerCustomers, registerConfiguration], user);
  const { gateway, pinia } = opened;
  const [recordId = ''] = gateway.part(customerBook).customers.keys();
  const stored = gateway.part(configuredRecordBook).of('CUSTOMER', recordId);
  await renderDesktop(() => h(ConfiguredRecord, { entity: 'CUSTOMER', recordId }), [pinia]);
  const path = `/crm-api/v1/configured-records/CUSTOMER/${recordId}`;
  return { ...opened, path, stored };
}

/**
 * Returns once the button is clicked, not once the write is answered, so callers wait for a
 * visible sign before they look at stored values.
 */
async function save(reason = '补充资料') {
  await field('修改理由').fill(reason);
  await button('保存自定义资料').click();
}

test('what was changed is saved with its reason; a protected value stays unless replaced', async () => {
  const { path, sentTo, stored } = await openRecord();
  await expect.element(field('主营产品')).toHaveValue('三坐标测量仪、光学影像仪');
  const phone = page.getByRole('textbox', { name: '财务联系电话' });
  await expect.element(page.getByText('原值：138****1024。不录入新值将保留原资料。')).toBeVisible();
  await phone.fill('139');
  // Typing and clearing marks the phone as changed with a blank input. Such a protected field is
  // left out of the write, so the stored number has to survive.
  await phone.clear();
  await field('产线数量').fill('六');
  await expect.element(page.getByText('“产线数量”须为整数。')).toBeVisible();
  await field('产线数量').fill('6');
  // No reason has been given yet; the save below fills one in before it clicks the same button.
  await expect.element(button('保存自定义资料')).toBeDisabled();
  await save();
  await expect.element(field('修改理由')).toHaveValue('');
  await expect.element(page.getByText(/扩展资料版本 2。/)).toBeVisible();
  // The array must match in length, so exactly one write went out. Its values are matched only in
  // part: a phone sent by mistake would pass here and is caught by the stored value below.
  expect(await sentTo(path)).toMatchObject([
    { reason: '补充资料', values: { production_lines: '6' } },
  ]);
  expect(stored.values.get('finance_phone')).toBe('13857161024');
});

test('a protected value can be taken away', async () => {
  const { stored } = await openRecord();
  const clear = button('财务联系电话：清除原值');
  await clear.click();
  await expect.element(page.getByText('保存后清除原值。')).toBeVisible();
  await save();
  await expect.element(page.getByText(/扩展资料版本 2。/)).toBeVisible();
  await expect.element(clear).not.toBeInTheDocument();
  // The key itself must be gone, not just hold a blank text.
  expect(stored.values.has('finance_phone')).toBe(false);
});

test('after a lost answer nothing can be saved until the last write was looked up', async () => {
  const { gateway, path, sentTo } = await openRecord();
  // The write is dropped before it is stored, so looking it up finds no receipt and the form
  // offers the retry.
  gateway.fail({ kind: 'drop-before', method: 'PUT', path });
  await field('产线数量').fill('6');
  await save();
  await expect.element(alert).toHaveTextContent(/^操作结果未确认/);
  await expect.element(button('保存自定义资料')).toBeDisabled();
  await button('核对上次结果').click();
  await expect.element(alert).toHaveTextContent(/^未发现原请求回执/);
  await expect.element(button('核对上次结果')).toHaveFocus();

  // This time the write is stored and only its answer is lost. The lookup finds a receipt and the
  // record is read again, so the 6 below comes from the service and not from typing.
  gateway.fail({ kind: 'lose-answer', method: 'PUT', path });
  await button('手动重试原请求').click();
  await expect.element(alert).toHaveTextContent(/^操作结果未确认/);
  await button('核对上次结果').click();
  await expect.element(alert).toHaveTextContent('上次请求已保存，扩展版本 2。');
  await expect.element(field('产线数量')).toHaveValue('6');
  // The retry must repeat the first request unchanged.
  const [first, second] = await sentTo(path);
  expect(second).toEqual(first);
});

test('what somebody else saved meanwhile lies below what was typed, and can be saved over', async () => {
  const { stored } = await openRecord();
  await field('产线数量').fill('6');
  // The form still holds revision 1 while the store moves to 2, so the first save is refused. The
  // second one builds on 2 and ends at 3.
  stored.revision += 1;
  await save();
  await expect.element(alert).toHaveTextContent(/^自定义资料已被他人修改。已载入最新资料/);
  await expect.element(field('产线数量')).toHaveValue('6');
  // The reason is not typed again: a refused save keeps it.
  await button('保存自定义资料').click();
  await expect.element(page.getByText(/扩展资料版本 3。/)).toBeVisible();
  await expect.element(alert).not.toBeInTheDocument();
});

test('a field with a default that is left blank on purpose stays so', async () => {
  await openRecord();
  // A blank choice is sent as an empty string, which differs from having no value: only a missing
  // value falls back to the default.
  await choose('需要驻场服务', '未填写');
  await save();
  await expect.element(page.getByText(/扩展资料版本 2。/)).toBeVisible();
  await expect.element(field('需要驻场服务')).toHaveTextContent('未填写');
});

test('an option that went out of use while it was chosen is chosen anew', async () => {
  const { gateway } = await openRecord();
  await field('产线数量').fill('6');
  await choose('所属行业', '能源与环保');
  const { versions } = gateway.part(configurationBook).of(staff.sales.tenantId ?? '');
  const [current] = versions;
  if (!current) throw new Error('Nothing published');
  const spec = cloneConfiguration(current.spec);
  // Keeps the first five options of each dictionary; the chosen one has to be among those dropped.
  for (const { options } of spec.dictionaries) options.splice(5);
  // The current version stands first in the list, so the new one is put in front.
  versions.unshift({ ...current, spec, version: current.version + 1 });
  await save();
  await expect.element(alert).toHaveTextContent(/^业务配置已更新。.*所选“所属行业”已停用/);
  // The choice that went out of use gives way to the stored value, while the typed number stays.
  await expect.element(field('所属行业')).toHaveTextContent('装备制造');
  await expect.element(field('产线数量')).toHaveValue('6');
});

test('a file carries the values out and back in, until the record was saved again', async () => {
  await openRecord();
  let exported: Blob | undefined;
  const createUrl = vi.spyOn(URL, 'createObjectURL').mockImplementation((file) => {
    exported = file as Blob;
    return 'blob:exported';
  });
  const click = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockReturnValue();
  await button('导出可维护字段').click();
  expect(click).toHaveBeenCalledOnce();
  createUrl.mockRestore();
  click.mockRestore();
  const content = (await exported?.text()) ?? '';
  const load = (name: string, text: string) =>
    userEvent.upload(field('载入字段资料（JSON）'), new File([text], name));

  // The content is a valid export, so only the name can be the cause of this refusal.
  await load('报价.pdf', content);
  await expect.element(alert).toHaveTextContent(/^字段资料请使用导出的 JSON 文件/);
  await load('资料.json', content.replace('"860.5"', '"900"'));
  await expect.element(page.getByRole('dialog')).toHaveTextContent(/将载入 \d 个可维护字段/);
  await button('确认').click();
  await expect.element(field('年采购额（万元）')).toHaveValue('900');
  await expect.element(page.getByText('已载入：资料.json')).toBeVisible();
  await expect.element(alert).not.toBeInTheDocument();
  await save();
  await expect.element(page.getByText(/扩展资料版本 2。/)).toBeVisible();
  // The same export was made at revision 1 and the record is now at 2, so the file no longer
  // belongs to it.
  await load('资料.json', content);
  await expect
    .element(alert)
    .toHaveTextContent('文件的租户、对象或版本与当前资料不同，请重新导出。');
});
