/*
 * Runs two forms for visual passports, one that creates and one that edits a stored passport.
 * create and save check and trim the input, then submit it through separate workbench actions, so
 * each has its own busy state. Picked image files live in a ref beside the creation form and are
 * uploaded in a second request, once the passport has an id. save does nothing until startEdit has
 * chosen a passport.
 */
import { shallowRef } from 'vue';

import {
  createVisualPassportApi,
  updateVisualPassportApi,
  uploadPassportAvatarsApi,
} from '@/api/agent/new-media/passports';
import type {
  ReferenceImageMode,
  VideoTemplate,
  VisualPassport,
  VisualPassportCreate,
  VisualPassportUpdate,
} from '@/api/agent/new-media/passports';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';

import type { Workbench } from '../workbench/use-workbench';
import { useWorkbenchAction } from '../workbench/use-workbench-action';
import { useWorkbenchForm } from '../workbench/use-workbench-form';
import type { PassportPictures } from './use-passport-pictures';

/**
 * The scene text starts filled in, so it goes out with a new passport unless the user clears it.
 * The casts widen the two codes from their literal types, so that the form can take the other
 * choices.
 */
const emptyPassport = () => ({
  generateReferenceImageNow: false,
  passportName: '',
  protagonistPrompt: '',
  referenceImageMode: 'SCENE_ENVIRONMENT' as ReferenceImageMode,
  sceneLightingPrompt: '暖金电影侧逆光与深胡桃木案头高反差浅景深，50mm 电影镜头，短剧正反打构图',
  supportingRolePrompt: '',
  templateStyle: 'SHORT_DRAMA_REVERSAL' as VideoTemplate,
});

export type PassportCreation = ReturnType<typeof emptyPassport>;

/**
 * Unlike the creation form, the scene text is blank here: a passport stored without one must not
 * gain the default text by being edited.
 */
const emptyEdit = () => ({
  passportName: '',
  protagonistPrompt: '',
  referenceImageMode: 'SCENE_ENVIRONMENT' as VisualPassport['referenceImageMode'],
  sceneLightingPrompt: '',
  supportingRolePrompt: '',
  templateStyle: 'SHORT_DRAMA_REVERSAL' as VideoTemplate,
});

const formOfPassport = (passport: VisualPassport): ReturnType<typeof emptyEdit> => ({
  passportName: passport.passportName,
  protagonistPrompt: passport.protagonistPrompt,
  referenceImageMode: passport.referenceImageMode,
  sceneLightingPrompt: passport.sceneLightingPrompt ?? '',
  supportingRolePrompt: passport.supportingRolePrompt ?? '',
  templateStyle: passport.templateStyle,
});

/** A new passport, and what is written in those that there are */
export function usePassportForm(workbench: Workbench, pictures: PassportPictures) {
  const { pageErrorText, showPageError, workspace } = workbench;
  const creation = useWorkbenchForm(workbench, { empty: emptyPassport });
  // Undefined until startEdit runs; both the stored lookup and save go by its id.
  const edited = shallowRef<VisualPassport>();
  const edit = useWorkbenchForm(workbench, {
    empty: emptyEdit,
    labels: {
      passportName: '护照名称',
      protagonistPrompt: '主角色外观',
      sceneLightingPrompt: '场景描述',
    },
    // Finds the edited passport again in a workspace that was read anew. The result is undefined
    // when nothing is being edited or the passport is no longer in the list.
    stored(read) {
      const passport = read.visualPassports?.find(({ id }) => id === edited.value?.id);
      return passport && formOfPassport(passport);
    },
  });
  // A shallowRef reacts to a new array, not to changes inside it, so the list is replaced as a
  // whole.
  const files = shallowRef<readonly File[]>([]);
  workbench.join({ leave: forgetFiles });

  const creating = useWorkbenchAction(workbench, {
    done: ({ fault, passport }) =>
      fault
        ? ''
        : `视觉资产护照《${passport.passportName}》已保存，后续多镜头生成将锁定同一人物与场景设定。`,
    fallback: '创建视觉资产护照失败',
    fields: creation,
    // The passport exists even when its avatars failed, so a fault is shown here while the
    // pictures are still loaded. fetchAvatars without arguments walks the passports of the
    // workspace, which must hold the new one by then.
    onReloaded: ({ fault, passport }) => {
      if (fault) showPageError(fault);
      void pictures.fetchAvatars();
      if (passport.hasReferenceImage) void pictures.showReference(passport.id);
    },
    onSaved: () => {
      forgetFiles();
      creation.settle();
      // Names just the texts that describe one passport; mode, template and scene text are not
      // passed, as they may serve the next one too.
      creation.fill({ passportName: '', protagonistPrompt: '', supportingRolePrompt: '' });
    },
    send: createWithCast,
  });
  const updating = useWorkbenchAction(workbench, {
    done: ({ passportName, sceneLightingPrompt }) =>
      `视觉资产护照《${passportName}》（精细场景 ${sceneLightingPrompt?.length ?? 0} 字）已更新生效。`,
    fallback: '更新视觉资产护照失败',
    fields: edit,
    onSaved: edit.shut,
    // The id addresses the passport and is split off, so that it does not travel in the body.
    send: ({ id, ...body }: VisualPassportUpdate & { id: string }) =>
      updateVisualPassportApi(id, body),
  });

  return {
    choose: (_first: File, all: readonly File[]) => {
      // Keeps the first three of a larger pick: five chosen files leave files 1 to 3.
      files.value = all.slice(0, 3);
    },
    create,
    creating,
    creation,
    edit,
    edited,
    files,
    save,
    start,
    startEdit,
    updating,
  };

  function start(): void {
    creating.restart();
    forgetFiles();
    creation.start();
  }

  function forgetFiles(): void {
    files.value = [];
  }

  async function create(): Promise<void> {
    const { form } = creation;
    const { protagonistPrompt, sceneLightingPrompt, supportingRolePrompt } = form;
    // Files and the minimum of two matter in this mode alone.
    const casts = form.referenceImageMode === 'MULTI_AVATAR_CAST';
    if (creating.busy.value) return;
    if (!form.passportName.trim() || !protagonistPrompt.trim()) {
      return showPageError('请填写视觉资产护照名称与主角色固定外观描述');
    }
    // One file is refused, but none is allowed: the passport is then created without an upload.
    if (casts && files.value.length === 1) {
      return showPageError('多角色头像定妆模式请选择 2~3 张角色头像图片（PNG/JPG/WebP）');
    }
    // Leftovers of another mode are neutralised: files picked before a switch are not uploaded,
    // and a ticked generateReferenceImageNow goes out as false outside SCENE_ENVIRONMENT.
    await creating.submit({
      files: casts ? files.value : [],
      generateReferenceImageNow:
        form.referenceImageMode === 'SCENE_ENVIRONMENT' && form.generateReferenceImageNow,
      passportName: form.passportName.trim(),
      productLineCode: productLineCode(),
      protagonistPrompt: protagonistPrompt.trim(),
      referenceImageMode: form.referenceImageMode,
      templateStyle: form.templateStyle,
      ...filledTexts({ sceneLightingPrompt, supportingRolePrompt }),
    });
  }

  // Prefers the usual line, then the first one, then the fixed code. With lines A and B the result
  // is A; with no workspace or no lines it is the constant.
  function productLineCode(): string {
    const lines = workspace.value?.productLines ?? [];
    const usual = lines.find(({ code }) => code === 'CORVANE_CRM') ?? lines[0];
    return usual?.code ?? 'CORVANE_CRM';
  }

  function startEdit(passport: VisualPassport): void {
    pageErrorText.value = '';
    updating.restart();
    // Set before the form starts, because the form's stored lookup compares ids with this
    // passport.
    edited.value = passport;
    edit.start(formOfPassport(passport));
  }

  async function save(): Promise<void> {
    const { form } = edit;
    if (!edited.value || updating.busy.value) return;
    const passportName = form.passportName.trim();
    const protagonistPrompt = form.protagonistPrompt.trim();
    if (!passportName || !protagonistPrompt) {
      return showPageError('请填写护照名称与主角外观描述');
    }
    // Sends the whole form, with blank texts as empty strings, so clearing the scene or the
    // supporting role reaches the server as a change.
    await updating.submit({
      id: edited.value.id,
      passportName,
      protagonistPrompt,
      referenceImageMode: form.referenceImageMode,
      sceneLightingPrompt: form.sceneLightingPrompt.trim(),
      supportingRolePrompt: form.supportingRolePrompt.trim(),
      templateStyle: form.templateStyle,
    });
  }
}

/** The passport stands once it is created, also when its pictures do not arrive. */
async function createWithCast({
  files,
  ...body
}: VisualPassportCreate & { files: readonly File[] }): Promise<{
  /**
   * Present only when the passport was created but its avatar upload threw.
   */
  fault?: string;
  passport: VisualPassport;
}> {
  // Outside the try: if creation itself fails, the error goes to the caller, as there is no
  // passport to return.
  const passport = await createVisualPassportApi(body);
  if (files.length === 0) return { passport };
  try {
    return { passport: await uploadPassportAvatarsApi(passport.id, { files }) };
  } catch (error) {
    // Without a definite failure status the upload may have arrived after all, so the text asks
    // the user to check rather than reporting a failure.
    if (definiteFailureStatus(error) === undefined) {
      const fault = `视觉资产护照《${passport.passportName}》已保存，角色头像图片的上传结果未确认，请核对护照上的头像。`;
      return { fault, passport };
    }
    // With an empty fallback the colon is left out along with the missing reason.
    const reason = safeServerMessage(error, '');
    return { fault: `上传角色头像图片失败${reason && `：${reason}`}`, passport };
  }
}
