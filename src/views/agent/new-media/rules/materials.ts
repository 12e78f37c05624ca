/*
 * Words the size and the name of a material for display, taking the role's name from the options
 * in force.
 */
import type { SourceMaterial } from '@/api/agent/new-media/content';

import { findOption } from './dict-options';
import type { DictSource } from './dict-options';

/** From 1 MB on in MB, with so many decimals */
export function formatFileSize(bytes: null | number | undefined, decimals = 1): string {
  // Null, zero, negative and non-finite sizes all read as 0 KB.
  if (!bytes || !Number.isFinite(bytes) || bytes <= 0) return '0 KB';
  const mega = 1024 * 1024;
  // Below 1 MB the size is rounded to whole KB but never to 0: 10 bytes give 1 KB, and 1,536 bytes
  // give 2 KB.
  return bytes >= mega
    ? `${(bytes / mega).toFixed(decimals)} MB`
    : `${Math.max(1, Math.round(bytes / 1024))} KB`;
}

const SHORT_ROLES: Readonly<Record<string, string>> = {
  B_ROLL_FOOTAGE: '实拍空镜',
  SCENE_REFERENCE: '首帧锁景',
};

/** How a material is called in the pickers */
export function materialOptionLabel(
  source: DictSource,
  material: Pick<SourceMaterial, 'fileSizeBytes' | 'materialType' | 'title' | 'usageRole'>,
): string {
  const { fileSizeBytes, materialType, title, usageRole } = material;
  const option = findOption(source, 'MATERIAL_USAGE_ROLE', usageRole)?.optionLabel;
  // Keeps what precedes the first bracket, full-width or plain. If nothing is left or there is no
  // option, the short role is used.
  const role = option?.split(/[（(]/)[0] || SHORT_ROLES[usageRole] || '产品演示';
  const kind = materialType === 'VIDEO' ? '录屏/视频' : '截图/图片';
  return `${kind} · ${title}（${role}，${formatFileSize(fileSizeBytes)}）`;
}
