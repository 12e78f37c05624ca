/*
 * Supplies the starting values for a tenant's media settings: the selectable options, the video
 * engine configuration and the documentary skill. Each function returns a new object, so a desk
 * can change its copy at the top level without altering the next one. The engine and skill values
 * also serve as the base for a tenant that has none stored when its first change is saved.
 */
import type { DictOption } from '../../../../src/api/agent/new-media/dict-options';
import { presetDictOptions } from '../../../../src/api/agent/new-media/dict-presets';
import type { DocumentarySkill } from '../../../../src/api/agent/new-media/video-engine';
import { seedId } from '../../../core/seed';
import type { MediaDesk } from '../media-book';

/** The tenant's own options: the built-in ones, and those that somebody added. */
export function seedOptions(updatedAt: string): DictOption[] {
  // These have no id yet, because it depends on their place behind the presets in the joined list.
  const own: Omit<DictOption, 'id'>[] = [
    {
      defaultCtaKeyword: '预约打样',
      dictCategory: 'PRIMARY_ACTION',
      landingPagePath: '/start?intent=free_sample_test',
      optionCode: 'FREE_SAMPLE_TEST',
      optionLabel: '寄样免费检测',
      sortOrder: 40,
      status: 'ACTIVE',
      systemPreset: false,
      updatedAt,
    },
    {
      description: '展会现场登记的问题',
      dictCategory: 'PROBLEM_SOURCE',
      optionCode: 'FAIR_QUESTION',
      optionLabel: '展会现场提问',
      sortOrder: 50,
      status: 'ARCHIVED',
      systemPreset: false,
      updatedAt,
    },
  ];
  // Ids count through both lists: with 10 presets, the first own option would be given number 10.
  // A preset added later thus moves the ids of the tenant's own options. The fields after the
  // spread win, so presets take the given time too.
  return [...presetDictOptions, ...own].map((option, at) => ({
    ...option,
    id: seedId('media-option', at),
    updatedAt,
  }));
}

/**
 * The probe status and summary describe a finished probe. Whoever uses this as a base for an
 * unprobed engine has to reset both to null.
 */
export const seedEngine = (): MediaDesk['engine'] => ({
  autoFallbackToGoogle: false,
  dashscopeModel: 'wan2.7-r2v',
  googleImageModel: 'gemini-3.1-flash-image',
  googleVideoModel: 'gemini-omni-1.2-flash',
  happyhorseModel: 'happyhorse-1.1-r2v',
  klingModel: 'kling/kling-v4-video-generation',
  lastProbeStatus: 'READY',
  lastProbeSummary: '阿里百炼通道响应正常，其余通道未配置密钥。',
  preferredChannel: 'ALI_BAILIAN_DOCUMENTARY',
  seedanceModel: 'doubao-seedance-2-5-flash-261115',
});

/**
 * The manifest is kept as text, indented by two spaces, since it is edited and stored as a string
 * and not as an object.
 */
export const seedSkill = (): DocumentarySkill => ({
  manifestJson: JSON.stringify(
    {
      name: 'documentary-video-producer',
      summary: '纪实短视频：真实画面、一镜到底的配音、口语化文稿',
      aspectRatios: ['9:16', '16:9'],
    },
    undefined,
    2,
  ),
  skillCode: 'documentary-video-producer',
  skillMarkdown: [
    '# 纪实短视频标准技能',
    '',
    '- 一条视频只讲一个真实客户问题，只给一个下一步动作。',
    '- 画面取自车间与真实界面，不用幻灯片式排版。',
    '- 配音从头到尾一个人，像当面聊天一样说话。',
    '- 字幕单行，不超过 12 个字。',
  ].join('\n'),
  storageLocation: 'corvane-config/skills/documentary-video-producer',
  storageMode: 'NACOS_CORVANE_CONFIG',
  version: '1.2.0',
});
