/*
 * Holds the words for what became of an adopted action, how useful it was and which grade a
 * customer has. Codes outside the tables get a neutral text rather than an empty one.
 */
import type { AdoptionOutcome, AdoptionTaskState } from '@/api/agent/intelligence';

export const ADOPTION_OUTCOMES: readonly { label: string; value: AdoptionOutcome }[] =
  Object.freeze([
    { label: '未评价', value: 'UNASSESSED' },
    { label: '有用', value: 'USEFUL' },
    { label: '效果不佳', value: 'NOT_USEFUL' },
  ]);

const TASK_STATES: Readonly<Record<AdoptionTaskState, string>> = {
  CANCELLED: '已取消',
  COMPLETED: '已完成',
  CREATED: '已建立',
  OPEN: '进行中',
  PENDING: '建立中',
  UNKNOWN: '结果待核对',
};

export const outcomeLabel = (outcome: string): string =>
  ADOPTION_OUTCOMES.find(({ value }) => value === outcome)?.label ?? '未评价';

/**
 * The fallback is for a state that arrives at run time without being in the type.
 */
export const taskStateLabel = (state: AdoptionTaskState): string => TASK_STATES[state] ?? '待核对';

/** `none` where too little is known for a grade */
export const gradeText = (grade: string, none: string): string =>
  grade === 'UNKNOWN' ? none : `${grade}级`;
