export type { UiActionResult } from './carry-out';
export { runUiActionPlan, type PlanRunOptions } from './run-plan';
export { HIGH_RISK_TOOLBAR_ACTIONS } from './toolbar-code';
