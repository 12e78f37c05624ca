/*
 * Holds the wording for visual passports and their avatars, together with the choices offered in
 * their form. The functions depend on their arguments alone and keep no state. avatarFacts and
 * castText take the size from the same helper, so it reads alike in both.
 */
import type {
  CharacterAvatar,
  ReferenceImageMode,
  VisualPassport,
} from '@/api/agent/new-media/passports';

/** The built-in picture that stands for an avatar until one is uploaded */
const PLACEHOLDER = '内置默认示意头像.png';

/**
 * MIME types and extensions side by side, in the comma-separated form that the accept attribute of
 * a file input takes.
 */
export const PICTURE_TYPES = 'image/png,image/jpeg,image/webp,.png,.jpg,.jpeg,.webp';

/**
 * The record type demands a label for each mode. The character card is not among them;
 * passportFields adds it where a passport already has it.
 */
export const MODE_LABELS: Readonly<Record<ReferenceImageMode, string>> = {
  SCENE_ENVIRONMENT: '无人物环境锁景 + 文本角色锁脸（推荐通用模式）',
  MULTI_AVATAR_CAST:
    '上传 2-3 张自定义角色头像图片作为参演角色（推荐搭配阿里 HappyHorse / Wan 2.7）',
  TEXT_ONLY: '纯文本角色与千字场景设定锚点',
};

export const TEMPLATE_CHOICES = [
  { label: '模板 1 · 短剧剧情反转风', value: 'SHORT_DRAMA_REVERSAL' as const },
  { label: '模板 2 · 职场实景 + 产品微演示风', value: 'WORKPLACE_RESTRAINED_DEMO' as const },
];

/** How a passport keeps the faces */
export function passportModeLabel(
  passport: Pick<VisualPassport, 'characterAvatars' | 'hasReferenceImage' | 'referenceImageMode'>,
): string {
  const { characterAvatars, hasReferenceImage, referenceImageMode } = passport;
  const { length } = characterAvatars;
  // Tested first, so two avatars count as a cast even under SCENE_ENVIRONMENT, and
  // MULTI_AVATAR_CAST without avatars still reads 0张头像.
  if (referenceImageMode === 'MULTI_AVATAR_CAST' || length >= 2) {
    return `多角色头像锁脸（${length}张头像）`;
  }
  // Past this line a picture exists and the mode is not text only, so just the two picture labels
  // are left.
  if (!hasReferenceImage || referenceImageMode === 'TEXT_ONLY') return '纯文本角色与千字场景锁脸';
  return referenceImageMode === 'PORTRAIT_CHARACTER_CARD'
    ? '角色定妆卡（自动切文本锁脸防肖像拦截）'
    : '无人物锁景参考图 + 文本锁脸';
}

/**
 * Both measures are needed; if one is absent or 0 the result is an empty string, which callers
 * test as false.
 */
const sizeOf = ({ heightPx, widthPx }: CharacterAvatar) =>
  widthPx && heightPx ? `${widthPx}×${heightPx}` : '';

/** Below an avatar: its file, unless it is the built-in one, and its size */
export function avatarFacts(avatar: CharacterAvatar): string {
  const { originalFilename } = avatar;
  // The separator belongs to the file name, so leaving the name out leaves no stray dot. A file
  // gong.png without a size reads 'gong.png · 头像已就绪'.
  const own = originalFilename && originalFilename !== PLACEHOLDER ? `${originalFilename} · ` : '';
  return `${own}${sizeOf(avatar) || '头像已就绪'}`;
}

export function castText(avatars: readonly CharacterAvatar[]): string {
  return avatars
    .map((avatar) => {
      const size = sizeOf(avatar);
      const file = avatar.originalFilename || '已上传';
      // An empty size yields an empty string here, which drops its separator too.
      return `#${avatar.slotNo} ${avatar.roleLabel}（${file}${size && ` · ${size}`}）`;
    })
    .join('；');
}

/**
 * Slot numbers repeat from passport to passport, so the passport's id has to be part of the key.
 */
export const avatarPreviewKey = (passportId: string, slotNo: number) => `${passportId}:${slotNo}`;
