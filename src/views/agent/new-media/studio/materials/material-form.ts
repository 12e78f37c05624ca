import type { DictSource } from '../../rules/dict-options';
import { findOption } from '../../rules/dict-options';

export const emptyMaterialForm = () => ({
  description: '',
  file: undefined as File | undefined,
  productLineCode: 'CORVANE_CRM',
  title: '',
  usageRole: 'PRODUCT_SHOWCASE',
});

export type MaterialForm = ReturnType<typeof emptyMaterialForm>;

/** What a chosen file brings along: a title unless there is one, and a role that fits it. */
export function withMaterialFile(
  source: DictSource,
  form: Pick<MaterialForm, 'title' | 'usageRole'>,
  file: File,
): Pick<MaterialForm, 'file' | 'title' | 'usageRole'> {
  const behavior =
    findOption(source, 'MATERIAL_USAGE_ROLE', form.usageRole)?.baseBehavior ?? form.usageRole;
  // The first frame of a scene is a picture.
  const misfit = file.type.startsWith('video/') && behavior === 'SCENE_REFERENCE';
  return {
    file,
    title: form.title.trim() ? form.title : file.name.replace(/\.[a-z\d]{2,5}$/i, ''),
    usageRole: misfit ? 'PRODUCT_SHOWCASE' : form.usageRole,
  };
}
