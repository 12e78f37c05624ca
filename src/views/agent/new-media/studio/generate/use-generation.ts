/*
 * Runs the dialog that has a content package generated and keeps the long request apart from it.
 * The form starts from a brief or from a blank subject, is turned into a request by generationOf
 * and goes out through one shared action. The dialog can be closed while that runs; a failure that
 * arrives then is kept and brings the dialog back later. A success shuts the dialog, shows the
 * list of packages and, after the reload, opens the new one, unless something else is in front by
 * then.
 */
import { computed, ref, watch } from 'vue';

import type { ContentAsset, TopicBrief } from '@/api/agent/new-media/content';
import { createContentAssetApi } from '@/api/agent/new-media/packages';
import type { ContentAssetCreate } from '@/api/agent/new-media/packages';

import { activeOptions, landingPathOf } from '../../rules/dict-options';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { defaultLine } from '../studio-choices';
import { frameText } from '../video/video-texts';
import { emptyGeneration, generationOf, passportFor, problemOf } from './generation-form';

/** Has a package written, and its video made, about one question. It may take minutes. */
export function useGeneration(workbench: Workbench) {
  const { isAway, loading, mainTab, pageErrorText, showPageError, studioView, workspace } =
    workbench;
  const fields = useWorkbenchForm(workbench, { empty: emptyGeneration });
  const { form } = fields;
  /** Why it failed after its dialog had been closed */
  const lateFailure = ref('');

  const generating = useWorkbenchAction(workbench, {
    done: ({ hasPersistedVideo, title, versionNo, videoAspectRatio }: ContentAsset) =>
      hasPersistedVideo
        ? `内容成品包 v${versionNo || 1}《${title}》及 ${frameText(videoAspectRatio)} 音画真视频已生成！`
        : `内容成品包 v${versionNo || 1}《${title}》已生成，可在预览抽屉一键调用视频大模型渲染成片或上传外部精修 MP4。`,
    fallback: '生成内容成品包失败',
    lasting: true,
    // With the dialog still open nothing needs to be kept. Otherwise the reason waits in
    // lateFailure for the watcher below.
    onFailed(failure) {
      if (!fields.open.value) lateFailure.value = failure;
    },
    onReloaded: (asset) => {
      // Whatever was begun meanwhile stays in front.
      const free = mainTab.value === 'studio' && !workbench.isCovered();
      if (free) workbench.openInStudio({ asset, step: 'review' });
    },
    onSaved() {
      fields.shut();
      // The view behind is changed only if nothing lies over it, so that nobody loses their place.
      if (!workbench.isCovered()) studioView.value = 'packages';
    },
    send: (wanted: ContentAssetCreate) => createContentAssetApi(wanted),
  });

  // What was typed comes back with the reason, once somebody is there and nothing lies over it.
  watch(
    () => lateFailure.value && !isAway.value && !loading.value && !workbench.isCovered(),
    (returns) => {
      // Emptying lateFailure below makes the condition falsy and calls this once more; that second
      // call ends here. The text must be copied before it is emptied.
      if (!returns) return;
      pageErrorText.value = lateFailure.value;
      lateFailure.value = '';
      fields.open.value = true;
    },
  );
  workbench.join({
    optionSaved({ dictCategory, optionCode }, isNew) {
      if (!fields.open.value) return;
      if (dictCategory === 'CONTENT_ENGINE_TYPE' && isNew) form.engineType = optionCode;
      // A new action is chosen at once. A changed one matters only if it is the chosen one:
      // choosing it again looks its landing path up afresh.
      const isChosen = isNew || optionCode === form.primaryActionType;
      if (dictCategory === 'PRIMARY_ACTION' && isChosen) chooseAction(optionCode);
    },
  });
  // What nobody has chosen is as the tenant has it by now; what is under way stays as it was sent.
  watch(workspace, () => {
    if (generating.busy.value || generating.locked.value) return;
    // NO_PASSPORT is a text of its own and not empty, so the decision to show nobody survives a
    // reload; only an empty id is filled in.
    const visualPassportId = form.visualPassportId || firstPassport();
    fields.renew({ preferredVideoChannel: usualChannel(), visualPassportId });
  });

  return {
    chooseAction,
    close,
    form,
    generatePackage,
    open: fields.open,
    openGenerateDialog,
    saving: {
      busy: generating.busy,
      faults: generating.faults,
      locked: computed(() => generating.busy.value || generating.locked.value),
    },
  };

  // Goes by the template chosen in the form now, unlike the opening of the dialog, which goes by
  // the usual template.
  function firstPassport(): string {
    return passportFor(workspace.value?.visualPassports, form.videoTemplateCode);
  }

  function usualChannel() {
    return workspace.value?.videoEngineConfig?.preferredChannel ?? 'ALI_BAILIAN_DOCUMENTARY';
  }

  /** One at a time: while it runs, the dialog shows that one. */
  function openGenerateDialog(brief?: TopicBrief): void {
    // The form stays untouched here and a brief that was handed over is ignored, because the
    // fields belong to the request under way.
    if (generating.busy.value) {
      fields.open.value = true;
      return;
    }
    pageErrorText.value = '';
    generating.restart();
    const [engine] = activeOptions(workspace.value, 'CONTENT_ENGINE_TYPE');
    // Taken from a fresh form and not from the current one, which may still hold the template of
    // the package before.
    const { engineType, videoTemplateCode } = emptyGeneration();
    fields.start({
      ...(brief ? subjectOf(brief) : blankSubject()),
      engineType: engine?.optionCode ?? engineType,
      preferredVideoChannel: usualChannel(),
      visualPassportId: passportFor(workspace.value?.visualPassports, videoTemplateCode),
    });
  }

  function subjectOf(brief: TopicBrief) {
    // A brief with materials empties the reference to the screen recording; without any, the
    // spread of false adds nothing and the key is left out. The problem is put in twice, so that
    // problemOf still finds it in topicPrompt when the field is emptied.
    return {
      ...(brief.sourceMaterialIds.length > 0 && { demoClipRef: '' }),
      landingPagePath:
        brief.landingPagePath || landingPathOf(workspace.value, brief.primaryActionType),
      primaryActionType: brief.primaryActionType,
      problemStatement: brief.problemStatement,
      productLineCode: brief.productLineCode,
      sourceMaterialIds: brief.sourceMaterialIds,
      targetAudience: brief.targetAudience,
      topicBriefId: brief.id,
      topicPrompt: brief.problemStatement,
      verifiedFeatureFact: brief.verifiedFeatureFact,
    };
  }

  // Without a brief the landing path is that of the first active action, so both have to be worked
  // out together.
  function blankSubject() {
    const [action] = activeOptions(workspace.value, 'PRIMARY_ACTION');
    const primaryActionType = action?.optionCode ?? 'BOOK_10MIN_DEMO';
    return {
      ...defaultLine(workspace.value, form.productLineCode),
      landingPagePath: landingPathOf(workspace.value, primaryActionType),
      primaryActionType,
    };
  }

  /** Only a person's choice leads elsewhere: a brief may have a path of its own. */
  function chooseAction(primaryActionType: string): void {
    // The action and its path are set together; setting the action alone would leave the path of
    // the one before.
    const landingPagePath = landingPathOf(workspace.value, primaryActionType);
    Object.assign(form, { landingPagePath, primaryActionType });
  }

  /** What was sent is no input any more: it goes on behind. */
  async function close(): Promise<void> {
    // Only hidden, without going through the form's own close. Since open is then false, onFailed
    // knows that a failure has to be kept.
    if (generating.busy.value) fields.open.value = false;
    else await fields.close();
  }

  async function generatePackage(): Promise<void> {
    if (generating.busy.value) return;
    // With a brief an emptied field still passes, as its problem counts instead. Blanks alone, and
    // no brief, stop here.
    if (!problemOf(form)) return showPageError('请填写本套内容要解决的具体客户痛点问题');
    await generating.submit(generationOf(workspace.value, form));
  }
}
