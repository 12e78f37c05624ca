/*
 * Checks where records and reminders lead and which words describe them. Routes are compared as
 * path and query, since pages expect the id under different names. Unknown kinds and malformed ids
 * must end in null or an empty text, so that nothing opens a wrong page or shows an internal code.
 */
import { expect, it } from 'vitest';

import {
  entityRecordRoute,
  reminderItemRoute,
  reminderItemTypeLabel,
  reminderScopeLabel,
} from './reminder-items';
import { officeTaskRoute } from './task-reminders';

const id = '0F0E7A3C-1111-4222-8333-444455556666';

// The query key depends on the page: approvals take `instanceId`, payment plans `paymentPlanId`,
// and the three kinds that share the commercial page also name their tab.
it.each([
  ['CONTRACT', '/sales/commercial', { entityId: id, tab: 'contracts' }],
  ['CUSTOMER', '/sales/customers', { entityId: id }],
  ['CUSTOMER_VISIT', '/sales/visits', { entityId: id }],
  ['INVOICE_APPLICATION', '/sales/invoices', { entityId: id }],
  ['LEAD', '/sales/leads', { entityId: id }],
  ['OFFICE_APPROVAL', '/office/approvals', { instanceId: id }],
  ['OPPORTUNITY', '/sales/opportunities', { entityId: id }],
  ['PAYMENT_PLAN', '/sales/commercial', { paymentPlanId: id, tab: 'contracts' }],
  ['PAYMENT_RECEIPT', '/sales/commercial', { entityId: id, tab: 'payments' }],
])('opens a %s on its own page', (entityType, path, query) => {
  expect(entityRecordRoute(entityType, id)).toEqual({ path, query });
  // One leading space is enough to refuse the id; it is not trimmed.
  expect(entityRecordRoute(entityType, ` ${id}`)).toBeNull();
});

it('opens nothing for a kind or an id that is none', () => {
  // 'toString' exists on every plain object, so a lookup that accepts inherited keys would take it
  // for a known kind.
  for (const kind of ['ORDER', 'toString', '', undefined]) {
    expect(entityRecordRoute(kind, id)).toBeNull();
  }
  expect(officeTaskRoute(id)).toEqual({ path: '/office/tasks', query: { taskId: id } });
  expect(officeTaskRoute('7')).toBeNull();
});

it('leads from a reminder to its record, or to the page that was sent', () => {
  const record = { entityId: id, entityType: 'LEAD' };
  const link = { ...record, itemType: 'DESKTOP_LINK' };
  // For a desktop link the sent path takes precedence, although the item also names a lead.
  expect(reminderItemRoute({ ...link, linkPath: '/settings/business' })).toEqual({
    path: '/settings/business',
  });
  // Two leading slashes would be read by a browser as another host, so a check for one slash is
  // not enough.
  expect(reminderItemRoute({ ...link, linkPath: '//elsewhere' })).toBeNull();
  expect(
    reminderItemRoute({ ...record, itemType: 'FOLLOW_UP_DUE', linkPath: '/settings/business' }),
  ).toEqual(entityRecordRoute('LEAD', id));
});

it('never shows the code of an unknown kind', () => {
  expect(
    ['DESKTOP_LINK', 'FOLLOW_UP_DUE', 'NEW_KIND', 'toString'].map((type) =>
      reminderItemTypeLabel(type),
    ),
  ).toEqual(['电脑端页面', '跟进即将到期', '', '']);
  const day = 24 * 60 * 60 * 1000;
  // A due time one day back reads as overdue, while one of this very moment still reads as due
  // soon.
  const labels = [Date.now() - day, Date.now()].map((due) =>
    reminderItemTypeLabel('FOLLOW_UP_DUE', new Date(due).toISOString()),
  );
  expect(labels).toEqual(['跟进已逾期', '跟进即将到期']);
  // Unknown and missing scopes get the narrowest label, so a reminder never claims a wider range
  // than is known.
  expect(['TENANT', 'DEPT', 'SELF', 'ELSE', null].map(reminderScopeLabel)).toEqual([
    '本租户范围',
    '本部门范围',
    '本人范围',
    '本人范围',
    '本人范围',
  ]);
});
