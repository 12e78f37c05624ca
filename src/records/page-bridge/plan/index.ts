export type { UiActionResult } from './carry-out';
export { runUiActionPlan, type PlanRunOptions } from './run-plan';
export { claimPlan } from './claim-plan';
export { forgetKeptResult } from './kept-runs';
