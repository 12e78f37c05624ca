/*
 * Keeps the form for the next stage document and sends it through the workspace's write step. The
 * stage follows the opportunity but can be chosen otherwise, and the choice also sets whether a
 * spreadsheet comes along. After a save the form closes, the workspace reads its documents again,
 * and only then is the success text made from the fresh list. A suggestion that came with the
 * answer stays until the next save or until the opportunity or its stage changes.
 */
import { computed, reactive, ref, shallowRef, watch } from 'vue';

import { safeServerMessage } from '@/api/failures/request-error';
import { createStageDocumentApi } from '@/api/sales/sales-documents';
import type { GeneratedStageDocument, StageDocumentRequest } from '@/api/sales/sales-documents';
import type { OpportunityStage } from '@/api/sales/opportunity-records';
import { canWriteSalesRoute } from '@/framework/access/sales-menu-policy';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { filledLines } from '@/shared/filled-lines';

import type { DocumentedOpportunity, OfficeWorkspace } from './use-office-workspace';

export type StageDocumentForm = ReturnType<typeof useStageDocumentForm>;

/** The next document of a stage, with what the user knows beyond the records. */
export function useStageDocumentForm(options: {
  opportunity: Readonly<DocumentedOpportunity>;
  workspace: OfficeWorkspace;
}) {
  const { opportunity, workspace } = options;
  const open = ref(false);
  /** What a won opportunity leads to */
  const suggestion = shallowRef<GeneratedStageDocument['wonProjectSuggestion']>();
  const fields = reactive({
    documentTitle: '',
    includeXlsx: false,
    pendingActionsText: '',
    stageCode: opportunity.opportunityStage,
    verifiedNotesText: '',
  });
  // Only what was typed counts as unsaved work. The stage and the spreadsheet choice are left out,
  // as they are picked again with a click.
  const typed = computed(() =>
    JSON.stringify([fields.documentTitle, fields.pendingActionsText, fields.verifiedNotesText]),
  );
  const typedBefore = ref('');
  const writing = usePendingWrite({
    describe: (error) => safeServerMessage(error, '生成商机阶段推进文档失败。'),
    info: workspace.success,
    onSaved(answer: GeneratedStageDocument) {
      // Replaced with each answer, so an answer without a suggestion also removes the earlier one.
      suggestion.value = answer.wonProjectSuggestion;
      open.value = false;
      return workspace.settle(() => toldOf(answer));
    },
    reread: workspace.reread,
    send: (wanted: StageDocumentRequest) =>
      createStageDocumentApi(opportunity.opportunityId, wanted),
    step: workspace.step,
  });
  /** A closed opportunity still gets its closing documents. */
  const allowed = computed(() => {
    // Writing needs the right to the opportunities route in either case. Beyond that, canEdit is
    // enough, or a won or lost stage whose read-only reason is that the opportunity has ended; a
    // closed one that is read-only for another reason stays refused.
    const { canEdit, opportunityStage, readOnlyReason } = opportunity;
    const closed = opportunityStage === 'WON' || opportunityStage === 'LOST';
    const ended = readOnlyReason === 'TERMINAL' || readOnlyReason === 'TERMINAL_STAGE';
    return canWriteSalesRoute('/sales/opportunities') && (canEdit || (closed && ended));
  });

  // Runs at once on setup, so includeXlsx fits the first stage too and does not stay at its
  // initial false.
  watch(
    () => [opportunity.opportunityId, opportunity.opportunityStage],
    () => {
      open.value = false;
      suggestion.value = undefined;
      writing.discard();
      chooseStage(opportunity.opportunityStage);
    },
    { immediate: true },
  );

  return {
    allowed,
    chooseStage,
    dirty: computed(() => open.value && allowed.value && typed.value !== typedBefore.value),
    fields,
    open,
    submit,
    suggestion,
    toggle,
  };

  function toggle() {
    open.value = !open.value;
    // Text left from before becomes the baseline, so the form turns dirty only through typing
    // after it was opened.
    typedBefore.value = typed.value;
  }

  function chooseStage(stage: OpportunityStage) {
    fields.stageCode = stage;
    // Sets the default for the stage and overrides an earlier tick. For example, going from
    // NEGOTIATION to PROPOSAL turns it off.
    fields.includeXlsx = stage === 'QUALIFICATION' || stage === 'NEGOTIATION';
  }

  async function submit(): Promise<void> {
    if (!allowed.value) return;
    const documentTitle = fields.documentTitle.trim();
    // An empty title spreads to nothing, so the request then has no documentTitle key at all.
    await writing.submit({
      ...(documentTitle && { documentTitle }),
      includeXlsx: fields.includeXlsx,
      pendingHypothesesAndActions: filledLines(fields.pendingActionsText),
      stageCode: fields.stageCode,
      supplementalVerifiedNotes: filledLines(fields.verifiedNotesText),
    });
  }

  /** That the check was passed is said only once the list tells so. */
  function toldOf({ companionXlsx, docx, stageName, versionNo }: GeneratedStageDocument): string {
    const made = [docx, ...(companionXlsx ? [companionXlsx] : [])];
    const listed = workspace.written.value?.documents ?? [];
    // Every file made must be in the list and marked as passed. With a docx that passed and a
    // spreadsheet not listed yet, the check is left unmentioned. When the reread failed, the older
    // list decides, and the new files are not confirmed by it.
    const passed = made.every(({ filename }) =>
      listed.some((document) => document.filename === filename && document.compliancePassed),
    );
    const names = made.map(({ filename }) => filename).join(' + ');
    const check = passed ? '，三区事实隔离校验通过' : '';
    return `已生成${stageName}推进文档 V${versionNo}（${names}）${check}。`;
  }
}
