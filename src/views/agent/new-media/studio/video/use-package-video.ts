/*
 * Renders, uploads, probes and previews the video of one package, bound to its assetId for good.
 * The form being open stands for the package being in view: results write the notice either way,
 * but the preview loads only while somebody looks. Renders and uploads run as separate workbench
 * actions, whose callbacks patch the package in the workspace and set the notice. A version number
 * kept beside them tells the package's own answers from changes made elsewhere.
 */
import { computed, shallowRef, watch } from 'vue';

import type { ContentAsset } from '@/api/agent/new-media/content';
import {
  getContentAssetVideoStatusApi,
  renderContentAssetVideoApi,
  uploadContentAssetVideoApi,
} from '@/api/agent/new-media/packages';
import type { VideoRender } from '@/api/agent/new-media/packages';
import { safeServerMessage } from '@/api/failures/request-error';
import { message } from '@/components/controls';
import { ask } from '@/components/desktop/confirm';
import { useStep } from '@/records/use-step';

import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { withPackage } from '../patched-packages';
import type { PackageReview } from '../review/use-package-review';
import { useVideoPreview } from './use-video-preview';
import { emptyRender, renderFormOf, renderOf } from './render-form';
import {
  frameText,
  probeNotice,
  renderedText,
  storedVideo,
  uploadedNotice,
  uploadedText,
  uploadFault,
  uploadingNotice,
  videoFileFault,
} from './video-texts';
import type { TransferProgress, VideoNotice } from './video-texts';

export type PackageVideo = ReturnType<typeof usePackageVideo>;

/**
 * The video of one package. What is under way for it goes on while another package is shown, and its
 * answers never reach that one.
 */
export function usePackageVideo(
  workbench: Workbench,
  assetId: string,
  review: Pick<PackageReview, 'giveWayToRender'>,
) {
  const { showPageError, workspace } = workbench;
  // Looked up anew whenever the workspace changes, and undefined once the package is no longer in
  // it.
  const asset = computed(() => workspace.value?.contentAssets.find(({ id }) => id === assetId));
  const settings = useWorkbenchForm(workbench, { empty: emptyRender });
  const { form } = settings;
  const notice = shallowRef<VideoNotice>();
  const progress = shallowRef<TransferProgress>({ loaded: 0, percent: 0, total: 0 });
  const preview = useVideoPreview(workbench, assetId);
  /** What came of a render or upload while nobody looked at the package */
  let isUnseen = false;
  /** Its hook and scenes may be replaced, as soon as the video stands. */
  let giveWay = () => {};

  /** What comes of it while another package is in view is told by its name. */
  const about = () => (settings.open.value ? '' : `《${asset.value?.title ?? ''}》`);
  /** The version whose video is in view */
  let shownVersion = asset.value?.versionNo;

  const probing = useStep({ describe: () => '' });
  workbench.join({ leave: close });

  const rendering = useWorkbenchAction(workbench, {
    about,
    done: renderedText,
    fallback: '调用专用视频大模型渲染失败',
    lasting: true,
    // With open set, nobody knows whether the render took place, so the stored video is shown and
    // a warning given instead of an error.
    onFailed(description, open) {
      if (open) showStored();
      conclude(
        open
          ? {
              description:
                '下方是服务端目前的成片。再按一次渲染按钮，会以原请求核对结果，不会重复生成。',
              message: '专用视频大模型渲染的结果尚未确认',
              type: 'warning',
            }
          : { description, message: '专用视频大模型渲染未完成', type: 'error' },
      );
    },
    onReloaded: showStored,
    // The review gives way before the answer is patched in, so that the new hook and scenes can
    // take the place of the old. The preview is not loaded here; onReloaded does that.
    onSaved(answer) {
      giveWay();
      keep(answer);
      settings.settle();
      // The wish for new scenes has been met and is taken back, or the next render would rewrite
      // them again.
      settings.fill({
        refreshStoryboardFromProblem: false,
        videoAspectRatio: answer.videoAspectRatio === '16:9' ? '16:9' : '9:16',
      });
      conclude({
        description: `${renderedText(answer)} 已在下方「成片在线试看」加载预览。`,
        message: '专用视频大模型真视频渲染并入库成功！',
        type: 'success',
      });
    },
    send: (wanted: VideoRender) => renderContentAssetVideoApi(assetId, wanted),
  });

  const uploading = useWorkbenchAction(workbench, {
    about,
    // An upload can be answered and still not be found whole. It then gets no success text here,
    // and onReloaded tells the fault.
    done: ({ answer, stored }, { file }) =>
      stored.fault ? '' : uploadedText(file, stored, answer),
    fallback: '上传外部精修视频失败，请检查网络或文件格式后重试',
    forgets: true,
    lasting: true,
    onFailed(text, open) {
      // The ref is declared further down, which works because this runs long after the set-up is
      // done.
      const { name } = chosen.value ?? { name: '' };
      if (open) showStored();
      conclude(
        open
          ? {
              description:
                '下方是服务端目前的成片。请先核对，或点击「探测入库与试看」，再决定是否重新上传。',
              message: `外部精修成片《${name}》的上传结果尚未确认`,
              type: 'warning',
            }
          : uploadFault(name, text),
      );
    },
    onReloaded({ stored }, { file }) {
      if (!stored.fault) return;
      showPageError(`${about()}${stored.fault}`);
      conclude(uploadFault(file.name, stored.fault));
    },
    onSaved({ answer, seconds, stored }, { file }) {
      // Nothing is kept from an upload with a fault, so the package stays as it was in the
      // workspace.
      if (stored.fault) return;
      // The package has another video now, so a render asked for after this is a new request. One
      // under way is left to finish.
      if (!rendering.busy.value) rendering.restart();
      keep(answer);
      conclude(uploadedNotice(file, stored, answer, seconds));
      if (!settings.open.value) return;
      void message.success(
        `成片《${file.name}》已上传并通过服务端入库探测，已在下方开启在线试看！`,
      );
      // The local file is the same video and needs no download. Without confirmation that it is
      // stored, the service's own copy is loaded, if it has one.
      if (stored.stored) preview.showFile(file);
      else showStored();
    },
    send: uploadAndProbe,
  });
  /** The file on its way up */
  const chosen = shallowRef<File>();

  // With other scenes, as with another video, the next press is no repetition.
  watch(
    () => asset.value?.versionNo,
    (version) => {
      // A render under way keeps its request, since its answer is still to come.
      if (!rendering.busy.value) rendering.restart();
      // Somebody else has replaced it: what is approved here has to be what is seen here.
      if (version !== shownVersion) showStored();
      shownVersion = version;
    },
  );
  watch(workspace, (read) => {
    const preferredChannel = read?.videoEngineConfig?.preferredChannel;
    // The channel belongs to the request, so it must not change under a render that is busy or
    // locked for repetition.
    if (preferredChannel && !rendering.busy.value && !rendering.locked.value) {
      settings.renew({ preferredChannel });
    }
  });

  return {
    asset,
    close,
    closeNotice,
    dirty: settings.dirty,
    form,
    notice,
    openVideo,
    preview,
    probeVideoStatus,
    probing: probing.busy,
    progress,
    renderVideo,
    rendering,
    uploadFinishedVideo,
    uploading,
  };

  // A notice survives reopening if a render or upload is still running or its result came while
  // nobody looked; otherwise it is cleared. The form has to start before showStored, which does
  // nothing while the form is shut.
  function openVideo(shown: ContentAsset): void {
    if (!rendering.busy.value) rendering.restart();
    if (!rendering.busy.value && !uploading.busy.value && !isUnseen) closeNotice();
    isUnseen = false;
    settings.start(renderFormOf(shown, workspace.value));
    showStored();
  }

  // Stops the preview but neither the render nor the upload; their results still arrive and wait
  // as an unseen notice.
  function close(): void {
    settings.shut();
    preview.release();
  }

  // Marks the result as unseen when the form is shut, which keeps openVideo from clearing it
  // before it was read once.
  function conclude(told: VideoNotice): void {
    notice.value = told;
    isUnseen = !settings.open.value;
  }

  function closeNotice(): void {
    notice.value = undefined;
    progress.value = { loaded: 0, percent: 0, total: 0 };
    preview.previewError.value = '';
  }

  /** What the service has by now, for whoever still looks at it */
  function showStored(): void {
    if (settings.open.value && asset.value?.hasPersistedVideo) void preview.loadVideoPreview();
  }

  // Notes the version together with the patch, so that the watcher takes it for one already shown.
  // If an answer brings v4, the watcher compares 4 with 4 and loads nothing; a colleague's v5
  // differs and reloads the preview.
  function keep(answer: ContentAsset): void {
    shownVersion = answer.versionNo;
    workbench.patch((before) => withPackage(before, answer));
  }

  async function probeVideoStatus(): Promise<void> {
    if (probing.busy.value) return;
    await probing.run(
      async () => {
        const probe = await getContentAssetVideoStatusApi(assetId);
        notice.value = probeNotice(probe);
        // Without a stored video, or with the package gone from the workspace, the notice is all
        // that changes.
        if (!probe.persisted || !asset.value) return;
        const { durationSeconds, providerUsed, summaryMessage } = probe;
        // Values the probe lacks do not overwrite known ones: a duration of 0 spreads nothing and
        // the former seconds stay. The version stays too, so the watcher does not load the video
        // and the last line of this step has to.
        keep({
          ...asset.value,
          hasPersistedVideo: true,
          ...(durationSeconds > 0 && { videoDurationSeconds: durationSeconds }),
          ...(providerUsed && { videoProviderUsed: providerUsed }),
          ...(summaryMessage && { videoGenerationSummary: summaryMessage }),
        });
        // A video that is already loaded is not interrupted.
        if (!preview.previewUrl.value) showStored();
      },
      (error) => {
        const description = safeServerMessage(error, '探测服务端成片入库状态失败');
        notice.value = { description, message: '服务端入库状态探测失败', type: 'error' };
      },
    );
  }

  async function renderVideo(): Promise<void> {
    // Busy is checked here and again after the review has answered, because another press may have
    // started a render during either wait.
    if (rendering.busy.value || !(await mayReplace())) return;
    const giving = await review.giveWayToRender();
    if (!giving || rendering.busy.value) return;
    // Stored before the request goes out, since onSaved calls it.
    giveWay = giving;
    notice.value = {
      description: '生成完成后将自动持久化入库并在下方开启成片在线试看，请稍候。',
      message: `正在调用视频生成通道合成 ${frameText(form.videoAspectRatio)} 音画同步真视频...`,
      type: 'info',
    };
    await rendering.submit(renderOf(form));
  }

  /** What people finished by hand, no model makes a second time. */
  async function mayReplace(): Promise<boolean> {
    const { hasPersistedVideo, videoProviderUsed } = asset.value ?? {};
    const byHand = hasPersistedVideo && videoProviderUsed === 'EXTERNAL_UPLOAD';
    // A locked render repeats a request that has already been agreed to, so it is not asked about
    // twice.
    if (!byHand || rendering.locked.value) return true;
    return ask(
      '替换外部精修成片？',
      '当前成片是外部精修后上传的。重制会用大模型生成的视频替换它，不能恢复；替换后须重新审核才能发布。',
      { danger: true, okText: '重制并替换' },
    );
  }

  async function uploadFinishedVideo(file: File): Promise<void> {
    if (uploading.busy.value) return;
    // Checked before anything is set, so a refused file leaves the chosen file and the progress as
    // they were.
    const fault = videoFileFault(file);
    if (fault) {
      notice.value = fault;
      return;
    }
    chosen.value = file;
    progress.value = { loaded: 0, percent: 2, total: file.size };
    preview.previewError.value = '';
    notice.value = uploadingNotice(file);
    await uploading.submit({ file });
  }

  /** It has arrived when the service finds it whole. */
  async function uploadAndProbe({ file }: { file: File }) {
    const began = Date.now();
    const upload = { file, sourceNote: `人工上传精修视频 ${file.name}` };
    const answer = await uploadContentAssetVideoApi(assetId, upload, (percent, loaded, total) => {
      progress.value = { loaded, percent, total };
      notice.value = uploadingNotice(file, progress.value);
    });
    // The transfer is over at this point, whatever the last progress report said.
    progress.value = { loaded: file.size, percent: 100, total: file.size };
    // A failed probe is forgiven when the upload's own answer says the video is stored;
    // storedVideo then goes by that answer. Otherwise the error is thrown on and the upload counts
    // as failed.
    const probe = await getContentAssetVideoStatusApi(assetId).catch((error: unknown) => {
      if (answer.hasPersistedVideo) return undefined;
      throw error;
    });
    // Never less than one second: 300 ms rounds to 0 and is told as 1, while 2600 ms gives 3.
    const seconds = Math.max(1, Math.round((Date.now() - began) / 1000));
    return { answer, seconds, stored: storedVideo(file, answer, probe) };
  }
}
