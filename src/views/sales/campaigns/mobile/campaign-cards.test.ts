/*
 * Checks the card of a campaign against partial expectations, one changed campaign per row.
 */
import { expect, it } from 'vitest';

import type { Campaign, CampaignRecord } from '@/api/sales/marketing';

import { campaignCard } from './campaign-cards';

const campaign = {
  budget: 1200,
  channel: 'WEB',
  code: 'HD-1',
  currency: 'CNY',
  endAt: '2026-12-31T10:00:00Z',
  name: '开放日',
  ownerUserId: '2001',
  startAt: '2026-12-18T01:00:00Z',
  status: 'ACTIVE',
  type: 'CONTENT',
} as Campaign;

// `toMatchObject` compares array lengths too, so the empty objects stand for fields that a row
// does not test. The unknown type TRADE_FAIR drops out of the first field and leaves the channel
// alone.
it.each<[object, object]>([
  [{}, { status: { label: '进行中' }, title: 'HD-1 · 开放日' }],
  [{ code: ' ' }, { title: '开放日' }],
  [{ code: '', name: '' }, { title: '市场活动' }],
  [{ status: 'ARCHIVED' }, { status: { known: false, label: '状态待核实' } }],
  [{ type: 'TRADE_FAIR' }, { fields: [{ value: '网站' }, {}, {}, { value: '1,200.00' }] }],
  [{ budget: '1200', currency: ' ' }, { fields: [{}, {}, {}, { label: '预算', value: '—' }] }],
])('shows a campaign with %j', (change, card) => {
  const record = { campaign: { ...campaign, ...change } } as CampaignRecord;
  expect(campaignCard(record, () => '林若溪')).toMatchObject(card);
});
