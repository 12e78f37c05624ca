import type { UiActionPlan } from '@/api/agent/ui-actions';
import { useIdentityKey } from '@/framework/auth/identity-key';

import type { UiActionResult } from './carry-out';

/** A plan that began to save a record. */
interface KeptRun {
  plan: string;
  /** Unknown while it runs, or when the page went before its end. */
  result?: UiActionResult;
}

const MOST_RUNS = 30;

/** Remembers for this user, in all tabs and over a reload, that the plan began to save. */
export function keepRun(plan: UiActionPlan, result?: UiActionResult): void {
  const name = nameOf(plan);
  const others = readRuns().filter((run) => run.plan !== name);
  const runs = [{ plan: name, result }, ...others].slice(0, MOST_RUNS);
  try {
    localStorage.setItem(place(), JSON.stringify(runs));
  } catch {
    // Without storage the runs are known as long as the page lives.
  }
}

export function findKeptRun(plan: UiActionPlan): KeptRun | undefined {
  return readRuns().find((run) => run.plan === nameOf(plan));
}

/** The service has it by now: that the plan saved is all that still matters. */
export function forgetKeptResult(plan: UiActionPlan): void {
  if (findKeptRun(plan)?.result) keepRun(plan);
}

function readRuns(): KeptRun[] {
  try {
    return JSON.parse(localStorage.getItem(place()) ?? '[]') as KeptRun[];
  } catch {
    return [];
  }
}

/** The token itself is not stored. */
function nameOf({ actionToken, gateId }: UiActionPlan): string {
  return `${gateId}:${actionToken.slice(-6)}`;
}

function place(): string {
  return `corvane-crm.agent-runs:${useIdentityKey().value}`;
}
