/*
 * Joins a follow-up form to its service, so that a lost answer can be cleared up instead of being
 * sent blindly again. Submitting builds a draft from the typed model and posts it under the form's
 * request id; verifying asks for the receipt of that id. The two share the subject of the last
 * send, and a record that verifying finds is handed back to the form through a getter.
 */
import {
  createFollowUpApi,
  getFollowUpReceiptApi,
  pageFollowUpSubjectsApi,
  type FollowUpRecord,
  type FollowUpSubjectRef,
} from '@/api/sales/follow-up-operations';
import {
  readRequestReceipt,
  RecordClosed,
  RequestReceiptMismatch,
} from '@/api/failures/write-outcome';
import { useMobileForm } from '@/components/mobile/form';

import { followUpDraft, type FollowUpFormModel } from './follow-up-draft';

/** Writes one follow-up, once, however often the connection fails on the way. */
export function useFollowUpWrite(options: {
  formName: string;
  model: FollowUpFormModel;
  onSaved: (followUp: FollowUpRecord) => void;
  ownerUserId: () => string;
  subject: () => FollowUpSubjectRef;
}) {
  const { formName, model, onSaved } = options;
  let sentFor: FollowUpSubjectRef | undefined;
  let found: FollowUpRecord | undefined;

  return useMobileForm<FollowUpRecord>({
    fields: {
      content: { label: '跟进内容' },
      occurredAt: { label: '发生时间' },
      nextContactAt: { label: '下次联系时间' },
      attachmentReason: { label: '附件理由' },
    },
    formName,
    found: () => found,
    kind: 'create',
    model,
    async onConflict() {
      // Looks for this one subject among those that can be written to; a total of zero means that
      // it takes no more follow-ups.
      const { total } = await pageFollowUpSubjectsApi({ ...options.subject(), canWrite: true });
      if (total === 0) throw new RecordClosed();
    },
    onSaved,
    reusedRequestIsUnknown: true,
    subject: () => '写跟进',
    submit,
    verify,
    verifyCopy: {
      notSaved: '已核对：跟进没有记录。已填写的内容仍在，确认后可以重新提交。',
      saved: '已核对：跟进已记录。无需重新提交。',
      verifying: '正在核对刚才提交的跟进是否已记录。',
    },
  });

  function submit({ requestId }: { requestId: string }) {
    // Kept for verify, because the getter may answer with another subject by then.
    sentFor = options.subject();
    const draft = followUpDraft(model, sentFor, options.ownerUserId());
    return createFollowUpApi({ ...draft, requestId });
  }

  async function verify({ requestId }: { requestId: string }) {
    const receipt = await getFollowUpReceiptApi(requestId);
    const record = readRequestReceipt(receipt, requestId, ({ id }) => id);
    if (!record) return 'not-saved';
    const { subjectId, subjectType } = record;
    // If nothing was sent from here, the first comparison already fails, so the second may read
    // sentFor without a guard.
    if (subjectId !== sentFor?.subjectId || subjectType !== sentFor.subjectType) {
      throw new RequestReceiptMismatch();
    }
    found = record;
    return 'saved';
  }
}
