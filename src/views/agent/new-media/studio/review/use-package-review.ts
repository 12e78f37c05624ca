/*
 * Holds the package open in the drawer and a form with its texts, from opening to saving a draft
 * or approving. Hook and body feed the scenes, and the scenes feed the transcript, until somebody
 * edits a scene by hand; typing in the transcript writes back into the scenes. `submitReview`
 * sends the form, and the answer is patched into the workspace, from which the open package is
 * renewed. A render that replaces texts has to ask through `giveWayToRender` first.
 */
import { computed, ref, shallowRef, watch } from 'vue';

import type { ContentAsset } from '@/api/agent/new-media/content';
import { isPublishable } from '@/api/agent/new-media/content-rules';
import { reviewContentAssetApi } from '@/api/agent/new-media/packages';
import type { ContentAssetReview } from '@/api/agent/new-media/packages';
import { askToDrop } from '@/components/desktop/confirm';
import { createTurns } from '@/shared/late-answers';
import { sameContent } from '@/shared/same-content';

import { reviewState } from '../../rules/media-labels';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { withPackage } from '../patched-packages';
import {
  addStoryboardScene,
  applyVoiceoverScript,
  buildVoiceoverScript,
  normaliseStoryboard,
  removeStoryboardScene,
} from '../storyboard/scenes';
import type { EditedScene } from '../storyboard/scenes';
import { syncStoryboardFromBody } from '../storyboard/sync-from-body';

const emptyReview = () => ({
  bodyMarkdown: '',
  hookLead: '',
  note: '',
  /** Nobody types it: another version may have another video, an approved one its plans. */
  seen: '',
  storyboard: [] as readonly EditedScene[],
  targetPlatforms: [] as readonly string[],
  title: '',
  voiceoverScript: '',
});

export type ReviewTexts = ReturnType<typeof emptyReview>;

/**
 * Stored and edited texts are compared, so both need one shape: a missing note becomes '' and the
 * scenes are normalised as in the form. Version 3 in state APPROVED gives a `seen` of '3
 * APPROVED', which differs as soon as either part changes.
 */
const storedTexts = (asset: ContentAsset): ReviewTexts => ({
  bodyMarkdown: asset.bodyMarkdown,
  hookLead: asset.hookLead,
  note: asset.approvalNote ?? '',
  seen: `${asset.versionNo} ${asset.approvalState}`,
  storyboard: normaliseStoryboard(asset.storyboard, asset),
  targetPlatforms: asset.targetPlatforms,
  title: asset.title,
  voiceoverScript: asset.voiceoverScript,
});

const LABELS = {
  bodyMarkdown: '正文',
  hookLead: '开场钩子',
  title: '作品标题',
  voiceoverScript: '逐字稿',
};

export type PackageReview = ReturnType<typeof usePackageReview>;

/** The package that is open in the drawer, with its texts as they are being revised */
export function usePackageReview(workbench: Workbench) {
  const { pageErrorText, rights, workspace } = workbench;
  const asset = shallowRef<ContentAsset>();
  const texts = useWorkbenchForm(workbench, {
    empty: emptyReview,
    labels: LABELS,
    // Gives the form what the latest read holds for the open package, or undefined if it is not in
    // the read. The note is left out of it.
    stored(read) {
      const fresh = read.contentAssets.find(({ id }) => id === asset.value?.id);
      if (!fresh) return undefined;
      const { note: _own, ...stored } = storedTexts(fresh);
      return stored;
    },
  });
  const { form } = texts;
  // A turn lasts from one opening of the drawer to the next, so late work can tell whether it
  // still belongs to this visit.
  const visits = createTurns();
  /** Scenes follow the hook and the body until somebody changes one of them. */
  const autoSyncStoryboardFromBody = ref(true);
  /** Which of the two buttons was pressed; an open request is repeated by the same one. */
  const approving = ref(false);

  const reviewing = useWorkbenchAction(workbench, {
    done(asset: ContentAsset, { review: { approved } }) {
      const version = `v${asset.versionNo || 1}`;
      if (!approved) {
        return `内容成品包已更新至 ${version}（状态：${reviewState(asset.approvalState).label}）。`;
      }
      return isPublishable(asset)
        ? `内容成品包 ${version} 已通过人工审核，可排期发布或下载发布包。`
        : `内容成品包 ${version} 已通过人工审核，但含极限词，修订后才能排期发布。`;
    },
    fallback: '提交内容审核结果失败',
    fields: texts,
    // Looks in the workspace for a package that already carries what was sent, approval included.
    // `seen` is left out because it is not part of the request. Note and storyboard default to
    // empty here, since `submitReview` omits them when they are empty and the comparison would
    // fail otherwise.
    found({ assetId, review: { approved, note = '', storyboard = [], ...sent } }) {
      const fresh = packageNow(assetId);
      if (!fresh || (fresh.approvalState === 'APPROVED') !== approved) return undefined;
      const { seen: _new, ...stored } = storedTexts(fresh);
      return sameContent(stored, { ...sent, note, storyboard }) ? fresh : undefined;
    },
    // A saved draft leaves the drawer open for further work; an approval shuts it.
    onSaved(answer, { review: { approved } }) {
      texts.settle();
      workbench.patch((before) => withPackage(before, answer));
      if (approved) texts.shut();
    },
    send: ({ assetId, requestId, review }: ReviewRequest & { requestId: string }) =>
      reviewContentAssetApi(assetId, { ...review, requestId }),
  });

  // Renews the open package after each change of the workspace. If it is missing there, the last
  // known one stays, so the drawer does not lose its content.
  watch(workspace, () => {
    const fresh = packageNow(asset.value?.id);
    if (fresh && texts.open.value) asset.value = fresh;
  });

  return {
    addScene: () => changeScenes(addStoryboardScene(form.storyboard, speaking())),
    approving,
    asset,
    autoSyncStoryboardFromBody,
    changeScene,
    changeText,
    changeTranscript,
    dirty: texts.dirty,
    form,
    giveWayToRender,
    mayEdit: computed(() => rights.value.canWrite || rights.value.canApprovePublish),
    open: texts.open,
    openReview,
    removeScene: (at: number) => changeScenes(removeStoryboardScene(form.storyboard, at)),
    resync,
    reviewing,
    shut: texts.shut,
    submitReview,
  };

  function packageNow(wanted: string | undefined): ContentAsset | undefined {
    return workspace.value?.contentAssets.find(({ id }) => id === wanted);
  }

  // `asset` has to be set before the form starts, because `stored` finds its package by that id.
  // Ending the visit first makes the callback of a render agreed to earlier do nothing.
  function openReview(chosen: ContentAsset): void {
    pageErrorText.value = '';
    reviewing.restart();
    visits.end();
    autoSyncStoryboardFromBody.value = true;
    asset.value = chosen;
    texts.start(storedTexts(chosen));
  }

  // Without an open package the answer is empty, which `addStoryboardScene` treats as dialogue.
  function speaking(): Pick<ContentAsset, 'speechMode'> {
    return asset.value ?? {};
  }

  function changeText(key: 'bodyMarkdown' | 'hookLead', text: string): void {
    form[key] = text;
    if (autoSyncStoryboardFromBody.value) syncStoryboard();
  }

  // Does not go through `takeScenes`: that would rebuild the transcript from the scenes and
  // replace what is being typed, down to its spaces and blank lines.
  function changeTranscript(script: string): void {
    form.voiceoverScript = script;
    form.storyboard = applyVoiceoverScript(script, form.storyboard);
  }

  function changeScene(at: number, change: Partial<EditedScene>): void {
    changeScenes(
      form.storyboard.map((scene, place) => (place === at ? { ...scene, ...change } : scene)),
    );
  }

  // An edit by hand ends the automatic sync, or the next letter typed in the body would overwrite
  // it. `openReview` turns the sync on again.
  function changeScenes(scenes: readonly EditedScene[]): void {
    autoSyncStoryboardFromBody.value = false;
    takeScenes(scenes);
  }

  // Scenes and transcript change together here, so the transcript keeps one line for each scene.
  // Automatic sync comes this way too, without switching itself off.
  function takeScenes(scenes: readonly EditedScene[]): void {
    form.storyboard = scenes;
    form.voiceoverScript = buildVoiceoverScript(scenes);
  }

  function syncStoryboard(): void {
    const { bodyMarkdown, hookLead, storyboard } = form;
    // A package without scenes gets none from its text, and its transcript stays as it is.
    if (!asset.value || storyboard.length === 0) return;
    // The typed hook and body are spread after the package and so win over the stored ones;
    // product line and keyword come from the package.
    takeScenes(syncStoryboardFromBody(storyboard, { ...asset.value, bodyMarkdown, hookLead }));
  }

  // Works after an edit by hand too, and replaces that edit. The automatic sync stays as it was,
  // and the message is told just when there were scenes to renew.
  function resync(): void {
    syncStoryboard();
    if (form.storyboard.length === 0) return;
    workbench.tell(
      '已按最新「图文 / 脚本正文」重新提取同步叙事分镜与逐字稿，点击底部「保存修订草稿」即可入库。',
    );
  }

  async function submitReview(approved: boolean): Promise<void> {
    if (!asset.value || reviewing.busy.value) return;
    approving.value = approved;
    // `seen` serves the comparison in the form and is not sent. An empty note or storyboard is
    // left out of the request altogether, which `found` above relies on.
    const { note, seen: _seen, storyboard, ...review } = form;
    await reviewing.submit({
      assetId: asset.value.id,
      review: {
        ...review,
        approved,
        ...(note && { note }),
        ...(storyboard.length > 0 && { storyboard }),
      },
    });
  }

  /**
   * A render replaces the hook, the transcript and the scenes. Unsaved ones are asked about first;
   * what is agreed to go goes only once the video stands, and not what is typed until then.
   */
  async function giveWayToRender(): Promise<(() => void) | undefined> {
    // Taken before the question is asked: if another package is opened while the answer is awaited
    // or the video is made, the returned callback leaves its form alone.
    const isOpen = visits.current();
    const typed = texts.isTyped(['hookLead', 'storyboard', 'voiceoverScript']);
    // Undefined means that the user refused, and the caller gets no callback.
    if (typed && !(await askToRender())) return undefined;
    // Copies the three values at the moment of consent. What is typed during the render differs
    // from these copies and so still counts as unsaved.
    const { hookLead, storyboard, voiceoverScript } = form;
    return () => {
      if (isOpen()) texts.markSaved({ hookLead, storyboard, voiceoverScript });
    };
  }
}

const askToRender = () =>
  askToDrop(
    '放弃尚未保存的钩子、分镜与逐字稿？',
    '渲染按已入库的分镜进行，完成后会用新的分镜替换当前修改。要保留修改，请先保存修订草稿。',
  );

interface ReviewRequest {
  assetId: string;
  review: Omit<ContentAssetReview, 'requestId'>;
}
