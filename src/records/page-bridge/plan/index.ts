export type { UiActionResult } from './carry-out';
export { runUiActionPlan, type PlanRunOptions } from './run-plan';
export { claimPlan, isClaimedElsewhere } from './claim-plan';
export { findKeptRun, forgetKeptResult } from './kept-runs';
