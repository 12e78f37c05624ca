/*
 * Reads which toolbar action a step asks for and brings it into the upper-case form in which the
 * high-risk codes are listed.
 */
import type { UiActionStep } from '@/api/agent/ui-actions';

import { argsOf, firstText } from './step';

export const OPEN_CREATE_DRAWER = 'OPEN_CREATE_DRAWER';

/** Actions that only a person sets off. */
export const HIGH_RISK_TOOLBAR_ACTIONS: ReadonlySet<string> = new Set([
  'APPROVE',
  'ARCHIVE',
  'BULK',
  'BULK_DELETE',
  'CANCEL',
  'COMPLETE',
  'DEACTIVATE',
  'DELEGATE',
  'DELETE',
  'DISABLE',
  'DISQUALIFY',
  'EXPORT',
  'ISSUE',
  'MERGE',
  'PAUSE',
  'PUBLISH',
  'REJECT',
  'RELEASE',
  'REMOVE',
  'REVOKE',
  'SEND',
  'SEND_EXTERNAL',
  'SEND_REPLY',
  'SHARE',
  'TRANSFER',
  'TRASH',
  'VOID',
]);

export function toolbarCode(step: UiActionStep): string {
  const { action, actionCode, toolbarAction } = argsOf(step);
  // For example, ' delete ' becomes 'DELETE', which is in the set; a step that names no action
  // gives an empty text.
  return firstText(action ?? toolbarAction ?? actionCode ?? step.targetRef).toUpperCase();
}
