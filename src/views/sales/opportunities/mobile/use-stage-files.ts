/*
 * Holds the attachments of one opportunity and carries picked files into the evidence slots of the
 * stage form. pick notes the slot and opens the chooser, take checks the reason and queues the
 * file, and the receipt of the upload writes the file id into the model and reads the list again.
 * Requests are tied to slots in a map, so a file lands where it was picked for even if another
 * slot is picked meanwhile. Downloads use the same reason and share the failure text with the
 * drafts.
 */
import { computed, onBeforeUnmount, ref, shallowRef } from 'vue';

import { describeMobileReadFailure } from '@/api/failures/mobile-failure';
import { getAllRecordFiles, type RecordFile } from '@/api/record-files';
import type { CrmRequestConfig } from '@/api/request';
import { STAGE_FILE_SLOT_LABELS } from '@/api/sales/stage-gate-rules';
import type { StageFileSlot } from '@/api/sales/stage-gates';
import { message } from '@/components/controls';
import type { AttachmentSelection } from '@/components/mobile/upload';
import { downloadRecordAttachment } from '@/records/files/download-record-attachment';
import { useRecordUpload } from '@/records/files/use-record-upload';

import { stageChoiceTitle, type StageFormModel } from './stage-form';

export type StageFiles = ReturnType<typeof useStageFiles>;

/** The opportunity's attachments, and how they get into the evidence of a stage. */
export function useStageFiles(model: StageFormModel, opportunityId: string) {
  const files = shallowRef<readonly RecordFile[]>([]);
  /** Why a download or a draft failed */
  const failure = ref('');
  const warning = ref('');
  const downloading = ref('');
  const picking = ref(false);
  let pickedFor: StageFileSlot | undefined;
  const slotOf = new Map<string, StageFileSlot>();

  const queue = useRecordUpload({
    onReceipt(requestId, fileId) {
      const slot = slotOf.get(requestId);
      // The id is set before the list is read again, so a failing read does not lose it.
      if (slot) model[slot] = fileId;
      void reread();
    },
    onSettled({ failed, unknown }) {
      if (failed + unknown === 0) return;
      const text = '有附件未上传，可在附件区重试或核对；已上传的附件已保存到商机附件中。';
      void message.warning(text, 8);
    },
    target: () => ({ entity: 'OPPORTUNITY', recordId: opportunityId }),
  });
  onBeforeUnmount(queue.dispose);

  return {
    byId: computed(() => new Map(files.value.map((file) => [file.id, file]))),
    download,
    downloading,
    failure,
    files,
    pick,
    picking,
    queue,
    read,
    reread,
    take,
    warning,
  };

  async function read(config?: CrmRequestConfig): Promise<void> {
    const { items } = await getAllRecordFiles('OPPORTUNITY', opportunityId, config);
    // Attachments in other states are left out, so byId does not find them.
    files.value = items.filter(({ state }) => state === 'ACTIVE');
  }

  /** Known files stay when they cannot be read again. */
  function reread(): Promise<void> {
    return read().catch(() => undefined);
  }

  function pick(slot: StageFileSlot) {
    pickedFor = slot;
    // A reason the user has typed, or one set by an earlier pick, stays.
    if (!model.attachmentReason.trim()) {
      model.attachmentReason = `推进到${stageChoiceTitle(model.stage)}的${STAGE_FILE_SLOT_LABELS[slot]}`;
    }
    picking.value = true;
  }

  /** One file for one slot. */
  function take({ accepted, rejected }: AttachmentSelection) {
    warning.value = rejected.map(({ name, reason }) => `${name}：${reason}`).join(' ');
    const [file] = accepted;
    if (!file || !pickedFor) return;
    const reason = model.attachmentReason.trim();
    // The limit counts the trimmed text: 500 characters pass, 501 do not.
    if (!reason || reason.length > 500) {
      warning.value = '请先填写附件理由（最多500字），再上传附件。';
      return;
    }
    // The ids before and after are compared to find the new request: with a and b queued and c
    // added, only c is tied to the slot.
    const before = new Set(queue.items.value.map(({ id }) => id));
    const result = queue.enqueue([file], { reason, sensitive: false });
    if (result.status === 'failed') warning.value = result.message;
    for (const { id, requestId } of queue.items.value) {
      if (!before.has(id)) slotOf.set(requestId, pickedFor);
    }
  }

  async function download(fileId: string, filename = '商机阶段文档'): Promise<void> {
    // One download at a time; downloading holds the file id until it ends, and a failure frees it
    // too.
    if (!fileId || downloading.value) return;
    downloading.value = fileId;
    failure.value = '';
    try {
      await downloadRecordAttachment({
        entity: 'OPPORTUNITY',
        fileId,
        filename: files.value.find(({ id }) => id === fileId)?.filename ?? filename,
        reason: model.attachmentReason.trim() || '商机阶段推进核对并下载发送给客户',
        recordId: opportunityId,
      });
    } catch (error) {
      failure.value = describeMobileReadFailure(error).message;
    } finally {
      downloading.value = '';
    }
  }
}
