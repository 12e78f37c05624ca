/** `moved`: given to somebody else; `refused`: stopped by a no. */
export type StepState = 'ahead' | 'done' | 'here' | 'moved' | 'refused' | 'stopped' | 'won';

export interface ListedStep {
  /** What somebody said to it; shown on a rail. */
  comment?: string;
  key?: string;
  label: string;
  /** When and by whom; shown on a rail. */
  note?: string;
  /** In place of its place in the list. */
  number?: number;
  state: StepState;
  /** Read aloud after the label, in place of the state's usual words. */
  stateText?: string;
}

export const STEP_STATE_TEXTS: Readonly<Record<StepState, string>> = Object.freeze({
  ahead: '未开始',
  done: '已完成',
  here: '当前步骤',
  moved: '已转交',
  refused: '已驳回',
  stopped: '已终止',
  won: '已赢单',
});
