/*
 * Describes the stages of an opportunity in words, tones and steps along a path of five. The path
 * ends in WON; LOST lies outside it, so the functions that need a position take the stage where it
 * was lost as a second argument. Position comes from pipelineIndex, which yields -1 for LOST
 * itself, for null and for unknown codes, and the callers rely on that.
 */
import type { OpportunityStage } from '@/api/sales/opportunity-records';
import type { CrmEnumEntry, SemanticTone } from '@/shared/crm-enum';

/** The path that a won opportunity walks. */
export const OPPORTUNITY_PIPELINE_STAGES: readonly OpportunityStage[] = Object.freeze([
  'PROSPECTING',
  'QUALIFICATION',
  'PROPOSAL',
  'NEGOTIATION',
  'WON',
]);

/**
 * LOST is known as a stage but has no place in the pipeline. The order of the pipeline decides the
 * cells and steps, so a new stage must be inserted where it belongs.
 */
export const OPPORTUNITY_STAGES: readonly OpportunityStage[] = Object.freeze([
  ...OPPORTUNITY_PIPELINE_STAGES,
  'LOST',
]);

export const OPPORTUNITY_STAGE_LABELS: Readonly<Record<OpportunityStage, string>> = Object.freeze({
  PROSPECTING: '初步接洽',
  QUALIFICATION: '需求确认',
  PROPOSAL: '方案报价',
  NEGOTIATION: '商务谈判',
  WON: '已赢单',
  LOST: '已失单',
});

/** Colours of tags; without one it is the tag's own. */
export const OPPORTUNITY_STAGE_COLORS: Readonly<Record<OpportunityStage, string | undefined>> =
  Object.freeze({
    PROSPECTING: 'blue',
    QUALIFICATION: undefined,
    PROPOSAL: 'geekblue',
    NEGOTIATION: 'purple',
    WON: 'green',
    LOST: 'red',
  });

export interface OpportunityStageStep {
  current: boolean;
  done: boolean;
  label: string;
  lost: boolean;
  /** Follows the label where the path is read aloud. */
  note: string;
  order: number;
}

type StageValue = null | string | undefined;

export function opportunityStageLabel(stage: StageValue): string {
  return isStage(stage) ? OPPORTUNITY_STAGE_LABELS[stage] : '未知阶段';
}

export function opportunityStageStatus(stage: StageValue): CrmEnumEntry {
  const label = opportunityStageLabel(stage);
  return {
    description: `商机处于“${label}”阶段。`,
    known: isStage(stage),
    label,
    semantic: stageTone(stage),
  };
}

/** How many of the five stage cells are lit. */
export function opportunityStageCells(stage: StageValue, lostAt?: StageValue): number {
  // PROPOSAL has index 2 and lights 3 cells; LOST with lostAt NEGOTIATION lights 4. LOST without
  // lostAt, or an unknown stage, gives -1 + 1 = 0.
  return pipelineIndex(stage === 'LOST' ? lostAt : stage) + 1;
}

export function opportunityStageSteps(
  stage: StageValue,
  lostAt?: StageValue,
  /** It went past them. */
  skipped: readonly StageValue[] = [],
): OpportunityStageStep[] {
  const position = pipelineIndex(stage === 'LOST' ? lostAt : stage);
  return OPPORTUNITY_PIPELINE_STAGES.map((step, index) => {
    const current = index === position;
    const lost = current && stage === 'LOST';
    // A step is done when it lies before the position, and a won opportunity completes WON too.
    // Lost at PROPOSAL, steps 1 and 2 are done, step 3 is lost and the rest are neither. Skipped
    // stages are not done even after a win.
    const done = !lost && (stage === 'WON' || index < position) && !skipped.includes(step);
    return {
      current,
      done,
      label: stepLabel(step, lost),
      lost,
      note: stepNote(step, { current, done, lost }),
      order: index + 1,
    };
  });
}

function stepLabel(step: OpportunityStage, lost: boolean): string {
  if (lost) return '失单';
  return step === 'WON' ? '赢单' : OPPORTUNITY_STAGE_LABELS[step];
}

function stepNote(
  step: OpportunityStage,
  { current, done, lost }: Pick<OpportunityStageStep, 'current' | 'done' | 'lost'>,
): string {
  // The order of the tests matters: a lost step is also current, and the WON step of a won
  // opportunity is both current and done, yet must read as won.
  if (lost) return `，在${OPPORTUNITY_STAGE_LABELS[step]}阶段失单`;
  if (current) return step === 'WON' ? '，已赢单' : '，当前阶段';
  return done ? '，已完成' : '';
}

function stageTone(stage: StageValue): SemanticTone {
  if (stage === 'WON') return 'success';
  return stage === 'LOST' ? 'neutral' : 'info';
}

function isStage(stage: StageValue): stage is OpportunityStage {
  // The cast merely satisfies the type of includes; null, undefined and foreign strings are simply
  // not found.
  return OPPORTUNITY_STAGES.includes(stage as OpportunityStage);
}

function pipelineIndex(stage: StageValue): number {
  return OPPORTUNITY_PIPELINE_STAGES.indexOf(stage as OpportunityStage);
}
