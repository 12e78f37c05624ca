/*
 * Collects files chosen before their record exists and gives each an id by which it can be
 * removed. A new choice is added behind the earlier ones.
 */
import { shallowRef } from 'vue';

import type { AttachmentSelection, PickedFile } from '@/components/mobile/upload';

interface PendingAttachment extends PickedFile {
  id: string;
}

export type PendingAttachments = ReturnType<typeof usePendingAttachments>;

/** Files chosen for a record that does not exist yet. */
export function usePendingAttachments() {
  const files = shallowRef<readonly PendingAttachment[]>([]);
  /** Those refused in the latest choice */
  const rejected = shallowRef<AttachmentSelection['rejected']>([]);
  // Not reset by `clear`, so an id is not given twice: after pending-2 comes pending-3, even if
  // both earlier files were removed.
  let last = 0;

  return {
    add(selection: AttachmentSelection) {
      const accepted = selection.accepted.map((picked) => ({ ...picked, id: `pending-${++last}` }));
      // A new array is assigned because a shallow ref does not notice a push.
      files.value = [...files.value, ...accepted];
      rejected.value = selection.rejected;
    },
    clear() {
      files.value = [];
    },
    files,
    rejected,
    remove(id: string) {
      files.value = files.value.filter((file) => file.id !== id);
    },
  };
}
