/*
 * Builds the form fields that only a short video needs, out of the current form and the workspace.
 * The hints, the drama texts and the label of the tick depend on what is chosen, so the list has
 * to be built again whenever the form changes. It changes nothing itself.
 */
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';
import type { FormField } from '@/records/desktop/form-fields';
import { labelOptions } from '@/shared/label-options';

import { VIDEO_CHANNEL_LABELS } from '../../rules/media-labels';
import { ASPECT_CHOICES, channelHint } from '../video/video-texts';
import { NO_PASSPORT } from './generation-form';
import type { GenerationForm } from './generation-form';

/**
 * The values are kept as literal types, so that they fit the template codes of the form.
 */
const TEMPLATES = [
  {
    label: '模板 1 · 短剧剧情反转风（顶部剧名栏 + 竖排毛笔时空签 + 双角色对白反转 + 底部短字幕）',
    value: 'SHORT_DRAMA_REVERSAL' as const,
  },
  {
    label:
      '模板 2 · 职场实景痛点 + 产品微演示风（自然光办公困境 + 高清界面聚焦 + 工具给建议人做决定）',
    value: 'WORKPLACE_RESTRAINED_DEMO' as const,
  },
];
/**
 * Shown for the drama template only. With the other one the fields go away, but their values stay
 * in the form and are there again when somebody switches back.
 */
const DRAMA: readonly FormField<GenerationForm>[] = [
  { key: 'seriesBannerTitle', label: '顶部剧名横幅' },
  { key: 'sceneLocationTag', label: '首镜竖排毛笔时空签' },
];

/** What only a short video has */
export function videoFields(
  form: GenerationForm,
  workspace: NewMediaWorkspace | undefined,
): FormField<GenerationForm>[] {
  // Before the workspace is there the list is empty, and showing nobody is the one choice left.
  const passports = workspace?.visualPassports ?? [];
  // The hint on the channel appears only while rendering is ticked, since no channel is called on
  // otherwise. The aspect ratio is written into the last label: 9:16 in the form reads 9:16 there.
  return [
    { key: 'videoAspectRatio', label: '成片画幅比例', options: ASPECT_CHOICES, wide: true },
    {
      key: 'videoTemplateCode',
      label: '短视频动态模板（复刻短剧反转风 / 现代职场实景风）',
      options: TEMPLATES,
      wide: true,
    },
    {
      hint:
        form.visualPassportId === NO_PASSPORT
          ? '无角色模式：全程使用专业口播解说'
          : '有角色模式：人物幕生成口型同步角色对白，界面演示幕旁白补充',
      key: 'visualPassportId',
      label: '锁定角色视觉资产护照',
      options: [
        ...passports.map(({ id, passportName }) => ({ label: passportName, value: id })),
        { label: '不使用出镜角色（纯产品画面 + 全程口播旁白）', value: NO_PASSPORT },
      ],
      wide: true,
    },
    {
      hint: form.renderDedicatedVideoNow
        ? channelHint(workspace, form.preferredVideoChannel)
        : undefined,
      key: 'preferredVideoChannel',
      label: '专用视频大模型通道',
      options: labelOptions(VIDEO_CHANNEL_LABELS),
      wide: true,
    },
    ...(form.videoTemplateCode === 'SHORT_DRAMA_REVERSAL' ? DRAMA : []),
    {
      key: 'renderDedicatedVideoNow',
      label: `生成时自动调用视频生成通道渲染 ${form.videoAspectRatio} 音画同步真视频（默认勾选，由国内阿里百炼直连通道合成；不勾选则仅保存分镜与文案）`,
      type: 'tick',
    },
  ];
}
