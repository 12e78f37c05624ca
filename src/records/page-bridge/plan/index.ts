export type { UiActionResult } from './carry-out';
export { runUiActionPlan, type PlanRunOptions } from './run-plan';
