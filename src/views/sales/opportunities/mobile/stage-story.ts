/*
 * Derives what is told about the path of an opportunity from its stage changes, without fetching
 * or storing anything. The latest change is found by comparing times, so the order of the entries
 * matters just for equal times. stageBeforeLost and stageEnteredAt first filter the history and
 * then take the latest entry left, and stageSummary builds its text on the latter.
 */
import type { Opportunity, OpportunityStage } from '@/api/sales/opportunity-records';
import type { StageHistoryEntry } from '@/api/sales/stage-gates';
import { formatShanghaiDate } from '@/shared/shanghai-time';
import { OPPORTUNITY_PIPELINE_STAGES, opportunityStageLabel } from '@/records/sales';

type Changes = readonly Pick<StageHistoryEntry, 'changedAt' | 'fromStage' | 'toStage'>[];

const DAY_MS = 86_400_000;

export function latestStageChange<T extends { changedAt: string }>(
  entries: readonly T[],
): null | T {
  // The times are compared as text, which orders them rightly while they share one ISO format and
  // zone. On a tie the entry that stands first stays; an empty list gives null.
  return entries.reduce<null | T>(
    (latest, entry) => (latest && latest.changedAt >= entry.changedAt ? latest : entry),
    null,
  );
}

/** Where a lost opportunity stopped. */
export function stageBeforeLost(history: Changes): OpportunityStage | undefined {
  const losses = history.filter(({ fromStage, toStage }) => toStage === 'LOST' && fromStage);
  return latestStageChange(losses)?.fromStage ?? undefined;
}

/** Stages that it was moved past and never entered */
export function skippedStages(history: Changes): OpportunityStage[] {
  const stages = OPPORTUNITY_PIPELINE_STAGES;
  const placeOf = (stage: null | string | undefined) => stages.findIndex((one) => one === stage);
  const isEntered = (stage: OpportunityStage) =>
    history.some(({ fromStage, toStage }) => fromStage === stage || toStage === stage);
  // A move from PROPOSAL to WON yields the slice between them, NEGOTIATION. A target outside the
  // pipeline has place -1, which is raised to 0 so that the slice is empty; a raw -1 would count
  // back from the end of the list.
  return history
    .filter(({ fromStage }) => placeOf(fromStage) >= 0)
    .flatMap(({ fromStage, toStage }) =>
      stages.slice(placeOf(fromStage) + 1, Math.max(0, placeOf(toStage))),
    )
    .filter((stage) => !isEntered(stage));
}

function stageEnteredAt(history: Changes, stage: OpportunityStage): string | undefined {
  return latestStageChange(history.filter(({ toStage }) => toStage === stage))?.changedAt;
}

/** One line below the path: since when it stands where it does. */
export function stageSummary(
  { closedAt, closeReason, stage }: Pick<Opportunity, 'closedAt' | 'closeReason' | 'stage'>,
  history: Changes,
  now = Date.now(),
): string {
  const entered = stageEnteredAt(history, stage);
  if (stage === 'WON') return `${formatShanghaiDate(closedAt || entered)} 赢单`;
  if (stage === 'LOST') {
    const reason = closeReason ? ` · 原因：${closeReason}` : '';
    return `${formatShanghaiDate(closedAt || entered)} 失单${reason}`;
  }
  const label = opportunityStageLabel(stage);
  if (!entered) return `当前阶段：${label}`;
  // A start later than now, as with a clock that runs behind, counts as 0 days.
  const days = Math.max(0, Math.floor((now - Date.parse(entered)) / DAY_MS));
  return `当前阶段：${label} · ${formatShanghaiDate(entered)} 进入，已 ${days} 天`;
}
