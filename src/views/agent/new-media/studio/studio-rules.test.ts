/*
 * Checks small rules of the studio's forms and uploads: progress in percent, what a generation
 * request contains, how a chosen file fills the material form, when a render wants new scenes, and
 * which videos are accepted. The rules are called directly with plain objects, with no page and no
 * request. Most cases sit at a limit or mix values that do not belong together, since that is
 * where these rules decide something.
 */
import { expect, it } from 'vitest';

import type { ContentAsset } from '@/api/agent/new-media/content';
import type { VideoStatusProbe } from '@/api/agent/new-media/packages';
import { sharePercent } from '@/api/agent/new-media/packages';

import { emptyGeneration, generationOf, NO_PASSPORT } from './generate/generation-form';
import { withMaterialFile } from './materials/material-form';
import { renderFormOf } from './video/render-form';
import { MOST_VIDEO_BYTES, storedVideo, videoFileFault } from './video/video-texts';

// The bar stays between 1 and 99 while bytes are sent, so it claims neither nothing nor
// completion. An unknown total of 0 gives 50 instead of a division by zero, and 55.5 is rounded to
// 56.
it.each([
  [0, 1000, 1],
  [555, 1000, 56],
  [1000, 1000, 99],
  [10, 0, 50],
])('shows %i of %i bytes as %i percent', (loaded, total, percent) => {
  expect(sharePercent(loaded, total)).toBe(percent);
});

it('sends what belongs to the format and the kind of content', () => {
  // Budget and passport are both filled in, although not each request may carry them. The spaces
  // around the topic have to be gone from `problemStatement`.
  const typed = {
    ...emptyGeneration(),
    plannedBudget: 3000,
    topicPrompt: ' 简报里的问题 ',
    visualPassportId: 'cast',
  };
  const video = generationOf(undefined, typed);
  // The typed budget of 3000 is sent as 0 here, because the content is not a paid ad; the next
  // case sends it.
  expect(video).toMatchObject({
    disableCharacterPassport: false,
    plannedBudget: 0,
    problemStatement: '简报里的问题',
    renderDedicatedVideoNow: true,
    synthesisTrack: 'WANX_PREMIUM',
    targetCpl: 0,
    visualPassportId: 'cast',
  });
  const paid = generationOf(undefined, {
    ...typed,
    engineType: 'PAID_AD',
    visualPassportId: NO_PASSPORT,
  });
  expect(paid).toMatchObject({
    disableCharacterPassport: true,
    plannedBudget: 3000,
    targetCpl: 80,
  });
  // The key itself has to be missing; an id that stands for no choice must not reach the request.
  expect(paid).not.toHaveProperty('visualPassportId');
  const article = generationOf(undefined, { ...typed, assetFormat: 'ARTICLE' });
  // The passport chosen in `typed` is still there, yet the article format overrules it.
  expect(article).toMatchObject({
    disableCharacterPassport: true,
    renderDedicatedVideoNow: false,
    synthesisTrack: 'ARTICLE_CARDS',
  });
  for (const key of ['preferredVideoChannel', 'seriesBannerTitle', 'visualPassportId']) {
    expect(article).not.toHaveProperty(key);
  }
});

// Columns are file name, type, title typed so far, expected title and expected use. An empty title
// is taken from the file name without its last extension, so clip.final.mp4 gives clip.final.
it.each([
  ['clip.final.mp4', 'video/mp4', '', 'clip.final', 'PRODUCT_SHOWCASE'],
  ['界面.png', 'image/png', '', '界面', 'SCENE_REFERENCE'],
  ['界面.png', 'image/png', '首屏', '首屏', 'SCENE_REFERENCE'],
  // The title of the file that was chosen by mistake
  ['界面.png', 'image/png', '合同', '界面', 'SCENE_REFERENCE'],
])('takes over %s (%s)', (name, type, typed, title, usageRole) => {
  const file = new File(['x'], name, { type });
  // The file chosen before. A title of 合同 equals its name and so counts as not typed by hand,
  // which is why the new file replaces it.
  const before = new File(['x'], '合同.png');
  const form = { file: before, title: typed, usageRole: 'SCENE_REFERENCE' };
  expect(withMaterialFile(undefined, form, file)).toEqual({ file, title, usageRole });
});

/**
 * Holds the fields that these cases need; the cast through unknown stands for the rest of the
 * type.
 */
const asset = (own: Partial<ContentAsset>) =>
  ({
    problemStatement: '',
    sourceMaterialIds: [],
    storyboard: [],
    voiceoverScript: '',
    ...own,
  }) as unknown as ContentAsset;
/**
 * The name and the quote make this line dialogue, although no mode is given.
 */
const spoken = {
  durationRange: '',
  overlayCaption: '',
  sceneNo: 1,
  visualDirection: '',
  voiceoverLine: '班长：“好。”',
};

it.each<[string, Partial<ContentAsset>, boolean]>([
  ['nobody on screen', { speechMode: 'VOICEOVER_NARRATION', visualPassportId: 'cast' }, false],
  ['people who never speak', { visualPassportId: 'cast' }, true],
  ['people who speak', { storyboard: [spoken], visualPassportId: 'cast' }, false],
  [
    'another story',
    { speechMode: 'VOICEOVER_NARRATION', voiceoverScript: '三十多条客户询盘没人跟' },
    true,
  ],
])('wants new scenes for %s: %s', (_case, own, expected) => {
  const form = renderFormOf(asset(own), undefined);
  expect(form.refreshStoryboardFromProblem).toBe(expected);
  // In these rows a given `speechMode` is the narrated one, which shows nobody, so the form must
  // choose no passport exactly then.
  expect(form.visualPassportId === NO_PASSPORT).toBe(own.speechMode !== undefined);
});

// The limit itself is still allowed; one byte more is refused.
it('sends no empty video and none above the limit', () => {
  expect(videoFileFault({ size: 0 })?.message).toBe('所选视频文件为空');
  expect(videoFileFault({ size: MOST_VIDEO_BYTES })).toBeUndefined();
  expect(videoFileFault({ size: MOST_VIDEO_BYTES + 1 })?.description).toContain('50.00 MB');
});

/**
 * An answer that finds the video whole. The rows below change one field or add a hash.
 */
const probe = { byteLength: 900, durationSeconds: 2, persisted: true, validMp4Container: true };

// Columns are the case, whether the package already claims a video, the answer of the probe and
// the expected finding. Without an answer the claim is believed and the size of the chosen file,
// 1000, is shown in place of the 900 from the probe.
it.each<[string, boolean, undefined | VideoStatusProbe, Partial<ReturnType<typeof storedVideo>>]>([
  [
    'found whole',
    true,
    { ...probe, sha256: 'ab12cd34ef' },
    { bytes: 900, fault: '', stored: true },
  ],
  ['no film at all', true, { ...probe, validMp4Container: false }, { stored: false }],
  ['not asked', true, undefined, { bytes: 1000, fault: '', hash: '', stored: true }],
])('judges an upload that was %s', (_case, hasPersistedVideo, answer, expected) => {
  const found = storedVideo({ size: 1000 }, { hasPersistedVideo }, answer);
  expect(found).toMatchObject(expected);
  // Ties the two results together: a fault is named exactly when the video does not count as
  // stored.
  expect(found.fault === '').toBe(expected.stored);
});
