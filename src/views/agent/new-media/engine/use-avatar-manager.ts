/*
 * Runs the dialog in which the avatars of one passport are uploaded together, replaced one by one
 * or removed. start sets up the passport, its role labels and its pictures; an upload first shows
 * the local files as previews and swaps them for the stored pictures once the answer is in. The
 * three actions share one step, so a new one is ignored while another runs. The pictures
 * themselves are held by the PassportPictures passed in, while passport, labels and status live
 * here.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { deletePassportAvatarApi, uploadPassportAvatarsApi } from '@/api/agent/new-media/passports';
import type { AvatarUpload, VisualPassport } from '@/api/agent/new-media/passports';

import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction, useWorkbenchStep } from '../workbench/use-workbench-action';
import { avatarPreviewKey, castText } from './passport-texts';
import type { PassportPictures } from './use-passport-pictures';

/**
 * What the dialog reports about its last operation.
 */
interface AvatarManagerStatus {
  description?: string;
  message: string;
  type: 'error' | 'info' | 'success' | 'warning';
}

/**
 * The passport travels with the upload, so the request keeps its target even if another passport
 * is opened meanwhile.
 */
interface Upload {
  passport: VisualPassport;
  upload: AvatarUpload;
}

/**
 * Slots count from 1, hence the shifts by one wherever a list position is involved.
 */
const SLOTS = [1, 2, 3] as const;
const ROLES = ['主角（1号位）', '搭档角色（2号位）', '第三参演角色（3号位·选填）'];

/** The faces of one passport, up to three */
export function useAvatarManager(workbench: Workbench, pictures: PassportPictures) {
  const { pageErrorText, workspace } = workbench;
  const { avatars, previews } = pictures;
  const open = ref(false);
  // Shallow, because a passport is replaced as a whole and not altered in place.
  const passport = shallowRef<VisualPassport>();
  const labels = reactive<Record<number, string>>({});
  const status = shallowRef<AvatarManagerStatus>();
  const step = useWorkbenchStep(workbench);
  workbench.join({ leave: close });

  const uploadingCast = useWorkbenchAction(workbench, {
    done: ({ characterAvatars, passportName }) =>
      `已为《${passportName}》上传锁定 ${characterAvatars.length} 张自定义角色头像图片并合成多角色参考卡！`,
    fallback: '上传角色头像图片失败',
    forgets: true,
    // The advice on formats is meant for an upload that did not arrive; fail leaves it out when
    // the upload may have been stored.
    onFailed: (_failure, mayBeDone) =>
      fail(mayBeDone, '请确认所选图片为标准 PNG / JPG / WebP 格式且单张不超过 10MB。'),
    onReloaded: async (answer) => {
      // Success is told after the stored pictures have been fetched, so the message does not run
      // ahead of what the slots show.
      await showNew(answer);
      tell('success', {
        description: castText(answer.characterAvatars),
        message: `已成功上传并回显锁定 ${answer.characterAvatars.length} 张自定义角色头像图片！后续制作视频将自动携带角色参考卡与提取的外观特征参演。`,
      });
    },
    quiet: true,
    send: ({ passport: { id }, upload }: Upload) => uploadPassportAvatarsApi(id, upload),
    step,
  });
  const uploadingSlot = useWorkbenchAction(workbench, {
    done: ({ passportName }, { upload: { roleLabel, slotNo } }) =>
      `已更新《${passportName}》第 ${slotNo} 号角色头像（${roleLabel}）。`,
    fallback: '更新单席位角色头像失败',
    forgets: true,
    onFailed: (_failure, mayBeDone) => fail(mayBeDone),
    onReloaded: async (answer, { upload: { file, slotNo } }) => {
      await showNew(answer);
      // The description stays empty if the answer has no avatar in this slot or none was
      // described.
      const avatar = answer.characterAvatars.find((one) => one.slotNo === slotNo);
      tell('success', {
        description: avatar?.characterDesc ?? '',
        message: `第 ${slotNo} 号角色头像（${file?.name}）上传并回显成功！`,
      });
    },
    quiet: true,
    send: ({ passport: { id }, upload }: Upload) => uploadPassportAvatarsApi(id, upload),
    step,
  });
  const removing = useWorkbenchAction(workbench, {
    done: ({ passportName }, { slotNo }) => `已移除《${passportName}》第 ${slotNo} 号席位头像。`,
    fallback: '移除角色头像失败',
    forgets: true,
    onFailed: (_failure, mayBeDone) => fail(mayBeDone),
    onReloaded: (answer, { slotNo }) => {
      const key = avatarPreviewKey(answer.id, slotNo);
      // Both the fetched picture and the local preview have to go, or one of them would still be
      // held for a slot that is now empty.
      avatars.drop(key);
      previews.drop(key);
      keep(answer);
      tell('info', {
        message: `已移除第 ${slotNo} 号席位头像，当前保留 ${answer.characterAvatars.length} 张参演头像。`,
      });
    },
    quiet: true,
    send: ({ id, slotNo }: { id: string; slotNo: number }) => deletePassportAvatarApi(id, slotNo),
    step,
  });

  // As it is after each read
  watch(workspace, (read) => {
    // A passport that the read no longer contains stays as last known, so an open dialog does not
    // lose its content.
    const fresh = read?.visualPassports?.find(({ id }) => id === passport.value?.id);
    if (fresh) passport.value = fresh;
  });

  return {
    busy: step.busy,
    close,
    labels,
    open,
    passport,
    remove,
    slots: computed(() =>
      SLOTS.map((slotNo) => {
        // Three entries are built whatever the passport holds, so an empty slot is there to be
        // uploaded to. Before the first start there is no passport, and url is undefined.
        const shown = passport.value;
        const avatar = shown?.characterAvatars.find((one) => one.slotNo === slotNo);
        return { avatar, slotNo, url: shown && pictures.avatarUrl(shown.id, slotNo, avatar) };
      }),
    ),
    start,
    status,
    uploadAll,
    uploadOne,
  };

  function start(chosen: VisualPassport): void {
    // Error, status and previews left by the passport shown before are cleared first.
    pageErrorText.value = '';
    status.value = undefined;
    previews.clear();
    passport.value = chosen;
    for (const slotNo of SLOTS) {
      const avatar = chosen.characterAvatars.find((one) => one.slotNo === slotNo);
      // A stored role label wins, even an empty one. Slot 2 without an avatar takes ROLES[1],
      // 搭档角色（2号位）.
      labels[slotNo] = avatar?.roleLabel ?? ROLES[slotNo - 1] ?? '';
    }
    open.value = true;
    // Not awaited, so the dialog is open while the pictures are still loading.
    void pictures.fetchAvatars([chosen]);
  }

  function close(): void {
    // Merely hides the dialog; passport and status stay until the next start.
    open.value = false;
  }

  function tell(type: AvatarManagerStatus['type'], told: Omit<AvatarManagerStatus, 'type'>): void {
    status.value = { ...told, type };
  }

  /** Another one may be open by now. */
  function keep(answer: VisualPassport): void {
    if (passport.value?.id === answer.id) passport.value = answer;
  }

  async function showNew(answer: VisualPassport): Promise<void> {
    keep(answer);
    await pictures.fetchAvatars([answer], true);
    // Cleared only after the fetch, so the local previews cover the time until the stored pictures
    // are there.
    previews.clear();
  }

  async function uploadAll(_first: File, chosen: readonly File[]): Promise<void> {
    const shown = passport.value;
    // Of five chosen files the first three are kept, in their order, and previewed in slots 1 to
    // 3.
    const files = chosen.slice(0, SLOTS.length);
    // Comes before the previews are touched, so a running upload keeps its own.
    if (!shown || step.busy.value || files.length === 0) return;
    previews.clear();
    files.forEach((file, at) => previews.show(avatarPreviewKey(shown.id, at + 1), file));
    tell('info', {
      description: files.map(({ name }) => name).join('、'),
      message: `正在上传并锁定 ${files.length} 张角色头像图片，同时提取面部与服饰视觉特征...`,
    });
    // The labels of all three slots are sent, even with fewer files.
    const [roleLabel1, roleLabel2, roleLabel3] = SLOTS.map((slotNo) => labels[slotNo]);
    const upload = { files, roleLabel1, roleLabel2, roleLabel3 };
    await uploadingCast.submit({ passport: shown, upload });
  }

  async function uploadOne(slotNo: number, file: File): Promise<void> {
    const shown = passport.value;
    if (!shown || step.busy.value) return;
    previews.show(avatarPreviewKey(shown.id, slotNo), file);
    tell('info', {
      message: `正在上传第 ${slotNo} 号席位角色头像（${file.name}）并提取外观特征...`,
    });
    // A label of blanks is replaced as well: slot 2 then gets 参演角色 #2.
    const roleLabel = labels[slotNo]?.trim() || `参演角色 #${slotNo}`;
    await uploadingSlot.submit({ passport: shown, upload: { file, roleLabel, slotNo } });
  }

  /** What did not arrive is not shown as if it had; what may have arrived is shown as it is stored. */
  async function fail(mayBeDone: boolean, description?: string): Promise<void> {
    previews.clear();
    // The wording of the failure is taken from the page's error text, so the dialog and the page
    // say the same.
    const message = pageErrorText.value;
    // A certain failure ends here with the optional advice. Otherwise a warning is shown and the
    // pictures are fetched again.
    if (!mayBeDone) return tell('error', { description, message });
    tell('warning', { message });
    const { visualPassports = [] } = workspace.value ?? {};
    // Taken from the workspace rather than from the open dialog. A passport no longer in it gives
    // an empty list, so there is nothing to fetch.
    const stored = visualPassports.filter(({ id }) => id === passport.value?.id);
    await pictures.fetchAvatars(stored, true);
  }

  async function remove(slotNo: number): Promise<void> {
    // Like the uploads, removing waits for the shared step and does nothing without an open
    // passport.
    if (!passport.value || step.busy.value) return;
    await removing.submit({ id: passport.value.id, slotNo });
  }
}
