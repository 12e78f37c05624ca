/*
 * Sends the move of an opportunity to its next stage and finds out how it ended when the answer is
 * unclear. The record read last supplies the expected stage and update time, and submit remembers
 * what it sent so that verify can compare it with a fresh read. A conflict replaces the record,
 * which in turn makes the watcher correct a chosen stage that is no longer available.
 */
import { shallowRef, watch } from 'vue';

import {
  getOpportunityRecordApi,
  type Opportunity,
  type OpportunityRecord,
  type OpportunityStage,
} from '@/api/sales/opportunity-records';
import { RecordClosed } from '@/api/failures/write-outcome';
import { emptyStageEvidence } from '@/api/sales/stage-gate-rules';
import {
  changeOpportunityStageApi,
  listOpportunityStageHistoryApi,
  type StageEvidence,
} from '@/api/sales/stage-gates';
import type { FormVerifyResult, MobileFormOptions } from '@/components/mobile/form';

import type { StageFormModel } from './stage-form';

/** The change of a stage; it has no request id, so the opportunity itself tells its outcome. */
export function useStageWrite(
  model: StageFormModel,
  opened: OpportunityRecord,
  selfId: () => string,
) {
  const record = shallowRef(opened);
  const { id } = opened.opportunity;
  let sent: undefined | { stage: OpportunityStage; updatedAt: string };
  /** As it stands when it was found to have been moved. */
  let moved = opened.opportunity;
  const read = () => getOpportunityRecordApi(id);

  // Keeps the chosen stage among those that can follow; otherwise the first of them is taken, or
  // '' if there are none. It is not immediate, so the stage the model starts with is checked at
  // the first change.
  watch([record, () => model.stage], () => {
    const { availableStages } = record.value;
    if (!model.stage || !availableStages.includes(model.stage)) {
      model.stage = availableStages[0] ?? '';
    }
  });

  const options: Pick<
    MobileFormOptions<Opportunity>,
    'onConflict' | 'submit' | 'unknownOnUnavailable' | 'verify' | 'verifyCopy'
  > = {
    async onConflict() {
      record.value = await readOpen();
    },
    async submit() {
      const { stage } = model;
      if (!stage) throw new Error('没有选择下一阶段');
      const { opportunity } = record.value;
      // Set before the request goes out, because verify needs it even if the call fails.
      sent = { stage, updatedAt: opportunity.updatedAt };
      await changeOpportunityStageApi(id, {
        changedByUserId: selfId(),
        evidence: evidenceOf(model),
        expectedStage: opportunity.stage,
        expectedUpdatedAt: opportunity.updatedAt,
        reason: model.reason.trim(),
        stage,
      });
      return opportunity;
    },
    unknownOnUnavailable: true,
    async verify(): Promise<FormVerifyResult> {
      const now = await read();
      const [latest] = sent ? await listOpportunityStageHistoryApi(id) : [];
      // A matching stage alone could be another user's work, so the first history entry must be
      // the user's own too.
      const own = latest?.changedByUserId === selfId();
      if (sent && own && now.opportunity.stage === sent.stage) {
        // The form stays as it was sent: nothing in it was changed since.
        moved = now.opportunity;
        return 'saved';
      }
      // A newer state is taken over so that the next submit expects it; without edit rights the
      // old record stays.
      if (now.canEdit && now.opportunity.updatedAt !== sent?.updatedAt) record.value = now;
      return 'not-saved';
    },
    verifyCopy: {
      notSaved: '已核对：您的推进没有保存。已填写的内容仍在，请核对当前阶段后再提交。',
      saved: '已核对：阶段已推进。无需重新提交。',
      verifying: '正在读取这个商机的最新阶段。',
    },
  };

  return { moved: () => moved, options, readOpen, record, reached: () => sent?.stage };

  /** The opportunity as it is now; one that has ended, or is somebody else's, leaves the form alone. */
  async function readOpen(): Promise<OpportunityRecord> {
    const fresh = await read();
    if (!fresh.canEdit) throw new RecordClosed();
    return fresh;
  }
}

function evidenceOf(model: StageFormModel): StageEvidence {
  // Picks just the evidence fields, which keeps attachmentReason and reason out of the evidence.
  const names = Object.keys(emptyStageEvidence()) as (keyof StageEvidence)[];
  return Object.fromEntries(names.map((name) => [name, model[name]])) as unknown as StageEvidence;
}
