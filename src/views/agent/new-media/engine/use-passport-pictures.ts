import {
  getPassportAvatarApi,
  getPassportReferenceImageApi,
} from '@/api/agent/new-media/passports';
import type { CharacterAvatar, VisualPassport } from '@/api/agent/new-media/passports';

import { usePictures } from '../workbench/use-pictures';
import type { Workbench } from '../workbench/use-workbench';
import { avatarPreviewKey } from './passport-texts';

export type PassportPictures = ReturnType<typeof usePassportPictures>;

/** The pictures of all passports: their scenes, their faces, and those that are being uploaded */
export function usePassportPictures(workbench: Workbench) {
  const references = usePictures(workbench);
  const avatars = usePictures(workbench);
  const previews = usePictures(workbench);

  return { avatars, avatarUrl, fetchAvatars, previews, references, showReference };

  function showReference(passportId: string): Promise<void> {
    const read = () => getPassportReferenceImageApi(passportId);
    return references.fetch(passportId, read, 'image/jpeg');
  }

  /** Those that are not at hand yet, of one passport or of all; `anew`: also where a slot has another face. */
  async function fetchAvatars(
    passports: readonly VisualPassport[] = workbench.workspace.value?.visualPassports ?? [],
    anew = false,
  ): Promise<void> {
    await Promise.all(
      passports.flatMap(({ characterAvatars, id }) =>
        characterAvatars.map(async ({ avatarMime, previewDataUrl, slotNo }) => {
          const key = avatarPreviewKey(id, slotNo);
          if (previewDataUrl || (avatars.urls.has(key) && !anew)) return;
          const read = () => getPassportAvatarApi(id, slotNo);
          await avatars.fetch(key, read, avatarMime || 'image/png');
        }),
      ),
    );
  }

  /** A file on its way up hides the face that it replaces. */
  function avatarUrl(passportId: string, slotNo: number, avatar?: CharacterAvatar) {
    const key = avatarPreviewKey(passportId, slotNo);
    return (
      previews.urls.get(key) ??
      (avatar && (avatar.previewDataUrl || avatars.urls.get(key))) ??
      undefined
    );
  }
}
