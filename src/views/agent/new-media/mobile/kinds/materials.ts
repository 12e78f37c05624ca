/*
 * Shows the source materials of the workspace as a phone list. The steps and their handling come
 * from useMaterialSteps and are passed on, with archiving marked as dangerous on the way. File,
 * role and uploader are worded by shared helpers, so the card and the facts say the same.
 */
import type { SourceMaterial } from '@/api/agent/new-media/content';

import { materialRoleLabel } from '../../rules/dict-options';
import { displayPersonName } from '../../rules/person-name';
import { materialDescription, materialFacts } from '../../studio/materials/material-texts';
import { useMaterialSteps } from '../../studio/materials/use-material-steps';
import type { Workbench } from '../../workbench/use-workbench';
import { DANGER } from './media-kind';
import type { MediaKind } from './media-kind';

export function useMaterials(workbench: Workbench): MediaKind<SourceMaterial> {
  const { workspace } = workbench;
  const { act, actions } = useMaterialSteps(workbench);

  // Any type other than 'VIDEO' is named as a picture, so a third type would need a case of its
  // own.
  const fileOf = (material: SourceMaterial) =>
    `${material.materialType === 'VIDEO' ? '视频' : '图片'} · ${materialFacts(material)}`;
  const roleOf = ({ usageRole }: SourceMaterial) => materialRoleLabel(workspace.value, usageRole);
  const uploaderOf = ({ createdBy }: SourceMaterial) => displayPersonName(createdBy) || '—';

  return {
    act,
    // The archive step is copied rather than changed, which leaves the objects held by
    // useMaterialSteps as they were. The material itself plays no part: the same steps are offered
    // for each one.
    actions: () =>
      actions.value.map((action) => (action.key === 'archive' ? { ...action, ...DANGER } : action)),
    card: (material) => ({
      fields: [
        { label: '文件', value: fileOf(material) },
        { label: '角色', value: roleOf(material) },
        { label: '产品线', value: material.productLineName },
        { label: '上传人', value: uploaderOf(material) },
      ],
      tags: [],
      title: material.title,
    }),
    emptyText: '上传产品界面截图、场景首帧或操作录屏，生成成品包时会一并用上。',
    // One group without a title is enough here; the longer texts take the full width.
    facts: (material) => [
      {
        fields: [
          { label: '产品线', value: material.productLineName },
          { label: '上传人', value: uploaderOf(material) },
          { label: '参演角色', value: roleOf(material), wide: true },
          { label: '文件', value: fileOf(material), wide: true },
          { label: '画面说明', value: materialDescription(material), wide: true },
        ],
      },
    ],
    noun: '素材',
    records: () => workspace.value?.sourceMaterials ?? [],
  };
}
