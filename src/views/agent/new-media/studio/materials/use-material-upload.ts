/*
 * Takes a file into the material library and, if the upload was started from another form, ticks
 * the new material there. Opening remembers that form, choosing a file fills in title and role,
 * and uploading sends it all. The new id is added to the remembered form only after the reload.
 */
import type { SourceMaterial } from '@/api/agent/new-media/content';
import { filledTexts } from '@/api/agent/new-media/media-request';
import { uploadSourceMaterialApi } from '@/api/agent/new-media/materials';
import type { SourceMaterialUpload } from '@/api/agent/new-media/materials';

import { activeOptions } from '../../rules/dict-options';
import type { Workbench } from '../../workbench/use-workbench';
import { useWorkbenchAction } from '../../workbench/use-workbench-action';
import { useWorkbenchForm } from '../../workbench/use-workbench-form';
import { emptyMaterialForm, withMaterialFile } from './material-form';

/** Where an upload was started, and with that where the material is chosen afterwards */
type MaterialUploadMode = 'brief' | 'drawer' | 'standalone' | 'studio';

/** A form that chooses among the materials */
interface MaterialChooser {
  productLineCode?: string;
  sourceMaterialIds: readonly string[];
}

export type MaterialUpload = ReturnType<typeof useMaterialUpload>;

/** A picture or recording on its way into the library */
export function useMaterialUpload(
  workbench: Workbench,
  choosers: Readonly<
    Record<Exclude<MaterialUploadMode, 'standalone'>, () => MaterialChooser | undefined>
  >,
) {
  const { pageErrorText, showPageError, workspace } = workbench;
  const fields = useWorkbenchForm(workbench, { empty: emptyMaterialForm });
  const { form } = fields;
  // Set at each opening and kept after the dialog has shut, because the message and the ticking
  // come later and still need it.
  let chooser: MaterialChooser | undefined;

  const uploading = useWorkbenchAction(workbench, {
    done: ({ materialType, title }: SourceMaterial) =>
      `多模态${materialType === 'VIDEO' ? '视频' : '图片'}素材《${title}》已上传入库${chooser ? '并自动勾选关联' : ''}！`,
    fallback: '上传图片/视频素材失败',
    // Not done in onSaved: ownMaterials labels an id that the workspace does not list as archived.
    // The set keeps an id from being there twice: a and b with b added stay two, with c they
    // become three.
    onReloaded({ id }) {
      if (!chooser) return;
      chooser.sourceMaterialIds = [...new Set([...chooser.sourceMaterialIds, id])];
    },
    onSaved: fields.shut,
    send: (upload: SourceMaterialUpload) => uploadSourceMaterialApi(upload),
  });
  workbench.join({
    optionSaved({ dictCategory, optionCode }, isNew) {
      // The role of an upload is changed only while its dialog is open, and only by an option that
      // was just added.
      if (dictCategory === 'MATERIAL_USAGE_ROLE' && isNew && fields.open.value) {
        form.usageRole = optionCode;
      }
    },
  });

  return {
    // Written into the existing form object, so that whoever holds it sees the change.
    // withMaterialFile needs the form as it was before, to tell a typed title from that of the
    // earlier file.
    chooseMaterialFile: (file: File) =>
      Object.assign(form, withMaterialFile(workspace.value, form, file)),
    close: fields.close,
    form,
    open: fields.open,
    openMaterialUpload,
    saving: uploading,
    uploadMaterial,
  };

  function openMaterialUpload(mode: MaterialUploadMode): void {
    pageErrorText.value = '';
    uploading.restart();
    // The form is asked for at this moment, not when this is set up; it may give undefined, and
    // then nothing is ticked later.
    chooser = mode === 'standalone' ? undefined : choosers[mode]();
    const [firstLine] = workspace.value?.productLines ?? [];
    const [role] = activeOptions(workspace.value, 'MATERIAL_USAGE_ROLE');
    // The line of the asking form comes first, then the tenant's first line, then the one left in
    // the form. A chooser without a line and a workspace without lines thus keep the last one.
    fields.start({
      productLineCode: chooser?.productLineCode ?? firstLine?.code ?? form.productLineCode,
      usageRole: role?.optionCode ?? 'PRODUCT_SHOWCASE',
    });
  }

  async function uploadMaterial(): Promise<void> {
    const { description, file, productLineCode, title, usageRole } = form;
    if (uploading.busy.value) return;
    // The fault marks the field itself, and the page error says which kinds of file are possible.
    // Nothing is sent.
    if (!file) {
      uploading.blame({ file: '请选择素材文件' });
      return showPageError('请先选择要上传的图片（PNG/JPG/WebP）或视频（MP4/MOV/WebM）素材文件');
    }
    await uploading.submit({
      file,
      productLineCode,
      usageRole,
      ...filledTexts({ description, title }),
    });
  }
}
