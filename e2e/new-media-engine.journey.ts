/*
 * Works in the drawer for visual passports and the video engine, where several parts are saved
 * separately. One journey checks that testing or saving one part leaves unsaved input in another
 * alone; the other takes a passport through a refused, a mixed and an unanswered upload. Pictures
 * are made in memory by picture, and gateway.fail decides which upload goes wrong. The stored
 * engine is read beside the form, since the two may differ until the channel is saved.
 */
import { pngOf } from '../gateway/core/png-file';
import { mediaBook } from '../gateway/services/new-media/media-book';
import { expect, staff, test } from './fixtures';
import { button, dialog } from './questions';

/**
 * The number goes into the first of three colour values, so that pictures of one journey differ.
 * Both sides are 48, with one byte for each of the 48 × 48 pixels, and the size returns in the
 * entry as 48×48.
 */
const picture = (name: string, colour: number) => ({
  buffer: Buffer.from(
    pngOf({ colours: [colour, 120, 160], height: 48, pixels: new Uint8Array(48 * 48), width: 48 }),
  ),
  mimeType: 'image/png',
  name,
});

test('a test of the channels leaves what was typed, which is then saved', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await page.goto('/#/agent/new-media-growth');
  await button(page, '视觉护照与视频引擎').click();
  const drawer = dialog(page, '视觉资产护照与专用视频大模型引擎');
  const channel = drawer.getByRole('combobox', { name: '默认视频生成主通道' });
  const skill = drawer.getByLabel(/^标准技能规约/);
  // Skill text and channel are changed before the connection test, because a test that reloaded
  // the form would throw both away.
  await skill.fill('# 纪实短视频\n- 开场不超过三秒');
  await channel.click();
  await page.getByTitle(/^快手可灵 Kling 4.0/).click();
  await drawer.getByRole('button', { name: '实测视频引擎连通性' }).click();
  await expect(drawer.getByText(/^视频引擎连通性实测完成：.*阿里百炼：已就绪；/)).toBeVisible();
  await expect(skill).toHaveValue('# 纪实短视频\n- 开场不超过三秒');
  await expect(channel).toContainText('快手可灵');

  // Braces alone do not make JSON: the unquoted key is refused and the drawer stays open. With
  // quotes the same content is accepted.
  await drawer.getByLabel(/^技能清单描述/).fill('{ name: 纪实 }');
  await drawer.getByRole('button', { name: '保存并热更新标准技能包' }).click();
  await expect(drawer.getByText(/^manifest.json 不是有效的 JSON/)).toBeVisible();
  await drawer.getByLabel(/^技能清单描述/).fill('{ "name": "纪实" }');
  await drawer.getByRole('button', { name: '保存并热更新标准技能包' }).click();
  await expect(drawer.getByText(/v1.2.1 · .*已保存并热生效。$/)).toBeVisible();
  await expect(channel).toContainText('快手可灵');
  const desk = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // Saving the skill package must not carry the channel along: the form shows the new one while
  // the gateway still has the old.
  expect(desk.engine?.preferredChannel).toBe('ALI_BAILIAN_DOCUMENTARY');
  // The channel is still to be saved.
  await page.keyboard.press('Escape');
  // Escape with an unsaved channel raises a question, and cancelling returns to the drawer. After
  // the save below, the same key closes it without asking.
  await page.getByRole('button', { name: '取消' }).click();
  await drawer.getByRole('button', { name: '保存视频引擎配置' }).click();
  await expect(drawer.getByText('专用视频大模型通道与加密密钥配置已保存。')).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(drawer).toBeHidden();
  expect(desk.engine?.preferredChannel).toBe('KLING_VIDEO_PRIMARY');
});

test('a passport whose pictures were refused stands once, and takes them later', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await page.goto('/#/agent/new-media-growth');
  await button(page, '视觉护照与视频引擎').click();
  const drawer = dialog(page, '视觉资产护照与专用视频大模型引擎');
  await drawer.getByLabel('护照名称').fill('检测室双人护照');
  await drawer.getByLabel(/^主角色固定外观/).fill('35岁女工程师，白色工作服');
  await drawer.getByRole('combobox', { name: '角色定妆参考模式' }).click();
  await page.getByTitle(/^上传 2-3 张自定义角色头像/).click();
  const cast = [picture('gong.png', 90), picture('ban.png', 180)];
  await drawer.getByLabel('选择 2-3 张角色头像图片').setInputFiles(cast);
  await expect(drawer.getByText('已选择 2 张：gong.png、ban.png')).toBeVisible();
  const body = { code: 'CAST_REFUSED', message: '参考卡未能合成。' };
  // Refuses just the upload of avatars. The passport is saved by a request of its own, which goes
  // through, so it exists without pictures.
  gateway.fail({ body, kind: 'status', method: 'POST', path: /\/avatars$/, status: 422 });
  await drawer.getByRole('button', { name: '+ 保存视觉资产护照' }).click();
  await expect(drawer.getByText(/^上传角色头像图片失败/)).toBeVisible();
  // The form is emptied although the upload failed. Left filled, it would invite a second save and
  // a second passport of the same name.
  await expect(drawer.getByLabel('护照名称')).toHaveValue('');
  const entry = drawer.getByRole('article').filter({ hasText: '检测室双人护照' });
  await expect(entry).toHaveCount(1);

  await entry.getByRole('button', { name: '上传 2-3 张角色头像' }).click();
  const manager = dialog(page, '角色头像 · 检测室双人护照');
  // The second file calls itself a PNG but holds plain text, so the refusal has to rest on its
  // content and not on name or type.
  await manager.getByLabel('一次上传 2-3 张头像').setInputFiles([
    picture('gong.png', 90),
    {
      buffer: Buffer.from('no picture at all, only some words'),
      mimeType: 'image/png',
      name: 'ban.png',
    },
  ]);
  await expect(manager.getByText('《ban.png》不是 PNG、JPG 或 WebP 图片。')).toBeVisible();
  // What arrived is seen, though nobody has said so.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /\/avatars$/ });
  await manager.getByLabel('一次上传 2-3 张头像').setInputFiles(cast);
  await expect(manager.getByText(/^上传角色头像图片的结果未确认/)).toBeVisible();
  await expect(manager.getByRole('img', { name: '第 2 号席位头像' })).toBeVisible();
  // Sending the same two pictures again after the lost answer must succeed and still leave two
  // seats filled.
  await manager.getByLabel('一次上传 2-3 张头像').setInputFiles(cast);
  await expect(manager.getByText(/^已成功上传并回显锁定 2 张自定义角色头像图片！/)).toBeVisible();
  await expect(manager.getByRole('img', { name: '第 2 号席位头像' })).toBeVisible();
  // Seat 2 is emptied and filled again with another role and file. The entry behind the dialog
  // must then show the new pair, not the one first uploaded.
  await manager.getByRole('button', { name: '移除 2 号头像' }).click();
  await expect(manager.getByText('已移除第 2 号席位头像，当前保留 1 张参演头像。')).toBeVisible();
  await manager.getByLabel('2 号席位角色').fill('年轻班长');
  await manager.getByLabel('上传 2 号头像').setInputFiles(picture('xiao-ban.png', 40));
  await expect(manager.getByText('第 2 号角色头像（xiao-ban.png）上传并回显成功！')).toBeVisible();
  await manager.getByRole('button', { name: '关闭' }).click();
  await expect(entry.getByText('#2 年轻班长')).toBeVisible();
  await expect(entry.getByText('xiao-ban.png · 48×48')).toBeVisible();
});
