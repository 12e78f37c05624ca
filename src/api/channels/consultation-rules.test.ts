/*
 * Exercises three pure checks: which commands a consultation list permits on a target, whether a
 * list belongs to the conversation and tenant asked about, and which form fields are faulty.
 * Builders supply a passing fixture, and the cases alter a field or two of it, so a failure points
 * at the rule behind that field.
 */
import { expect, test } from 'vitest';

import type { Consultation, ConsultationList } from './channel-consultations';
import {
  canRunConsultationAction,
  checkConsultationForm,
  isConsultationListInScope,
} from './consultation-rules';
import type { ConsultationAction } from './consultation-rules';

/**
 * The cast lets the fixture carry just the fields the rules read; a rule that reads a further one
 * needs it added here.
 */
const consultation = (change: Partial<Consultation> = {}) =>
  ({
    conversationId: 'conversation',
    id: 'current',
    leadRequestState: 'NONE',
    status: 'OPEN',
    tenantId: 'tenant',
    ...change,
  }) as Consultation;
/**
 * The first item becomes the current one, and an empty list has `currentId` null.
 */
const listOf = (...items: Consultation[]): ConsultationList => ({
  canManage: true,
  currentId: items[0]?.id ?? null,
  items,
});

test('only the current consultation takes commands, and a new need waits for its end', () => {
  // The target is passed apart from the list and matched by id alone, so its status and lead state
  // come from the target, not from the list's own item.
  const allowed = (target: Consultation | undefined, list = listOf(consultation())) =>
    (['new', 'lead', 'customer', 'close'] as const).filter((action: ConsultationAction) =>
      canRunConsultationAction(list, target, action),
    );
  const closed = { status: 'CLOSED' } as const;
  expect(allowed(undefined, listOf())).toEqual(['new']);
  expect(allowed(consultation())).toEqual(['lead', 'customer', 'close']);
  expect(allowed(consultation({ leadRequestState: 'LINKED' }))).toEqual(['close']);
  expect(allowed(consultation({ leadRequestState: 'PENDING' }))).toEqual([]);
  expect(allowed(consultation(closed))).toEqual(['new']);
  // A pending lead request is tested before the status, so it blocks even `new` on a closed
  // consultation.
  expect(allowed(consultation({ ...closed, leadRequestState: 'PENDING' }))).toEqual([]);
  expect(allowed(consultation({ id: 'earlier' }))).toEqual([]);
  expect(allowed(consultation(), { ...listOf(consultation()), canManage: false })).toEqual([]);
});

test('an answer about anything else is refused', () => {
  const fits = (list: ConsultationList) =>
    isConsultationListInScope(list, 'conversation', 'tenant');
  expect(fits(listOf())).toBe(true);
  expect(fits(listOf(consultation(), consultation({ id: 'earlier' })))).toBe(true);
  // Both items have the id `current`: the set holds one id for two items, and the sizes differ.
  expect(fits(listOf(consultation(), consultation()))).toBe(false);
  expect(fits({ ...listOf(consultation()), currentId: 'gone' })).toBe(false);
  expect(fits(listOf(consultation({ conversationId: 'other' })))).toBe(false);
  expect(fits(listOf(consultation({ tenantId: 'other' })))).toBe(false);
});

test('what is missing is told by field', () => {
  const form = { customerId: '', name: '', reason: '', title: '' };
  const missing = (action: ConsultationAction, filled: Partial<typeof form>) =>
    Object.keys(checkConsultationForm(action, { ...form, ...filled }));
  expect(missing('lead', { name: ' ' })).toEqual(['name']);
  // 160 characters is the inclusive limit, and `lead` returns before the reason is looked at, so
  // the blank reason goes unreported.
  expect(missing('lead', { name: '字'.repeat(160) })).toEqual([]);
  expect(missing('new', {})).toEqual(['title', 'reason']);
  expect(missing('customer', { reason: '同一单位' })).toEqual(['customerId']);
  expect(missing('close', { reason: '字'.repeat(501) })).toEqual(['reason']);
});
