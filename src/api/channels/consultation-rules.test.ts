import { expect, test } from 'vitest';

import type { Consultation, ConsultationList } from './channel-consultations';
import {
  canRunConsultationAction,
  checkConsultationForm,
  isConsultationListInScope,
} from './consultation-rules';
import type { ConsultationAction } from './consultation-rules';

const consultation = (change: Partial<Consultation> = {}) =>
  ({
    conversationId: 'conversation',
    id: 'current',
    leadRequestState: 'NONE',
    status: 'OPEN',
    tenantId: 'tenant',
    ...change,
  }) as Consultation;
const listOf = (...items: Consultation[]): ConsultationList => ({
  canManage: true,
  currentId: items[0]?.id ?? null,
  items,
});

test('only the current consultation takes commands, and a new need waits for its end', () => {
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
  expect(allowed(consultation({ ...closed, leadRequestState: 'PENDING' }))).toEqual([]);
  expect(allowed(consultation({ id: 'earlier' }))).toEqual([]);
  expect(allowed(consultation(), { ...listOf(consultation()), canManage: false })).toEqual([]);
});

test('an answer about anything else is refused', () => {
  const fits = (list: ConsultationList) =>
    isConsultationListInScope(list, 'conversation', 'tenant');
  expect(fits(listOf())).toBe(true);
  expect(fits(listOf(consultation(), consultation({ id: 'earlier' })))).toBe(true);
  expect(fits(listOf(consultation(), consultation()))).toBe(false);
  expect(fits({ ...listOf(consultation()), currentId: 'gone' })).toBe(false);
  expect(fits(listOf(consultation({ conversationId: 'other' })))).toBe(false);
  expect(fits(listOf(consultation({ tenantId: 'other' })))).toBe(false);
});

test('the first thing that is missing is named', () => {
  const form = { customerId: '', name: '', reason: '', title: '' };
  expect(checkConsultationForm('lead', { ...form, name: ' ' })).toContain('线索名称');
  expect(checkConsultationForm('lead', { ...form, name: '字'.repeat(160) })).toBe('');
  expect(checkConsultationForm('new', form)).toContain('独立需求标题');
  expect(checkConsultationForm('new', { ...form, title: '发票' })).toContain('处理原因');
  expect(checkConsultationForm('customer', { ...form, reason: '同一单位' })).toContain('客户');
  expect(checkConsultationForm('close', { ...form, reason: '字'.repeat(501) })).toContain('原因');
});
