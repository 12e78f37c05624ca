import type {
  CreatedDraftReceipt,
  UiActionPlan,
  UiActionStep,
  UiActionStepOutcome,
} from '@/api/agent/ui-actions';

import type { AgentSurface } from '../agent-surface';

/** One step on the page it is meant for. */
export interface StepOnPage {
  /** From here on the plan may have saved a record. */
  beginSave: () => void;
  /** The surface that is in front now; the page may have changed during the wait. */
  pick: (preferCreate: boolean) => AgentSurface;
  plan: UiActionPlan;
  routePath: string;
  step: UiActionStep;
  surface: AgentSurface;
}

/** How a step ended. */
export interface StepEnd extends Pick<
  UiActionStepOutcome,
  'createdRecordId' | 'message' | 'status' | 'validationErrors'
> {
  receipt?: CreatedDraftReceipt;
  /** Where the step led. */
  routePath?: string;
  /** Of the whole run, which ends with every step that was not carried out. */
  summary?: string;
}

export function executed(message: string, rest: Partial<StepEnd> = {}): StepEnd {
  return { message, status: 'EXECUTED', ...rest };
}

export function failed(message: string, summary: string, rest: Partial<StepEnd> = {}): StepEnd {
  return { message, status: 'VALIDATION_FAILED', summary, ...rest };
}

export function argsOf({ params, payload }: UiActionStep): Record<string, unknown> {
  return mapOf(params) ?? mapOf(payload) ?? {};
}

export function mapOf(value: unknown): Record<string, unknown> | undefined {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
    ? (value as Record<string, unknown>)
    : undefined;
}

/** The first that says anything. */
export function firstText(...values: unknown[]): string {
  return values.map(textOf).find(Boolean) ?? '';
}

function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '';
}
