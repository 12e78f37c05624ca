/*
 * Turns the stage changes into numbered steps to draw. The order is taken as it comes, so the
 * caller has to pass the latest change first.
 */
import type { StageHistoryEntry } from '@/api/sales/stage-gates';
import type { StepState } from '@/components/state/step';
import { opportunityStageLabel } from '@/records/sales';

/** The stage changes of an opportunity, the latest first, as steps to draw. */
export function stageHistorySteps(
  changes: readonly StageHistoryEntry[],
  noteOf: (change: StageHistoryEntry) => string,
) {
  // Numbers run down so that the oldest change is 1: three changes get 3, 2 and 1.
  return changes.map((change, index) => ({
    change,
    key: change.id,
    label: `${change.fromStage ? opportunityStageLabel(change.fromStage) : '建立'} → ${opportunityStageLabel(change.toStage)}`,
    note: noteOf(change),
    number: changes.length - index,
    state: stateOf(change, index === 0),
    stateText: '',
  }));
}

/**
 * The end stages come before the position, so a won change is drawn as won even when later ones
 * follow.
 */
function stateOf({ toStage }: StageHistoryEntry, latest: boolean): StepState {
  if (toStage === 'WON') return 'won';
  if (toStage === 'LOST') return 'stopped';
  return latest ? 'here' : 'done';
}
