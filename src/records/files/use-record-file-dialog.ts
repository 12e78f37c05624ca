/*
 * Holds the state of the dialog in which a record's file is uploaded, downloaded or changed, and
 * turns its confirmation into a request. `open` clears earlier input and sets the action, `choose`
 * takes a file, and `confirm` either downloads or hands a write to the record's files state. That
 * state is fetched through `options.files()` at each step, so lock, permission and page are those
 * of the moment.
 */
import { computed, ref, shallowRef } from 'vue';

import {
  changeRecordFile,
  downloadRecordFile,
  uploadRecordFile,
  type RecordEntity,
  type RecordFile,
} from '@/api/record-files';
import { saveDownloadedFile } from '@/shared/save-downloaded-file';

import { mimeTypeForFilename } from './download-record-attachment';
import { uploadRefusal, type RecordFileAction } from './record-file-rules';
import type { RecordFiles, RecordFileWrite } from './use-record-files';

export type RecordFileDialogState = ReturnType<typeof useRecordFileDialog>;

/** What is asked before a file is uploaded, downloaded or changed: always a reason. */
export function useRecordFileDialog(options: {
  files: () => RecordFiles;
  target: () => { entity: RecordEntity; recordId: string };
}) {
  const action = ref<RecordFileAction>();
  const subject = shallowRef<RecordFile>();
  const chosen = shallowRef<File>();
  const sensitive = ref(false);
  const reason = ref('');

  // A reason made of spaces does not count, and an upload needs a chosen file as well.
  const complete = computed(
    () => reason.value.trim() !== '' && (action.value !== 'UPLOAD' || Boolean(chosen.value)),
  );

  return {
    action,
    cancel,
    choose,
    chosen,
    close,
    complete,
    confirm,
    open,
    reason,
    sensitive,
    subject,
  };

  function open(wanted: RecordFileAction, file?: RecordFile) {
    const { error, locked, mayWrite } = options.files();
    // A download needs no write permission. While the files are locked, nothing opens.
    if (locked.value || (wanted !== 'DOWNLOAD' && !mayWrite.value)) return;
    error.value = '';
    subject.value = file;
    chosen.value = undefined;
    reason.value = '';
    sensitive.value = options.target().entity === 'CONTACT';
    action.value = wanted;
  }

  function close() {
    action.value = undefined;
    chosen.value = undefined;
  }

  /** What was sent goes on, and its request stays in view below the list. */
  function cancel() {
    const { error, pending } = options.files();
    if (!pending.value) error.value = '';
    close();
  }

  function choose(file: File) {
    const { error, locked } = options.files();
    if (locked.value) return;
    // An empty text means the file was accepted. A refused file also removes one chosen before, so
    // `complete` turns false and the earlier file is not sent in its place.
    error.value = uploadRefusal(file);
    chosen.value = error.value ? undefined : file;
  }

  async function confirm() {
    const files = options.files();
    if (files.locked.value || !complete.value) return;
    if (action.value === 'DOWNLOAD') return download(files);
    // Permission is asked again because the page may have been read anew since the dialog opened.
    const write = files.mayWrite.value && prepareWrite(files);
    if (write) await files.write(write);
  }

  function prepareWrite({ page }: RecordFiles): RecordFileWrite | undefined {
    if (!page.value) return undefined;
    const { entity, recordId } = options.target();
    // Version, reason and target are fixed here and captured by `send`, so calling it again
    // repeats the same request; the id alone comes from outside.
    const { baseVersion } = page.value;
    const common = { baseVersion, reason: reason.value.trim() };
    if (action.value === 'UPLOAD') {
      if (!chosen.value) return undefined;
      const upload = { ...common, file: chosen.value, sensitive: sensitive.value };
      return {
        send: (requestId) => uploadRecordFile(entity, recordId, { ...upload, requestId }),
      };
    }
    if (!subject.value || !action.value || action.value === 'DOWNLOAD') return undefined;
    // If the dialog opened on revision 3 and the list now shows 4, then 4 is sent. A file that is
    // no longer on the page keeps the revision it was opened with.
    const { id } = subject.value;
    // The list may have been read again since the dialog opened.
    const { revision } = page.value.items.find((file) => file.id === id) ?? subject.value;
    const change = { ...common, action: action.value, expectedRevision: revision };
    return {
      send: (requestId) => changeRecordFile(entity, recordId, id, { ...change, requestId }),
    };
  }

  async function download({ info, latestRead, work }: RecordFiles) {
    const file = subject.value;
    if (!file) return;
    const { entity, recordId } = options.target();
    // Taken before the request starts: if the list is read again while the bytes are on their way,
    // the answer is dropped and nothing is saved.
    const isLatest = latestRead();
    await work(async (isCurrent) => {
      const bytes = await downloadRecordFile(entity, recordId, file.id, reason.value.trim());
      if (!isCurrent() || !isLatest()) return;
      saveDownloadedFile(
        new Blob([bytes], { type: mimeTypeForFilename(file.filename) }),
        file.filename,
      );
      close();
      info.value = '下载响应已取得，可在访问审计查看理由。';
    });
  }
}
