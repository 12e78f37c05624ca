/*
 * Tests content packages through the gateway routes: their texts, their videos, the limits for
 * uploads, the check for forbidden words and the package for publishing. Most cases use the
 * helpers of open, which starts services and acts as the manager; the last one reaches into the
 * desk itself.
 */
import { expect, it } from 'vitest';

import type { ContentAsset } from '../../../src/api/agent/new-media/content';
import type { VideoStatusProbe } from '../../../src/api/agent/new-media/packages';
import type { NewMediaWorkspace } from '../../../src/api/agent/new-media/workspace';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerNewMedia } from '.';
import { mediaBook } from './media-book';
import { publishPackageOf } from './publish-package';

const root = '/crm-agent/v1/assistant/new-media';

/**
 * Each test calls this for services of its own and gets helpers bound to them.
 */
function open() {
  const { as } = openServices([registerNewMedia]);
  const call = as(staff.manager);
  let requests = 0;
  const post = (path: string, body: FormData | object = {}) => {
    // Every JSON post gets a request ID of its own, counted up from "1", so that no two calls look
    // like a repeat. A form is passed on as it is.
    if (!(body instanceof FormData)) body = { ...body, requestId: `${(requests += 1)}` };
    return call('POST', `${root}/${path}`, body);
  };
  // Fills in a complete request for a short video, so that a test names only the question and what
  // differs.
  const generate = async (problemStatement: string, fields: Partial<ContentAsset> = {}) => {
    const { answer } = await post('content-assets', {
      assetFormat: 'SHORT_VIDEO',
      disableCharacterPassport: true,
      engineType: 'ORGANIC_KNOWLEDGE',
      primaryActionType: 'WATCH_DEMO',
      problemStatement,
      productLineCode: 'LINE_DATA',
      renderDedicatedVideoNow: true,
      sourceMaterialIds: [],
      targetPlatforms: ['DOUYIN'],
      topicPrompt: problemStatement,
      videoAspectRatio: '16:9',
      ...fields,
    });
    // The cast also covers refusals: the answer then holds a message instead of an asset, which
    // the phone number case relies on.
    return answer as ContentAsset;
  };
  const get = async <T>(path: string) => (await call('GET', `${root}/${path}`)).answer as T;
  return { generate, get, post };
}

it('writes a package of its own about each question, and names forbidden words', async () => {
  const { generate } = open();
  const [one, other] = [
    await generate('班后没人汇总\n停机原因'),
    await generate('最好的设备也会漏检，客户退货', { assetFormat: 'ARTICLE' }),
  ];
  expect(one).toMatchObject({
    adLawPassed: true,
    ctaKeyword: '看3步演示',
    hasPersistedVideo: true,
  });
  expect(one.voiceoverScript).toContain('【00:00-00:08】口播：');
  // The line break splits the question in two: the first clause becomes the problem, the second
  // stands where the cost goes.
  expect(one.bodyMarkdown).toContain('问题是：班后没人汇总。停机原因。');
  // Scene and transcript line must match one to one, so no spoken line may contain a line break.
  expect(one.voiceoverScript.split('\n')).toHaveLength(one.storyboard.length);
  // The word stands in several texts of the package but is named once. An article has no scenes.
  expect(other).toMatchObject({ adLawFindings: ['最好'], adLawPassed: false, storyboard: [] });
  expect(await generate('13700009999 问怎么拦下漏检')).toMatchObject({
    message: '问题里有手机号，请去掉客户的联系方式后再保存。',
  });
});

it('keeps the earlier video when an upload is none, and tells the truth about it', async () => {
  const { generate, get, post } = open();
  const { id } = await generate('换型要停线四十分钟');
  const before = await get<VideoStatusProbe>(`content-assets/${id}/video-status`);
  expect(before).toMatchObject({ durationSeconds: 2, persisted: true, validMp4Container: true });
  const form = new FormData();
  // Name and type both claim an MP4 while the content is plain text, so the refusal has to come
  // from looking at the bytes.
  form.append('file', new File(['只是一段文字'], '成片.mp4', { type: 'video/mp4' }));
  const refused = await post(`content-assets/${id}/upload-video`, form);
  expect(refused.answer).toMatchObject({ message: '《成片.mp4》不是有效的 MP4 视频。' });
  // The whole status is compared with the earlier one, so a refused upload may not change any part
  // of it.
  expect(await get(`content-assets/${id}/video-status`)).toEqual(before);
});

it('refuses materials above the limit of their kind', async () => {
  const { get, post } = open();
  const upload = async (name: string, megabytes: number) => {
    const form = new FormData();
    // One byte above the limit: for 10 MB that is 10 × 1,048,576 + 1 = 10,485,761 bytes.
    form.append('file', new File([new Uint8Array(megabytes * 1024 * 1024 + 1)], name));
    form.append('productLineCode', 'LINE_DATA');
    return (await post('source-materials', form)).answer;
  };
  expect(await upload('界面.png', 10)).toMatchObject({
    message: expect.stringMatching(/^《界面.png》超过 10 MB/) as string,
  });
  expect(await upload('录屏.webm', 30)).toMatchObject({
    message: expect.stringMatching(/^《录屏.webm》超过 30 MB/) as string,
  });
  // Neither refused file may leave an entry behind, so there are six materials and not eight.
  expect((await get<NewMediaWorkspace>('workspace')).sourceMaterials).toHaveLength(6);
});

it('passes no video that still says what has gone from its texts', async () => {
  const { generate, post } = open();
  const { id, title } = await generate('最好的设备也会漏检');
  // The new title has lost the forbidden word and the other texts are empty, so whatever is still
  // found must come from the video.
  const texts = { bodyMarkdown: '', hookLead: '', targetPlatforms: [], title: '设备也会漏检' };
  // The same review is sent twice, before and after the video is made again, so only the video can
  // account for the different result.
  const approve = async () =>
    (await post(`content-assets/${id}/review`, { ...texts, approved: true, voiceoverScript: '' }))
      .answer;
  // Makes sure of the starting point: the word was in the title before the review replaced it.
  expect(title).toContain('最好');
  expect(await approve()).toMatchObject({
    adLawFindings: ['成片中仍有“最好”，请按新稿重制'],
    adLawPassed: false,
  });
  // By now the asset holds the texts saved by the review, so the new video is made without the
  // word.
  await post(`content-assets/${id}/render-video`, {
    disableCharacterPassport: true,
    preferredChannel: 'ALI_BAILIAN_DOCUMENTARY',
    sourceMaterialIds: [],
    videoAspectRatio: '9:16',
    videoTemplateCode: 'WORKPLACE_RESTRAINED_DEMO',
  });
  expect(await approve()).toMatchObject({ adLawPassed: true });
});

it('packs the pictures of a work under their names, also those that were archived since', async () => {
  const { as, gateway } = openServices([registerNewMedia]);
  const desk = gateway.part(mediaBook).deskOf(staff.manager.tenantId ?? '');
  const [[asset], [material]] = [desk.assets, desk.materials];
  if (!asset || !material) throw new Error('No work with a picture');
  // The work is tied to the material before this is archived; the package has to find it by that
  // ID afterwards.
  asset.sourceMaterialIds = [material.id];
  await as(staff.manager)('POST', `${root}/source-materials/${material.id}/archive`);
  // Shows that archiving took the material out of the desk's list, so looking there alone would
  // miss the picture.
  expect(desk.materials).not.toContain(material);
  // File names stay legible when the package is read as text, so it need not be unpacked.
  expect(await publishPackageOf(desk, asset).text()).toContain(material.originalFilename);
});
