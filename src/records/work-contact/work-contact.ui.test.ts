/*
 * Runs the contact panel in a real browser page against a gateway opened in that page. The tests
 * work the panel by its visible labels, and reach into the gateway's contact book to play a
 * colleague who saves meanwhile. They cover a contact and a site that somebody else stored first,
 * and copying where the browser refuses it.
 */
import { openGatewayInPage } from '@gateway/testing-page';

import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { h } from 'vue';

import { renderDesktop } from '@/components/desktop/render-desktop';
import { button } from '@/testing/questions';

import { directory } from '@gateway/core/directory';
import { staff } from '@gateway/core/people';
import { registerHr } from '@gateway/services/hr';
import { contactBook } from '@gateway/services/hr/contact-book';
import WorkContactPanel from './WorkContactPanel.vue';

const box = (name: string) => page.getByRole('textbox', { name });

/**
 * The record shown is the manager's, whoever is signed in; `user` only changes who looks at it.
 */
async function open(user = staff.hrManager) {
  const { gateway, pinia } = openGatewayInPage([registerHr], user);
  const { id } = staff.manager;
  await renderDesktop(() => h(WorkContactPanel, { id, kind: 'colleagues' }), [pinia]);
  const people = gateway.part(directory);
  const person = people.staffMember(people.member(id)?.staffId ?? '');
  if (!person) throw new Error('Nobody there');
  return { gateway, person };
}

test('what was typed stays on the newer contact of a colleague, who is named', async () => {
  const { gateway, person } = await open();
  await button('编辑工作联络资料').click();
  await box('办公电话').fill('0571-5550 1888');
  const book = gateway.part(contactBook);
  const { fields, version } = book.answerOf(person);
  // Saved after the panel has read, so the panel sends an outdated version. Only the phone was
  // typed: the new extension, 8200, slips into the form, while the other phone number is named.
  book.save(person, { fields: { ...fields, extension: '8200', phone: '0571-5550 1777' }, version });
  await button('保存工作联络资料').click();
  await expect.element(box('办公电话')).toBeDisabled();
  await button('重新读取').click();
  await expect.element(page.getByText(/他人已改：办公电话“0571-5550 1777”。$/)).toBeVisible();
  await expect.element(box('分机')).toHaveValue('8200');
  await button('保存工作联络资料').click();
  await expect.element(page.getByText('0571-5550 1888 转 8200')).toBeVisible();
});

test('a site that a colleague has just added is refused a second time, and offered', async () => {
  const { gateway, person } = await open();
  await button('编辑工作联络资料').click();
  await button('新增办公点').click();
  await box('办公点名称').fill('苏州工厂');
  // The panel read its sites when editing began and does not know this one, so the first click
  // still goes through. The refusal makes it read them again, and the name then counts as taken.
  gateway.part(contactBook).saveSite(person.tenantId, { name: '苏州工厂' });
  await button('保存办公点').click();
  await expect.element(button('保存办公点')).toBeDisabled();
  await button('取消维护办公点').click();
  await page.getByRole('combobox', { name: '工作地点' }).click();
  await expect.element(page.getByRole('option', { name: '苏州工厂' })).toBeVisible();
});

test('without a clipboard the text stands there to be copied by hand', async () => {
  // Both ways of copying have to fail before the text is offered for copying by hand.
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('Refused'));
  vi.spyOn(document, 'execCommand').mockReturnValue(false);
  await open(staff.sales);
  await button('复制工作邮箱').click();
  await expect.element(box('请手动复制已选中的内容。')).toHaveValue('ch00003@example.com');
  expect(getSelection()?.toString()).toBe('ch00003@example.com');
  await expect.element(button('编辑工作联络资料')).not.toBeInTheDocument();
});
