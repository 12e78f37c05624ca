/*
 * Checks the texts, tones and request built for the video engine and its passports, and the choice
 * of the channel that serves. The tests share one configuration, with a Dashscope key from the
 * runtime and a Seedance key from the tenant's vault. Variations are spread into new objects, so
 * no test changes what another one sees.
 */
import { expect, it } from 'vitest';

import type { VisualPassport } from '@/api/agent/new-media/passports';
import type { VideoEngineConfig } from '@/api/agent/new-media/video-engine';
import { servingChannel } from '@/api/agent/new-media/video-rules';

import { emptyEngineForm, engineWrite, keyLines, probeNotice, probeText } from './engine-form';
import { avatarFacts, passportModeLabel } from './passport-texts';

/**
 * Checked with satisfies rather than annotated, so the type of each property stays as narrow as
 * its value.
 */
const config = {
  autoFallbackToGoogle: false,
  dashscopeKeyConfigured: true,
  dashscopeKeySource: 'RUNTIME',
  googleKeyConfigured: false,
  klingKeyConfigured: false,
  preferredChannel: 'ALI_WAN_PRIMARY',
  seedanceKeyConfigured: true,
  seedanceKeySource: 'TENANT_VAULT',
} satisfies VideoEngineConfig;

it('says whose keys are in place', () => {
  // Text and tone are joined, so one comparison covers both.
  const lines = (stored?: VideoEngineConfig) =>
    keyLines(stored).map(({ text, tone }) => `${text} ${tone}`);
  // Without Bailian's key Kling offers no reuse either, hence four equal rows.
  expect(lines()).toEqual(Array(4).fill('未配置 neutral'));
  // In the order Google, Bailian, Kling, Seedance. Kling has no key of its own but Bailian has
  // one, which gives the info row; Seedance is configured, and info is its regular tone.
  expect(lines(config)).toEqual([
    '未配置 neutral',
    '运行环境密钥已就绪 success',
    '可复用百炼 Kling 网关 info',
    '租户加密保险箱 info',
  ]);
});

it('has Google make the videos of a channel without a key, where the tenant lets it', () => {
  const chosen = 'ALI_WAN_PRIMARY';
  // The chosen channel has lost its key while Google has one, so the fallback switch alone decides
  // between undefined and Google.
  const lapsed = { ...config, dashscopeKeyConfigured: false, googleKeyConfigured: true };
  expect(servingChannel(config, chosen)).toBe(chosen);
  expect(servingChannel(lapsed, chosen)).toBeUndefined();
  expect(servingChannel({ ...lapsed, autoFallbackToGoogle: true }, chosen)).toBe(
    'GOOGLE_FLOW_PRIMARY',
  );
});

it('tells what the channels have answered', () => {
  // The absent Dashscope summary and the empty Seedance one show that blanks leave no separator
  // behind.
  const probe = {
    activePrimaryChannel: 'ALI_WAN_PRIMARY',
    dashscopeReady: true,
    googleReady: false,
    googleSummary: '无法连接',
    klingReady: false,
    klingSummary: '余额不足',
    overallStatus: 'DEGRADED',
    seedanceSummary: '',
  };
  expect(probeNotice(config, undefined)).toBeUndefined();
  // No status is stored here, so the message ends in READY.
  expect(probeNotice({ ...config, lastProbeSummary: '正常' }, undefined)).toEqual({
    description: '正常',
    message: '最新连通性实测：READY',
    type: 'success',
  });
  expect(probeNotice(config, probe)).toEqual({
    description: '无法连接 ｜ 余额不足',
    message: '最新连通性实测：DEGRADED',
    type: 'warning',
  });
  // Google reads 待检查 although the probe has a summary for it, whereas Kling shows its own.
  expect(probeText(probe)).toMatch(/（Google：待检查；阿里百炼：已就绪；可灵：余额不足）。$/);
});

it('leaves out the keys that nobody typed', () => {
  // A model name of blanks has to vanish, a key with blanks around it has to arrive trimmed, and
  // an untouched key must not appear.
  const written = engineWrite({ ...emptyEngineForm(), klingModel: ' ', plainGoogleApiKey: ' g ' });
  expect(written).toMatchObject({ clearTenantGoogleKey: false, plainGoogleApiKey: 'g' });
  expect(Object.keys(written)).not.toContain('klingModel');
  expect(Object.keys(written)).not.toContain('plainKlingApiKey');
});

// The rows fix what takes precedence: two avatars outweigh the mode, MULTI_AVATAR_CAST holds even
// with none, and TEXT_ONLY outweighs a picture that is there.
it.each<[number, boolean, VisualPassport['referenceImageMode'], string]>([
  [2, true, 'SCENE_ENVIRONMENT', '多角色头像锁脸（2张头像）'],
  [0, false, 'MULTI_AVATAR_CAST', '多角色头像锁脸（0张头像）'],
  [0, false, 'SCENE_ENVIRONMENT', '纯文本角色与千字场景锁脸'],
  [1, true, 'TEXT_ONLY', '纯文本角色与千字场景锁脸'],
  [1, true, 'PORTRAIT_CHARACTER_CARD', '角色定妆卡（自动切文本锁脸防肖像拦截）'],
  [0, true, 'SCENE_ENVIRONMENT', '无人物锁景参考图 + 文本锁脸'],
])('%i faces, a picture %s and the mode %s: %s', (count, hasReferenceImage, mode, label) => {
  // avatar is declared further down, which works because test bodies run after the module has been
  // evaluated. The table above is evaluated earlier and must not use it.
  const characterAvatars = Array(count).fill(avatar) as VisualPassport['characterAvatars'];
  expect(passportModeLabel({ characterAvatars, hasReferenceImage, referenceImageMode: mode })).toBe(
    label,
  );
});

const avatar = { id: '1', originalFilename: 'gong.png', roleLabel: '主角', slotNo: 1 };

it('does not name the built-in picture', () => {
  // The stored order is height and width, but the text puts the width first.
  expect(avatarFacts({ ...avatar, heightPx: 40, widthPx: 30 })).toBe('gong.png · 30×40');
  expect(avatarFacts({ ...avatar, originalFilename: '内置默认示意头像.png' })).toBe('头像已就绪');
});
