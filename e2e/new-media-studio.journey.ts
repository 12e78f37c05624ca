/*
 * Takes a customer question through to a finished content package: brief, picture, generation,
 * revision, video, approval, download and website. openStudio leads to the lists and openPackage
 * into the review drawer; deskOf shows how many packages the gateway really holds. Requests are
 * dropped or held back where a package might be made twice, and files are checked by their
 * content, not just by their names.
 */
import { readFile } from 'node:fs/promises';
import type { Page } from '@playwright/test';
import { strFromU8, unzipSync } from 'fflate';

import { pngOf } from '../gateway/core/png-file';
import type { GatewayInstance } from '../gateway/core/types';
import { mediaBook } from '../gateway/services/new-media/media-book';
import { expect, staff, test } from './fixtures';
import { button, dialog, row, tab } from './questions';

const address = '/agent/new-media-growth';
// A copy of the account, whose rights a journey may change.
test.use({ granted: { sales: [address] } });

const deskOf = (gateway: GatewayInstance) =>
  gateway.part(mediaBook).deskOf(staff.sales.tenantId ?? '');

async function openStudio(page: Page) {
  await page.goto(`/#${address}`);
  await tab(page, '② 问题选题与内容成品').click();
  await expect(row(page, '漏检一颗螺丝')).toBeVisible();
}

/**
 * Opening by hand, a finished generation and a to-do lead to the same drawer, so its locator is
 * shared.
 */
const packageDrawer = (page: Page) => dialog(page, /^内容成品包整包预览与审核/);

async function openPackage(page: Page, title: string) {
  await row(page, title).getByRole('button', { name: '预览与审核' }).click();
  const drawer = packageDrawer(page);
  // Waits until the record is in the form, so that text typed by a journey is not overwritten by
  // late loading. The title is used as a pattern and may be just a part of the full one;
  // characters with a meaning in patterns would need escaping.
  await expect(drawer.getByLabel('作品标题')).toHaveValue(new RegExp(title));
  return drawer;
}

test('a question with a picture becomes a package whose video plays', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openStudio(page);
  await button(page, '+ 新建选题简报').click();
  const brief = dialog(page, '新建客户问题选题简报（脱敏）');
  await brief.getByRole('button', { name: '保存选题简报' }).click();
  await expect(brief.getByText(/^请填写客户真实痛点问题/)).toBeVisible();
  await brief.getByLabel(/^要解决的具体客户问题/).fill('首件要等检测室两个小时，机床全停着');
  await brief.getByRole('button', { name: '+ 直接上传新图片/视频' }).click();
  const upload = dialog(page, '上传图片/视频素材');
  const pixels = new Uint8Array(32 * 32);
  await upload.getByLabel('选择素材文件').setInputFiles({
    buffer: Buffer.from(pngOf({ colours: [20, 120, 160], height: 32, pixels, width: 32 })),
    mimeType: 'image/png',
    name: '首件报告.png',
  });
  // The title is proposed from the file name without its ending: 首件报告.png gives 首件报告. After the
  // upload the picture must already be chosen in the brief, with nobody picking it.
  await expect(upload.getByLabel('素材标题')).toHaveValue('首件报告');
  await upload.getByRole('button', { name: '上传入库' }).click();
  await expect(upload).toBeHidden();
  await expect(brief.getByRole('combobox', { name: /^关联图片与视频素材/ })).toContainText(
    '首件报告（产品实操演示，',
  );
  await brief.getByRole('button', { name: '保存选题简报' }).click();
  await expect(
    page.getByText('客户问题选题简报及 1 项图片/视频素材绑定已入库，', { exact: false }),
  ).toBeVisible();

  await row(page, '首件要等检测室').getByRole('button', { name: '生成成品包' }).click();
  const generation = dialog(page, '生成图文 / 短视频内容成品包');
  await expect(generation.getByLabel(/^本套内容聚焦/)).toHaveValue(/^首件要等检测室/);
  const generate = generation.getByRole('button', { name: '生成内容成品包' });
  // The gateway makes the package but its answer is lost. The second click has to lead to that
  // package and not to another one, hence the single asset below.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /content-assets$/ });
  await generate.click();
  await expect(
    generation.getByText('生成内容成品包的结果未确认，请先核对最新内容再试。'),
  ).toBeVisible();
  await generate.click();
  const drawer = packageDrawer(page);
  await expect(
    drawer.getByText(/^内容成品包 v1《首件要等检测室.*》及 9:16 竖屏 音画真视频已生成！$/),
  ).toBeVisible();
  const made = deskOf(gateway).assets.filter(({ title }) => title.startsWith('首件要等'));
  expect(made).toHaveLength(1);
  // Exactly one source shows that the picture bound to the brief was carried over into the
  // package.
  expect(made[0]?.sourceMaterialIds).toHaveLength(1);
  const video = drawer.getByLabel('成片试看');
  await expect(video).toBeVisible();
  // play() rejects if the browser cannot play the file, which fails the test; a visible player
  // alone would not prove a working video. It is muted because browsers may block sound that no
  // user has started.
  await video.evaluate(async (player: HTMLVideoElement) => {
    player.muted = true;
    await player.play();
  });
  await page.keyboard.press('Escape');
  await page.getByText(/^客户问题与选题池/).click();
  await expect(row(page, '首件要等检测室')).toContainText('已转成品包');
});

test('a generation is still known to somebody who looked elsewhere meanwhile', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await openStudio(page);
  await button(page, '+ 生成内容成品包').click();
  const generation = dialog(page, '生成图文 / 短视频内容成品包');
  await generation.getByLabel(/^本套内容聚焦/).fill('换班时没人交接');
  // The request is held in the route until finish is called, so the generation is surely still
  // running while the user closes the dialog, leaves the page and returns.
  let finish = () => {};
  const isFinished = new Promise<void>((resolve) => (finish = resolve));
  await page.route(/content-assets$/, async (route) => {
    await isFinished;
    await route.continue();
  });
  await generation.getByRole('button', { name: '生成内容成品包' }).click();
  await generation.getByRole('button', { name: '关闭，在后台继续' }).click();
  await page.goto('/#/overview');
  await expect(button(page, '+ 生成内容成品包')).toBeHidden();
  await page.goto(`/#${address}`);
  await button(page, '+ 生成内容成品包').click();
  // Reopening the dialog must show the running generation instead of an empty form, from which the
  // same package could be ordered again.
  await expect(generation.getByText(/^正在生成这套成品包/)).toBeVisible();
  finish();
  await expect(page.getByText(/^内容成品包 v1《换班时没人交接/).first()).toBeVisible();
  const made = deskOf(gateway).assets.filter(({ title }) => title.startsWith('换班时'));
  expect(made).toHaveLength(1);
});

test('scenes follow the body until one is changed by hand, and a render asks about it', async ({
  page,
  signIn,
}) => {
  await signIn('sales');
  await openStudio(page);
  const drawer = await openPackage(page, '追溯一个批次');
  const firstLine = drawer.getByLabel('第 1 幕台词', { exact: true });
  // The sentence after 问题是： becomes the first scene's line, spoken by 质量主管, and also reaches the
  // transcript.
  await drawer
    .getByLabel(/^图文 \/ 脚本正文/)
    .fill(
      '## 问题\n问题是：查一个批次要翻两天。客户等不及！\n\n## 办法\n解决路径：输入批号就能看到。',
    );
  await expect(firstLine).toHaveValue(/^质量主管：“查一个批次要翻两天，不能再这样/);
  await expect(drawer.getByLabel('口播与字幕逐字稿')).toHaveValue(/查一个批次要翻两天/);
  // From here on the line belongs to the user: the hook changed next would otherwise be free to
  // rewrite the scenes.
  await firstLine.fill('质量主管：“先把批号给我。”');
  await drawer.getByLabel('开场前 3 秒问题钩子').fill('批号在哪里？');
  await expect(firstLine).toHaveValue('质量主管：“先把批号给我。”');

  const render = drawer.getByRole('button', { name: '调用视频大模型渲染真视频' });
  await render.click();
  await expect(page.getByText('放弃尚未保存的钩子、分镜与逐字稿？')).toBeVisible();
  // Cancelling leaves the edits in place. Once they are saved as v2, the same button renders
  // without a question, and the line written by hand is still there afterwards.
  await page.getByRole('button', { name: '取消' }).click();
  await drawer.getByRole('button', { name: '保存修订草稿' }).click();
  await expect(drawer.getByText('内容成品包已更新至 v2（状态：待人工审核）。')).toBeVisible();
  await render.click();
  await expect(drawer.getByText('专用视频大模型真视频渲染并入库成功！')).toBeVisible();
  await expect(firstLine).toHaveValue('质量主管：“先把批号给我。”');
  await expect(drawer.getByLabel('成片试看')).toBeVisible();
});

test('an approved package is downloaded with its video and goes to the website', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('manager');
  await openStudio(page);
  await button(page, /^统一运营待办/).click();
  await button(page, '前往处理：漏检一颗螺丝，返工三天谁来付').click();
  const drawer = packageDrawer(page);
  await drawer.getByRole('button', { name: '审核通过（允许排期发布）' }).click();
  await expect(
    page.getByText('内容成品包 v3 已通过人工审核，可排期发布或下载发布包。'),
  ).toBeVisible();
  await expect(drawer).toBeHidden();

  const approved = row(page, '漏检一颗螺丝');
  // The wait is set up before the click and awaited after it, as the download may start while the
  // click is still running.
  const download = page.waitForEvent('download');
  await approved.getByRole('button', { name: '下载发布包' }).click();
  const file = await download;
  expect(file.suggestedFilename()).toBe('新媒体发布成品包_VISION_INSPECTION_v3.zip');
  const archive = unzipSync(await readFile(await file.path()));
  // An MP4 file starts with a box whose four-byte length is followed by its type, so bytes 4 to 7
  // read ftyp. If the video is missing from the archive, the empty fallback gives no such text and
  // the check fails.
  expect(strFromU8(archive['成片.mp4']?.slice(4, 8) ?? new Uint8Array())).toBe('ftyp');

  // The list shows that it took effect, though nobody answered.
  gateway.fail({ kind: 'lose-answer', path: /portal-publish$/ });
  await approved.getByRole('button', { name: '上架至官网' }).click();
  await expect(page.getByText(/^已上架至官方网站实战专栏（公开地址：https:/)).toBeVisible();
  await expect(approved).toContainText('官网公开中');
  await approved.getByRole('button', { name: '从官网下架' }).click();
  await expect(page.getByText(/^已从官方网站实战专栏下架《漏检一颗螺丝/)).toBeVisible();
  await expect(approved).not.toContainText('官网公开中');
});

test('a refused revision keeps its text, a bad upload the earlier video', async ({
  gateway,
  page,
  signIn,
}) => {
  await signIn('sales');
  await openStudio(page);
  const drawer = await openPackage(page, '漏检一颗螺丝');
  await expect(drawer.getByLabel('成片试看')).toBeVisible();
  // The file has the name and type of a video but holds text. It is refused, and the probe
  // afterwards must still find the earlier video stored and playable.
  await drawer.getByLabel('上传外部精修成片 (.mp4)').setInputFiles({
    buffer: Buffer.from('这只是一段文字，不是视频。'),
    mimeType: 'video/mp4',
    name: '精修成片.mp4',
  });
  await expect(drawer.getByText('外部精修成片《精修成片.mp4》上传或入库校验未成功')).toBeVisible();
  await drawer.getByRole('button', { name: '探测入库与试看' }).click();
  await expect(drawer.getByText(/^服务端已持久化有效 MP4 成片.*SHA-256/)).toBeVisible();
  await expect(drawer.getByLabel('成片试看')).toBeVisible();

  await drawer.getByLabel('作品标题').fill('漏检一颗螺丝，三天返工谁承担');
  const writer = gateway.users.find(({ id }) => id === staff.sales.id);
  // The right ends after the title was typed, so the page still offers the save. The refusal must
  // leave the new title in the field.
  if (writer) writer.pages[address] = [];
  await drawer.getByRole('button', { name: '保存修订草稿' }).click();
  await expect(drawer.getByText('您没有执行该操作的权限。')).toBeVisible();
  await expect(drawer.getByLabel('作品标题')).toHaveValue('漏检一颗螺丝，三天返工谁承担');
});
