/*
 * Replaces the record under an open stage draft and checks the target: it moves to the first stage
 * now available, or stays when there is none.
 */
import { expect, test } from 'vitest';
import { nextTick, ref } from 'vue';

import type { OpportunityRecord, OpportunityStage } from '@/api/sales/opportunity-records';

import { useStageChange } from './use-stage-change';

test.each<[string, OpportunityStage[], OpportunityStage]>([
  ['moved on by a colleague leads to what can follow now', ['WON', 'LOST'], 'WON'],
  ['that takes no changes any more keeps what was typed in view', [], 'NEGOTIATION'],
])('an opportunity %s', async (_, availableStages, target) => {
  const record = ref({ availableStages: ['NEGOTIATION', 'LOST'] } as OpportunityRecord);
  const stage = useStageChange({ onChanged: () => undefined, record, selfId: () => '' });
  stage.target.value = 'NEGOTIATION';
  record.value = { ...record.value, availableStages };
  // The watcher on the record does not run within the assignment, so the target is settled only
  // after a tick.
  await nextTick();
  expect(stage.target.value).toBe(target);
});
