import { expect, it } from 'vitest';

import type { NotificationPreference, SiteNotificationPage } from '../../src/api/notifications';
import { staff } from '../core/people';
import { openServices } from '../testing';
import { notificationBook, registerNotifications } from './notifications';

const path = '/crm-office/v1/notifications';

it('leaves what arrived after a batch was read untouched', async () => {
  const { as, gateway } = openServices([registerNotifications]);
  const call = as(staff.sales);
  const read = async () => (await call('GET', `${path}?page=0`)).answer as SiteNotificationPage;
  const batch = await read();
  expect(batch.unreadCount).toBe(5);

  const { notify } = gateway.part(notificationBook);
  notify(staff.sales.id, { category: 'MENTION', targetPath: '/sales/follow-ups', title: '新的' });
  const { cutoff, cutoffSequence } = batch;
  await call('POST', `${path}/state`, { cutoff, cutoffSequence, state: 'ARCHIVED' });
  expect(await read()).toMatchObject({ items: [{ title: '新的' }], total: 1, unreadCount: 1 });
});

it('keeps away what was switched off, save what is necessary', async () => {
  const { as, gateway } = openServices([registerNotifications]);
  const call = as(staff.sales);
  const preferences = (await call('GET', `${path}/preferences`)).answer as NotificationPreference[];
  const change = (category: string, expectedRevision: number) =>
    call('PUT', `${path}/preferences/${category}`, { enabled: false, expectedRevision });
  expect(preferences).toHaveLength(5);
  expect((await change('SECURITY', 1)).status).toBe(400);
  expect((await change('MENTION', 1)).status).toBe(200);
  expect((await change('MENTION', 1)).status).toBe(409);

  const { notify } = gateway.part(notificationBook);
  const mention = { category: 'MENTION', targetPath: '/', title: '提及' } as const;
  expect(notify(staff.sales.id, mention)).toBeUndefined();
});
