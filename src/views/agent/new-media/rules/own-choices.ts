import type { DictCategory } from '@/api/agent/new-media/dict-options';
import type { FormField } from '@/records/desktop/form-fields';

import type { Workbench } from '../workbench/use-workbench';
import { pickerOptions } from './dict-options';
import { materialOptionLabel } from './materials';

type Choice = Pick<FormField<object>, 'action' | 'label' | 'options'>;

/** A field for one of the tenant's own options, which can be maintained from here */
export function ownOptions(
  { openOptionMaintenance, rights, workspace }: Workbench,
  category: DictCategory,
  { label, value }: { label: string; value: string },
): Choice {
  const onClick = () => openOptionMaintenance(category);
  return {
    action: rights.value.canWrite ? { label: '维护', name: `维护${label}`, onClick } : undefined,
    label,
    options: pickerOptions(workspace.value, category, value),
  };
}

/** A field for materials out of the library, with a way to add one that is not there yet */
export function ownMaterials(
  { workspace }: Workbench,
  ids: readonly string[],
  { label, onUpload, upload }: { label: string; onUpload: () => unknown; upload: string },
): Choice & Pick<FormField<object>, 'wide'> {
  const known = workspace.value?.sourceMaterials ?? [];
  // An archived one stays where it was chosen.
  const archived = ids.filter((id) => !known.some((material) => material.id === id));
  return {
    action: { label: upload, onClick: onUpload },
    label,
    options: [
      ...known.map((material) => ({
        label: materialOptionLabel(workspace.value, material),
        value: material.id,
      })),
      ...archived.map((value) => ({ label: '已归档的素材', value })),
    ],
    wide: true,
  };
}
