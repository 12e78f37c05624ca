/*
 * Works out which stages can be chosen and what the tenant's settings demand for the chosen one,
 * as options, file slots and field rules. One preparation, started as soon as this is set up,
 * loads the settings, the approved contracts and the attachments. The computed values then follow
 * the model's stage, the record and these settings without another request.
 */
import { computed, type Ref } from 'vue';

import type { CrmRequestConfig } from '@/api/request';
import type { OpportunityRecord } from '@/api/sales/opportunity-records';
import { validateStageChange } from '@/api/sales/opportunity-rules';
import {
  stageFileSlots,
  stageRequirements,
  stageRequirementSummary,
  validateStageEvidence,
} from '@/api/sales/stage-gate-rules';
import {
  getStageGateSettingsApi,
  listApprovedContractsApi,
  type StageEvidence,
  type StageFileSlot,
} from '@/api/sales/stage-gates';
import { fieldRule } from '@/components/mobile/form';
import { useBlockRead } from '@/records/mobile/detail/use-record-block';

import { stageChoiceTitle, type StageFormModel } from './stage-form';
import type { StageFiles } from './use-stage-files';

/** The stages that can follow, and what the tenant asks for before the chosen one is entered. */
export function useStageNeeds(options: {
  files: StageFiles;
  model: StageFormModel;
  record: Readonly<Ref<OpportunityRecord>>;
}) {
  const { files, model, record } = options;
  let known: Awaited<ReturnType<typeof prepare>> | undefined;
  const preparation = useBlockRead(async (config) => {
    try {
      // A failed reload falls back to the last good result; the first load has none and passes its
      // error on.
      known = await prepare(config);
    } catch (error) {
      // What is known keeps the fields in view, with all that was typed there.
      if (!known) throw error;
    }
    return known;
  });
  void preparation.reload();

  const gates = computed(() => preparation.data.value?.gates);
  const needs = computed(() => stageRequirements(model.stage, gates.value));

  return {
    choices: computed(() =>
      record.value.availableStages.map((value) => ({
        description: stageRequirementSummary(value, gates.value),
        label: stageChoiceTitle(value),
        value,
      })),
    ),
    contracts: computed(() => {
      const approved = (preparation.data.value?.contracts ?? []).map(({ id, name, number }) => ({
        label: `${number} · ${name}`,
        value: id,
      }));
      // The empty choice appears if there are contracts to decline and none is required; with no
      // contracts the list stays empty.
      const optional = approved.length > 0 && !needs.value.approvedContract;
      return optional ? [{ label: '不关联合同', value: '' }, ...approved] : approved;
    }),
    needs,
    preparation,
    rules: computed(rulesOf),
    slots: computed(() => stageFileSlots(model.stage, gates.value)),
  };

  async function prepare(config: CrmRequestConfig) {
    // The three reads succeed or fail together. files.read gives nothing back: it fills the list
    // in files, so its result is not taken.
    const [gates, contracts] = await Promise.all([
      getStageGateSettingsApi(config),
      listApprovedContractsApi(record.value.opportunity.id, config),
      files.read(config),
    ]);
    return { contracts: Array.isArray(contracts) ? contracts : [], gates };
  }

  function rulesOf() {
    const { approvedContract, demand, negotiation, reason, slots } = needs.value;
    // The check runs over the whole form and the rule picks out its own field, so the fields share
    // one set of rules; whether a field is required comes separately from needs.
    const evidence = (field: keyof StageEvidence, required: boolean) =>
      fieldRule(
        () => validateStageEvidence(model.stage, model, gates.value)[field] ?? '',
        required,
      );
    // A file is required just when its slot is among those needed for the stage.
    const file = (slot: StageFileSlot) => evidence(slot, slots.includes(slot));
    return {
      approvedContractId: evidence('approvedContractId', approvedContract),
      demandDetails: evidence('demandDetails', demand),
      demandFileId: file('demandFileId'),
      negotiationDetails: evidence('negotiationDetails', negotiation),
      quotationFileId: file('quotationFileId'),
      reason: fieldRule(() => validateStageChange(record.value, model.stage, model.reason), reason),
      revisedQuotationFileId: file('revisedQuotationFileId'),
      solutionFileId: file('solutionFileId'),
    };
  }
}
