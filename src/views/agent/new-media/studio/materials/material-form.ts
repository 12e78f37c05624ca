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

const titleOf = ({ name }: File) => name.replace(/\.[a-z\d]{2,5}$/i, '');

/** What a chosen file brings along: a title unless somebody typed one, and a role that fits it. */
export function withMaterialFile(
  source: DictSource,
  form: Pick<MaterialForm, 'file' | 'title' | 'usageRole'>,
  file: File,
): Pick<MaterialForm, 'file' | 'title' | 'usageRole'> {
  const behavior =
    findOption(source, 'MATERIAL_USAGE_ROLE', form.usageRole)?.baseBehavior ?? form.usageRole;
  // That of the file before goes with it.
  const isTyped = form.title.trim() && form.title !== (form.file && titleOf(form.file));
  // The first frame of a scene is a picture.
  const misfit = file.type.startsWith('video/') && behavior === 'SCENE_REFERENCE';
  return {
    file,
    title: isTyped ? form.title : titleOf(file),
    usageRole: misfit ? 'PRODUCT_SHOWCASE' : form.usageRole,
  };
}
