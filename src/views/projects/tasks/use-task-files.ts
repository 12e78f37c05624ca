/*
 * Lists, uploads, removes and downloads the files of one task. A chosen file is checked first and
 * held until it is uploaded or cleared. Uploads and removals go through the annex, which reads the
 * list again after a confirmed write and uses the test given with each write to settle an
 * unconfirmed one. Downloads change nothing on the task and run as plain reads of the page.
 */
import { computed, ref, shallowRef } from 'vue';

import {
  deleteTaskAttachmentApi,
  downloadTaskAttachmentApi,
  listTaskAttachmentsApi,
  uploadTaskAttachmentApi,
} from '@/api/projects/project-tasks';
import type { ProjectTaskAttachment } from '@/api/projects/project-tasks';
import { ask } from '@/components/desktop/confirm';
import type { PageWork } from '@/records/desktop/use-page-work';
import { toldAs } from '@/records/desktop/use-record-look';
import { checkAttachmentFile, RECORD_FILE_MAX_BYTES } from '@/shared/attachment-rules';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import { useTaskAnnex } from './use-task-annex';

/** The files that come of a task */
export function useTaskFiles(work: PageWork) {
  const annex = useTaskAnnex({ read: listTaskAttachmentsApi, work });
  const { open, row } = annex;
  const file = shallowRef<File>();
  /** What is wrong with the chosen file */
  const fault = ref('');

  return {
    ...annex,
    choose,
    clear,
    dirty: computed(() => open.value && file.value !== undefined),
    download,
    fault,
    file,
    remove,
    upload,
  };

  function clear() {
    // Returned in place of the annex's own clear, so the chosen file and its fault go together
    // with the list.
    annex.clear();
    choose(undefined);
  }

  function choose(chosen: File | undefined) {
    // The fault is set first because the next line depends on it. A refused file is not kept, so
    // upload finds nothing to send while the reason stays visible.
    fault.value = chosen ? faultOf(chosen) : '';
    file.value = fault.value ? undefined : chosen;
  }

  async function upload(): Promise<void> {
    // Held for the whole upload, so choosing another file meanwhile does not change what is sent
    // or looked for.
    const chosen = file.value;
    if (!chosen) return;
    const { name, size } = chosen;
    const sent = await annex.write((current) => uploadTaskAttachmentApi(current, chosen), {
      done: '附件已上传。',
      // The upload is recognised by name, size and an id that was not there before. An older
      // plan.pdf of the same size is therefore not mistaken for the new one.
      shows: (before, after) =>
        after.some(
          (one) => one.filename === name && one.size === size && !before.some(isSame(one)),
        ),
    });
    if (sent) choose(undefined);
  }

  async function remove(attachment: ProjectTaskAttachment): Promise<void> {
    const before = row.value;
    const agreed = await ask('确定移除该附件？', undefined, { danger: true });
    // Row objects are compared by identity, so a reread during the question also cancels the
    // removal.
    if (!agreed || row.value !== before) return;
    await annex.write((current) => deleteTaskAttachmentApi(current, attachment.id), {
      done: '附件已移除。',
      shows: (_, after) => !after.some(isSame(attachment)),
    });
  }

  async function download({ filename, id }: ProjectTaskAttachment): Promise<void> {
    // A download does not start while other work is running.
    if (work.busy.value) return;
    await work.read(async (isCurrent) => {
      const bytes = await downloadTaskAttachmentApi(id).catch(
        toldAs('附件下载失败，请核对最新状态和访问权限。'),
      );
      const type = 'application/octet-stream';
      // Bytes that arrive after the user has moved on are dropped instead of being saved.
      if (isCurrent()) saveDownloadedFile(new Blob([bytes], { type }), filename);
    });
  }
}

function faultOf(file: File): string {
  // A file of exactly the limit passes. The message spells the limit out, so it has to change
  // together with the constant.
  if (file.size > RECORD_FILE_MAX_BYTES) return '附件不能超过10MiB。';
  const check = checkAttachmentFile(file, 'file');
  return check.ok ? '' : check.reason;
}

const isSame =
  ({ id }: ProjectTaskAttachment) =>
  (other: ProjectTaskAttachment) =>
    other.id === id;
