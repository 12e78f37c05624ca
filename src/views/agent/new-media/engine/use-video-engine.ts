/*
 * Holds the video engine configuration and the documentary skill as two separate forms, each with
 * its own save action, plus a probe of the engine. start fills both forms from the workspace and
 * resets both save actions. The engine form carries secrets, which are wiped after a save, while
 * the saved skill is written straight into the workspace.
 */
import { computed, shallowRef } from 'vue';

import {
  probeVideoEngineApi,
  saveDocumentarySkillApi,
  saveVideoEngineConfigApi,
} from '@/api/agent/new-media/video-engine';
import type { VideoEngineConfigWrite, VideoEngineProbe } from '@/api/agent/new-media/video-engine';
import type { NewMediaWorkspace } from '@/api/agent/new-media/workspace';

import { skillStorageLabel } from '../rules/media-labels';
import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';
import {
  emptyEngineForm,
  ENGINE_SECRETS,
  engineWrite,
  probeText,
  storedEngine,
} from './engine-form';

const emptySkillForm = () => ({ manifestJson: '', skillMarkdown: '' });

function storedSkill(workspace: NewMediaWorkspace | undefined) {
  const { manifestJson, skillMarkdown } = workspace?.documentarySkill ?? {};
  // Without a stored skill the result is an empty object rather than two undefined fields, so no
  // undefined value is handed to the form.
  return manifestJson === undefined ? {} : { manifestJson, skillMarkdown };
}

/** The channels on which videos are made, and the instructions that they are made by */
export function useVideoEngine(workbench: Workbench) {
  const { showPageError, workspace } = workbench;
  const engine = useWorkbenchForm(workbench, {
    empty: emptyEngineForm,
    secrets: ENGINE_SECRETS,
    stored: (read) => storedEngine(read.videoEngineConfig),
  });
  const skill = useWorkbenchForm(workbench, {
    empty: emptySkillForm,
    labels: { manifestJson: 'manifest.json', skillMarkdown: 'SKILL.md' },
    stored: storedSkill,
  });
  // Last answer of a probe; undefined until one has succeeded, and a later failure leaves the
  // earlier answer in place.
  const probe = shallowRef<VideoEngineProbe>();
  const config = computed(() => workspace.value?.videoEngineConfig);

  const saving = useWorkbenchAction(workbench, {
    done: () => '专用视频大模型通道与加密密钥配置已保存。',
    fallback: '保存视频引擎配置失败',
    fields: engine,
    // Once stored, the typed secrets have no further use in the browser, so they are wiped after
    // the form is settled.
    onSaved: () => {
      engine.settle();
      engine.wipe();
    },
    send: (body: VideoEngineConfigWrite) => saveVideoEngineConfigApi(body),
  });
  const probing = useWorkbenchAction(workbench, {
    done: probeText,
    fallback: '探测视频大模型引擎状态失败',
    forgets: true,
    onSaved: (answer) => {
      probe.value = answer;
    },
    send: () => probeVideoEngineApi(),
  });
  const savingSkill = useWorkbenchAction(workbench, {
    done: ({ skillCode, storageMode, version }) =>
      `标准纪实短视频智能体技能（${skillCode} v${version} · ${skillStorageLabel(storageMode)}）已保存并热生效。`,
    fallback: '保存纪实短视频标准技能失败',
    fields: skill,
    onSaved: (documentarySkill) => {
      // Puts the returned skill into the workspace first, so that storedSkill yields the saved
      // texts by the time the form settles. The rest of the workspace is copied unchanged.
      workbench.patch((before) => ({ ...before, documentarySkill }));
      skill.settle();
    },
    send: (body: Parameters<typeof saveDocumentarySkillApi>[0]) => saveDocumentarySkillApi(body),
    toasts: true,
  });

  return {
    config,
    engine,
    probe,
    probing,
    runProbe: () => probing.submit({}),
    // engineWrite turns the form into the request body; nothing is checked here beforehand, unlike
    // in saveSkill.
    save: () => saving.submit(engineWrite(engine.form)),
    saveSkill,
    saving,
    savingSkill,
    skill,
    start,
  };

  // Reads the workspace as it is at the moment of the call, so it should be loaded by then;
  // otherwise there are no stored values to start from.
  function start(): void {
    saving.restart();
    savingSkill.restart();
    engine.start(storedEngine(config.value));
    skill.start(storedSkill(workspace.value));
  }

  async function saveSkill(): Promise<void> {
    const manifestJson = skill.form.manifestJson.trim();
    const skillMarkdown = skill.form.skillMarkdown.trim();
    if (savingSkill.busy.value) return;
    // Tests the trimmed texts, so a field of blanks counts as missing and nothing is sent.
    if (!manifestJson || !skillMarkdown) {
      return showPageError('请完整填写 manifest.json 与 SKILL.md 规范内容');
    }
    await savingSkill.submit({
      manifestJson,
      reason: '更新纪实短视频标准智能体技能包',
      skillMarkdown,
    });
  }
}
