/*
 * Turns the files a user picked into entries for display and then into a selection for upload. The
 * checker names camera photos, applies the attachment rules and marks each entry with either a
 * type or a refusal; `splitSelection` later parts the entries by that mark.
 */
import type { AttachmentSource } from '@/shared/attachment-rules';
import {
  cameraPhotoFileName,
  CAMERA_PHOTO_MIME,
  checkAttachmentFile,
} from '@/shared/attachment-rules';

import type { AttachmentSelection, PickedFile } from './upload-types';

/** A file just picked: refused with a text, or of a known type. */
export interface PickerEntry extends PickedFile {
  id: string;
  refusal?: string;
}

/** Photos come without a name that says anything. */
function nameCameraPhoto(photo: File): File {
  try {
    return new File([photo], cameraPhotoFileName(), { type: photo.type || CAMERA_PHOTO_MIME });
  } catch {
    // A photo that cannot be wrapped anew goes on under the name it came with.
    return photo;
  }
}

/**
 * The counter lives as long as the checker, so ids stay unique over several picks, even when the
 * same file is picked twice.
 */
export function createFileChecker() {
  let lastId = 0;
  return (files: readonly File[], source: AttachmentSource): PickerEntry[] =>
    files.map((picked) => {
      // Renaming comes before the check, which thus sees the new name.
      const file = source === 'camera' ? nameCameraPhoto(picked) : picked;
      const check = checkAttachmentFile(file, source);
      lastId += 1;
      return {
        file,
        id: `pick-${lastId}`,
        source,
        ...(check.ok ? { typeLabel: check.typeLabel } : { refusal: check.reason, typeLabel: '' }),
      };
    });
}

export function splitSelection(entries: readonly PickerEntry[]): AttachmentSelection {
  return {
    accepted: entries
      .filter(({ refusal }) => !refusal)
      .map(({ file, source, typeLabel }) => ({ file, source, typeLabel })),
    rejected: entries.flatMap(({ file, refusal }) =>
      refusal ? [{ name: file.name, reason: refusal }] : [],
    ),
  };
}
