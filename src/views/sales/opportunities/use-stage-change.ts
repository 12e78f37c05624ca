/*
 * Keeps the draft of a stage change: target, reason and evidence, along with the settings, files
 * and contracts they are judged against. `start` loads these and preselects a stage, `message`
 * tells what is still lacking, and `send` hands the draft in together with the stage and time of
 * the record it was based on. The draft follows the record: when a fresh one no longer offers the
 * chosen stage, another is chosen.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';
import type { Ref } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import type { OpportunityRecord, OpportunityStage } from '@/api/sales/opportunity-records';
import { validateStageChange } from '@/api/sales/opportunity-rules';
import { emptyStageEvidence } from '@/api/sales/stage-gate-rules';
import {
  changeOpportunityStageApi,
  getStageGateSettingsApi,
  listApprovedContractsApi,
  listStageFilesApi,
} from '@/api/sales/stage-gates';
import type { ApprovedContract, StageFile, StageGateSettings } from '@/api/sales/stage-gates';

import { stageEvidenceMessage } from './stage-evidence-message';

export type StageChangeDraft = ReturnType<typeof useStageChange>;

/** The next stage of one opportunity with what is handed in for it. */
export function useStageChange(options: {
  record: Readonly<Ref<OpportunityRecord | undefined>>;
  selfId: () => string;
  /** The confirmation is outdated: something else would be sent by now. */
  onChanged: () => void;
}) {
  const { onChanged, record, selfId } = options;
  const target = ref<'' | OpportunityStage>('');
  const reason = ref('');
  const evidence = reactive(emptyStageEvidence());
  const gates = shallowRef<StageGateSettings>();
  const files = shallowRef<readonly StageFile[]>([]);
  const contracts = shallowRef<readonly ApprovedContract[]>([]);

  /** What keeps the stage from being entered. */
  const message = computed(
    () =>
      validateStageChange(record.value, target.value, reason.value) ||
      stageEvidenceMessage(target.value, evidence, gates.value),
  );

  // Runs within the assignment itself, so no moment is left in which a changed draft still counts
  // as confirmed. `evidence` is reactive, so a change to one of its fields counts too.
  watch([target, reason, evidence], onChanged, { flush: 'sync' });
  // Somebody else may have moved the opportunity on. Where nothing can follow, the typed text stays in view.
  watch(record, (fresh) => {
    if (!fresh || !target.value || fresh.availableStages.includes(target.value)) return;
    // With NEGOTIATION chosen and WON and LOST now on offer, the target becomes WON. With an empty
    // list the fallback is the target itself.
    target.value = fresh.availableStages[0] ?? target.value;
  });

  return {
    clear,
    contracts,
    evidence,
    files,
    gates,
    message,
    readFiles,
    reason,
    send,
    start,
    target,
  };

  function clear() {
    target.value = '';
    reason.value = '';
    // Filled in place, because the watcher and the users of the returned object hold on to this
    // very object.
    Object.assign(evidence, emptyStageEvidence());
    gates.value = undefined;
    files.value = [];
    contracts.value = [];
  }

  async function start(
    { availableStages, opportunity }: OpportunityRecord,
    isCurrent: () => boolean,
  ) {
    // Nothing is stored until all three have answered. If one fails, the whole start fails and no
    // half-filled dialog is left.
    const [asked, found, approved] = await Promise.all([
      getStageGateSettingsApi(),
      listStageFilesApi(opportunity.id),
      listApprovedContractsApi(opportunity.id),
    ]);
    // The answers may arrive after the caller has moved on; they must not fill the draft of
    // another opportunity.
    if (!isCurrent()) return;
    gates.value = asked;
    files.value = found;
    contracts.value = approved;
    target.value = availableStages[0] ?? '';
  }

  async function readFiles(opportunityId: string, isCurrent: () => boolean) {
    const found = await listStageFilesApi(opportunityId);
    if (isCurrent()) files.value = found;
  }

  async function send(): Promise<void> {
    const opportunity = record.value?.opportunity;
    if (!opportunity || !target.value) return;
    try {
      // The stage and the update time come from the record as it was read, which lets the service
      // notice a change made since. The evidence goes out as a copy, so later typing in its fields
      // does not alter what was handed over.
      await changeOpportunityStageApi(opportunity.id, {
        changedByUserId: selfId(),
        evidence: { ...evidence },
        expectedStage: opportunity.stage,
        expectedUpdatedAt: opportunity.updatedAt,
        reason: reason.value.trim(),
        stage: target.value,
      });
    } catch (error) {
      takeOver(error);
      // The tenant may ask for more by now than the dialog has fields for.
      if (definiteFailureStatus(error) !== undefined) {
        // If this read fails too, the former settings stay. Either way the first error is thrown
        // on, so the caller learns why the change failed.
        gates.value = await getStageGateSettingsApi().catch(() => gates.value);
      }
      throw error;
    }
  }
}
