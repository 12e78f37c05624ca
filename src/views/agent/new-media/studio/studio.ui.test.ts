/*
 * Drives the new media page in a browser as the manager and checks that late answers, other
 * people's changes and refusals never spoil what is on screen. Each test opens the page through
 * openStudio, and most go on to a package with openPackage. Two means set up the races: holdAnswer
 * keeps a matching answer back until the returned function is called, and the gateway's own asset
 * records are changed directly to play a colleague whose save the page has not heard of.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';

import { staff } from '@gateway/core/people';
import { mediaBook } from '@gateway/services/new-media/media-book';

import { openPage } from '@/testing/open-page';
import { act, button, dialog, field, row, text } from '@/testing/questions';

import NewMediaGrowth from '../NewMediaGrowth.vue';

/**
 * The title carries the version, so finding this dialog also proves which version the drawer
 * shows.
 */
const packageOf = (version: number) => dialog(`内容成品包整包预览与审核 · v${version}`);

async function openStudio() {
  const opened = await openPage(NewMediaGrowth, {
    path: '/agent/new-media-growth',
    user: staff.manager,
  });
  await page.getByRole('tab', { name: '② 问题选题与内容成品' }).click();
  await expect.element(row('漏检一颗螺丝')).toBeVisible();
  return opened;
}

/** Here by its keys: the drawer lies over the left of the list. */
async function openPackage(title: string) {
  const review = row(title).getByRole('button', { name: '预览与审核' });
  await expect.element(review).toBeInTheDocument();
  (review.element() as HTMLElement).focus();
  await userEvent.keyboard('{Enter}');
  // The title field tells one package from the next, so later steps cannot act on the drawer's
  // former content.
  await expect.element(field('作品标题')).toHaveValue(title);
}

test('a render that ends late reaches only its own package', async () => {
  const { holdAnswer } = await openStudio();
  await openPackage('追溯一个批次，为什么要翻两天');
  // The hold is set before the click, otherwise the answer could arrive first and there would be
  // no late ending to test.
  const finish = holdAnswer(/render-video$/);
  await button('调用视频大模型渲染真视频').click();
  await expect.element(text(/^正在调用视频生成通道合成 9:16 竖屏/)).toBeVisible();
  await openPackage('漏检一颗螺丝，返工三天谁来付');
  await expect.element(text(/^正在调用视频生成通道合成/)).not.toBeInTheDocument();
  const line = page.getByRole('textbox', { name: '第 1 幕台词' });
  // Typed but unsaved, this line would be lost if the other package's answer refilled the drawer.
  await line.fill('质量主管：“又漏了一颗。”');
  await finish();
  // The result is told under the package's title because its own drawer is no longer in view.
  await expect.element(text(/^《追溯一个批次，为什么要翻两天》已完成 2 秒/).first()).toBeVisible();
  await expect.element(line).toHaveValue('质量主管：“又漏了一颗。”');
  await expect.element(text('专用视频大模型真视频渲染并入库成功！')).not.toBeInTheDocument();

  // The typed line makes Escape raise the question first; the other package can be opened once it
  // is answered.
  await userEvent.keyboard('{Escape}');
  await dialog('放弃尚未保存的内容？').getByRole('button', { name: '确认' }).click();
  await openPackage('追溯一个批次，为什么要翻两天');
  await expect.element(page.getByLabelText('成片试看')).toBeVisible();
});

test('a revision overwrites nothing that a colleague saved meanwhile', async () => {
  const { gateway } = await openStudio();
  const title = '漏检一颗螺丝，返工三天谁来付';
  await openPackage(title);
  await field('作品标题').fill('三天返工谁承担');
  const { assets } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  // This is the gateway's record itself, so changes to it reach the page at its next answer, and
  // the page's saves can be read from it.
  const stored = assets.find((asset) => asset.title === title);
  Object.assign(stored ?? {}, { bodyMarkdown: '同事改过的正文', title: '返工谁付', versionNo: 4 });
  await button('保存修订草稿').click();
  // Both sides changed the title, so the typed one stays and the colleague's is named. The body
  // was changed by the colleague alone and is simply taken over.
  await expect
    .element(packageOf(4).getByRole('alert'))
    .toHaveTextContent(/您填写的内容仍在.*他人已改：作品标题“返工谁付”。/);
  await expect.element(field('作品标题')).toHaveValue('三天返工谁承担');
  await expect.element(field(/^图文 \/ 脚本正文/)).toHaveValue('同事改过的正文');
  expect(stored?.title).toBe('返工谁付');
  // What was saved is told as saved, though its answer was lost.
  gateway.fail({ kind: 'lose-answer', method: 'POST', path: /review$/ });
  await button('保存修订草稿').click();
  // The colleague left version 4, so the accepted save makes it 5.
  await expect.element(text('内容成品包已更新至 v5（状态：待人工审核）。').first()).toBeVisible();
  expect(stored).toMatchObject({ bodyMarkdown: '同事改过的正文', title: '三天返工谁承担' });

  // The version stays at 5 here, so a comparison of versions alone would not notice the approval.
  Object.assign(stored ?? {}, { approvalState: 'APPROVED' });
  await button('保存修订草稿').click();
  await expect.element(packageOf(5).getByRole('alert')).toHaveTextContent(/尚未提交/);
  expect(stored?.approvalState).toBe('APPROVED');
});

test('a video finished by hand gives way only when agreed, and is approved only as it was seen', async () => {
  const { gateway } = await openStudio();
  const title = '漏检一颗螺丝，返工三天谁来付';
  const { assets } = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  const stored = assets.find((asset) => asset.title === title);
  // A colleague has uploaded it while the list stood here.
  Object.assign(stored ?? {}, { versionNo: 4, videoProviderUsed: 'EXTERNAL_UPLOAD' });
  await openPackage(title);
  // The list still holds the state from before the upload, so this approval would cover a video
  // nobody here has seen.
  await button('审核通过（允许排期发布）').click();
  await expect.element(packageOf(4).getByRole('alert')).toHaveTextContent(/尚未提交/);
  expect(stored?.approvalState).toBe('PENDING_REVIEW');
  const question = dialog('替换外部精修成片？');
  // Refusal comes first, while the uploaded video is still there to be kept; agreeing then
  // replaces it.
  for (const [answer, provider] of [
    ['取消', 'EXTERNAL_UPLOAD'],
    ['重制并替换', 'ALI_BAILIAN_DOCUMENTARY'],
  ] as const) {
    await button('重制专用大模型真视频').click();
    await question.getByRole('button', { name: answer }).click();
    await expect.poll(() => stored?.videoProviderUsed).toBe(provider);
  }
  // Version 4 plus the agreed render gives 5.
  await expect.element(packageOf(5)).toBeVisible();
});

test('a generation goes on behind, opens nothing over typed text, and brings refused text back', async () => {
  const { gateway, holdAnswer } = await openStudio();
  const problem = field(/^本套内容聚焦/);
  // Leaves with the dialog closed and the request still held, so the answer arrives with nobody
  // waiting at the form.
  const generate = async (question: string) => {
    await button('+ 生成内容成品包').click();
    await problem.fill(question);
    await button('生成内容成品包').click();
    await button('关闭，在后台继续').click();
    await expect.element(problem).not.toBeInTheDocument();
  };
  const path = /content-assets$/;
  const finish = holdAnswer(path);
  await generate('夹具换型太慢');
  await openPackage('漏检一颗螺丝，返工三天谁来付');
  await field('作品标题').fill('三天返工谁承担');
  await finish();
  await expect.element(text(/^内容成品包 v1《夹具换型太慢/).first()).toBeVisible();
  // The new row may lie under the open drawer, so its presence is checked and not its visibility.
  await expect.element(row('夹具换型太慢')).toBeInTheDocument();
  await expect.element(packageOf(3)).toBeVisible();
  await expect.element(field('作品标题')).toHaveValue('三天返工谁承担');
  await userEvent.keyboard('{Escape}');
  await dialog('放弃尚未保存的内容？').getByRole('button', { name: '确认' }).click();

  const body = { code: 'QUOTA', message: '今日生成次数已用完。' };
  gateway.fail({ body, kind: 'status', method: 'POST', path, status: 409 });
  // Held as well, so that the refusal comes after the dialog was closed and has to open it again
  // with the typed question.
  const refuse = holdAnswer(path);
  await generate('来料检验漏了一批');
  await refuse();
  await expect.element(problem).toHaveValue('来料检验漏了一批');
  await expect.element(dialog(/^生成图文/).getByText('今日生成次数已用完。')).toBeVisible();
});

test('a material that arrives late is shown under no other title', async () => {
  const { holdAnswer } = await openStudio();
  await text(/^图片与视频素材库/).click();
  // Both holds match the same path and are taken in the order of the requests: the picture's
  // first, then the video's.
  const [picture, video] = [holdAnswer(/\/binary$/), holdAnswer(/\/binary$/)];
  await act('检测工位主界面', '在线预览');
  await button('关闭').last().click();
  await act('检测工位实拍', '在线预览');
  // A function, so that the dialog is read afresh at each check.
  const shown = () => dialog('检测工位实拍').element().querySelectorAll('img, video');
  await expect.element(dialog('检测工位实拍')).toBeVisible();
  await picture();
  // The picture's bytes have arrived by now, but the dialog carries the video's title and must
  // stay empty.
  expect(shown()).toHaveLength(0);
  await video();
  await expect.poll(() => shown().length).toBe(1);
  expect(shown()[0]?.tagName).toBe('VIDEO');
});
