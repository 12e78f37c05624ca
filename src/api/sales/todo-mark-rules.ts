import type { DataScope } from '@/framework/types';

import type { SalesTodo, SalesTodoType } from './todo-rules';

export type TodoMarkAction = 'FALSE_POSITIVE' | 'RESET' | 'SNOOZE';

export interface TodoKey {
  entityId: string;
  type: SalesTodoType;
}

/** A personal judgement on one to-do; it changes neither records nor counts. */
export interface TodoMark {
  action: TodoMarkAction;
  /** None for a reset. */
  expiresAt: null | string;
  factVersion: string;
  horizonDays: number;
  key: TodoKey;
  poolRiskDays: number;
  reason: string;
  requestId: string;
  scope: Extract<DataScope, 'SELF' | 'TENANT'>;
}

/** A mark as the service keeps it. */
export interface TodoMarkReceipt extends Pick<
  TodoMark,
  'action' | 'expiresAt' | 'factVersion' | 'key' | 'reason' | 'requestId'
> {
  changedAt: string;
}

const day = 86_400_000;

export function todoMarkKey({ entityId, type }: TodoKey): string {
  return `${type}:${entityId}`;
}

/** Under which scope a mark holds that is made in a list of this scope. */
export function todoMarkScope(scope: DataScope, administrator: boolean): TodoMark['scope'] {
  return scope === 'TENANT' && administrator ? 'TENANT' : 'SELF';
}

export function canMarkTodo(
  scope: DataScope,
  todo: Pick<SalesTodo, 'owner'>,
  userId: string,
  administrator: boolean,
): boolean {
  if (scope === 'SELF' || todoMarkScope(scope, administrator) === 'TENANT') return true;
  return userId !== '' && userId === todo.owner;
}

export function todoMarkExpiresAt(
  action: TodoMarkAction,
  days: number,
  now = Date.now(),
): null | string {
  return action === 'RESET' ? null : new Date(now + days * day).toISOString();
}

export function isTodoMarkActive(
  todo: Pick<SalesTodo, 'factVersion'>,
  mark: null | TodoMarkReceipt | undefined,
  now = Date.now(),
): boolean {
  if (!mark || mark.action === 'RESET' || mark.factVersion !== todo.factVersion) return false;
  return Date.parse(mark.expiresAt ?? '') > now;
}
