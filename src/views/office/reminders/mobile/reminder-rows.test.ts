import { expect, it } from 'vitest';

import type { EventReminder, SalesReminder, TaskReminder } from '@/api/reminder-inboxes';
import type { CrmRoute } from '@/framework/types';

import {
  EVENT_INBOX,
  readAllFailureDetail,
  readAllFailureMessage,
  reminderRow,
  SALES_INBOX,
  summarizeReadAll,
  TASK_INBOX,
} from './reminder-rows';

const id = '7b0f6c52-3f1e-4c8a-9d27-5e1a90c4b6d8';
const pages = (...paths: string[]) =>
  paths.map((path) => ({ component: {}, name: path, path }) as unknown as CrmRoute);
const reader = { routes: pages('/sales/customers', '/office/calendar'), userId: '2001' };
const sales = (more: Partial<SalesReminder>) =>
  reminderRow(
    {
      inbox: SALES_INBOX,
      row: {
        dueAt: '2026-12-18T01:30:00Z',
        entityId: id,
        entityType: 'CUSTOMER',
        id: 'r1',
        itemType: 'FOLLOW_UP_DUE',
        reference: '合肥庐阳医疗器械有限公司',
        severity: 'CRITICAL',
        status: 'UNREAD',
        ...more,
      },
    },
    reader,
  );

it.each([
  ['UNREAD', ['紧急'], { canGo: true, ignorable: true, unread: true }],
  ['READ', ['紧急', '已读'], { canGo: true, ignorable: true, unread: false }],
  ['RESOLVED', ['紧急', '已解决'], { canGo: false, ignorable: false, unread: false }],
  ['IGNORED', ['紧急', '已忽略'], { canGo: true, ignorable: false, unread: false }],
] as const)('a sales reminder that is %s', (status, tags, offers) => {
  const row = sales({ status });
  expect(row).toMatchObject({ ...offers, meta: '到期 2026-12-18 09:30', title: '跟进已逾期' });
  expect(row.tags.map(({ label }) => label)).toEqual(tags);
});

it('leads to where the phone completes visits and decides on invoices', () => {
  const routes = pages(
    '/sales/commercial',
    '/sales/visits',
    '/sales/invoices',
    '/office/approvals',
  );
  const phoneWork = (entityType: string) =>
    reminderRow(
      { inbox: SALES_INBOX, row: { entityId: id, entityType, itemType: '' } as SalesReminder },
      { ...reader, routes },
    ).location;
  expect(phoneWork('CUSTOMER_VISIT')).toEqual({
    path: '/sales/commercial',
    query: { entityId: id, tab: 'visits' },
  });
  expect(phoneWork('INVOICE_APPLICATION')).toEqual({
    path: '/office/approvals',
    query: { recordId: id },
  });
});

it('leads only to pages that the user may open', () => {
  expect(sales({ entityType: 'LEAD' }).canGo).toBe(false);
  expect(sales({ itemType: 'UNKNOWN' }).title).toBe('提醒');

  const event = { eventId: id, id: 'r2', startAt: '2026-12-18T06:00:00Z', title: '例会' };
  const at = (ownerUserId: string, routes = reader.routes) =>
    reminderRow(
      { inbox: EVENT_INBOX, row: { ...event, ownerUserId } as EventReminder },
      { ...reader, routes },
    );
  expect(at('2001').location?.query).toEqual({ eventId: id });
  expect(at('2003').location?.query).toEqual({ eventId: id, shared: '1' });
  expect(at('2003', []).canGo).toBe(false);

  const task = { dueAt: '', id: 'r3', kind: 'OVERDUE', taskId: '7', title: '周报' } as TaskReminder;
  const row = reminderRow(
    { inbox: TASK_INBOX, row: task },
    { ...reader, routes: pages('/office/tasks') },
  );
  expect(row).toMatchObject({ canGo: false, title: '任务已逾期', unread: true });
});

it('tells which inboxes could not be marked', () => {
  const summary = summarizeReadAll([
    { marked: 3, path: SALES_INBOX, status: 'ok' },
    { path: EVENT_INBOX, status: 'failed' },
  ]);
  expect(summary).toEqual({ failed: [EVENT_INBOX], marked: 3 });
  expect(readAllFailureMessage(summary.failed)).toBe('日程提醒未能标为已读');
  expect(readAllFailureDetail([SALES_INBOX, EVENT_INBOX], summary.failed)).toBe(
    '我的提醒已标为已读；其余仍为未读，请稍后重试。',
  );
  expect(readAllFailureDetail([EVENT_INBOX], [EVENT_INBOX])).toBe('其余仍为未读，请稍后重试。');
});
