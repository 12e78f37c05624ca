/*
 * Checks the rules of the cockpit that need neither a component nor the service: where a record
 * opens, how codes are worded, and how conditions follow the board and the month. The phone's
 * cards and groupings are covered as well. Months are set explicitly wherever an expectation names
 * one, so the outcome does not depend on the day of the run.
 */
import { describe, expect, it } from 'vitest';

import type { BiDetailItem, BiMetricDefinition } from '@/api/bi/bi-analytics';
import { biSourceLabel, biStatusLabel } from '@/records/bi-record-labels';

import { biDateBasisLabel, biFilterLabel, biGroupLabel } from './bi-labels';
import { beginBoard, conditionSummary, firstConditions, turnMonth } from './cockpit-conditions';
import { biDrillRoute } from './drill-route';
import { biDetailDimension, biRecordCard } from './mobile/bi-mobile';

/**
 * Has the form of a UUID because biDrillRoute gives null for other ids, as the row with `42`
 * shows.
 */
const id = '3f2b8c1e-0000-4000-8000-000000000001';

// The last row guards the page table against inherited names: `toString` exists on its prototype
// but is no entity type.
it.each<[string, Partial<BiDetailItem>, null | string]>([
  ['CONTRACT', {}, `/sales/commercial?tab=contracts&entityId=${id}`],
  ['LEAD', {}, `/sales/leads?entityId=${id}`],
  ['LEAD', { entityId: '42' }, null],
  ['FOLLOW_UP', { status: 'LEAD' }, `/sales/follow-ups?subjectId=${id}&subjectType=LEAD`],
  ['FOLLOW_UP', { status: 'CONTACT' }, null],
  ['OFFICE_TASK', {}, `/office/tasks?taskId=${id}`],
  ['OFFICE_DOCUMENT', { source: 'LOG' }, `/office/logs?entityId=${id}`],
  ['OFFICE_DOCUMENT', { source: 'WEEKLY' }, `/office/reports?entityId=${id}`],
  ['toString', {}, null],
])('%s %j opens at %s', (entityType, record, address) => {
  // The record is spread last, so a row can replace the default id.
  const route = biDrillRoute({ entityId: id, entityType, ...record });
  // A null route skips the template and is compared as null. Otherwise the query is written in
  // insertion order, which makes the order of its keys part of the expectation: `tab` before
  // `entityId`.
  expect(route && `${route.path}?${new URLSearchParams(route.query)}`).toBe(address);
});

describe('codes in words', () => {
  // The labels are worked out while the table is built, so one that throws stops the whole file
  // from being collected instead of failing a single case.
  it.each([
    [biStatusLabel('OPPORTUNITY', 'PROSPECTING'), '初步接洽'],
    [biStatusLabel('CONTRACT', 'APPROVED'), '已通过'],
    [biStatusLabel('LEAD', 'LOST_IN_SPACE'), '状态待核实'],
    [biStatusLabel('LEAD', ''), '未提供'],
    [biSourceLabel('VISIT', 'SATISFIED'), '满意'],
    [biSourceLabel('PAYMENT', 'CNY'), 'CNY'],
    [biSourceLabel('LEAD', 'constructor'), '分类待核实'],
    [biFilterLabel('LEAD_NEW', 'source', 'IMPORT'), '导入'],
    [biFilterLabel('OPPORTUNITY_COUNT', 'status', 'WON'), '已赢单'],
    [biFilterLabel('LEAD_NEW', 'status', 'X'), '已设置（待核实）'],
    [biDateBasisLabel('created_at'), '创建时间'],
    [biDateBasisLabel('signed_at'), '统计口径待核实'],
    [biDateBasisLabel('签收日'), '签收日'],
  ])('%s', (text, words) => {
    expect(text).toBe(words);
  });

  it('names the groups of a figure, and leaves unknown ones to the screen', () => {
    const name = (dimension: 'OWNER' | 'SOURCE' | 'STATUS', metric: string, key: string) =>
      biGroupLabel({ dimension, metric }, key, (userId) => `人员${userId}`);
    expect(name('OWNER', 'LEAD_NEW', '2001')).toBe('人员2001');
    expect(name('STATUS', 'OPPORTUNITY_COUNT', 'PROPOSAL')).toBe('方案报价');
    expect(name('SOURCE', 'POOL_STOCK', 'RECYCLED')).toBe('自动回收');
    // Undefined, not a wording: biGroupRows chooses the text for an unknown group.
    expect(name('STATUS', 'LEAD_NEW', 'X')).toBeUndefined();
  });
});

it('says what is asked for on each kind of board', () => {
  const conditions = firstConditions();
  // Replaces what the present month gave; scope and currency keep their defaults, which the
  // expected line names.
  Object.assign(conditions, { month: '2026-12' });
  Object.assign(conditions.query, { end: '2027-01-01', start: '2026-12-01', status: 'NEW' });
  const summary = () => conditionSummary(conditions, () => '');
  expect(summary()).toBe(
    '2026-12-01 至 2027-01-01（止日不含） · 本人 · 金额币种 CNY · 状态：待跟进',
  );
  // The status is still NEW in the query, but a board about whole months is read without filters,
  // so the line no longer names it.
  beginBoard(conditions, '排行榜');
  expect(summary()).toBe('2026-12 完整自然月 · 本人 · 金额币种 CNY');
  // The ranking accepts a count; the completion rate does not, so beginBoard puts the contract
  // amount back.
  conditions.performanceMetric = 'FOLLOW_UP_COUNT';
  beginBoard(conditions, '完成率');
  expect(conditions.performanceMetric).toBe('CONTRACT_AMOUNT');
});

describe('on a phone', () => {
  const definition: BiMetricDefinition = {
    code: 'LEAD_NEW',
    dateBasis: 'created_at',
    dimensions: ['NONE', 'OWNER', 'STATUS', 'SOURCE'],
    monetary: false,
    name: '新增线索',
    rule: '',
    unit: '条',
  };

  it('groups leads by their source, everything else by owner or time', () => {
    // The metric offers OWNER too, but for leads SOURCE is tried first.
    expect(biDetailDimension(definition)).toBe('SOURCE');
    expect(biDetailDimension({ ...definition, code: 'OPPORTUNITY_COUNT' })).toBe('OWNER');
    // STATUS is wanted for lead metrics only and NONE for no metric, so nothing is left to group
    // by.
    const bare: BiMetricDefinition = {
      ...definition,
      code: 'CUSTOMER_STOCK',
      dimensions: ['NONE', 'STATUS'],
    };
    expect(biDetailDimension(bare)).toBeUndefined();
  });

  it.each<[Partial<BiMetricDefinition>, string, string]>([
    [{}, '1', '业务类型'],
    [{}, '3', '指标值'],
    [{ code: 'PAYMENT_AMOUNT', monetary: true }, '1', '金额'],
  ])('a record of %j with the value %s begins with %s', (change, value, label) => {
    // The cast covers the fields left out here, and the blank label makes the title fall back to
    // the general one.
    const record = { day: '', entityType: 'LEAD', label: ' ', value } as BiDetailItem;
    const card = biRecordCard(record, { ...definition, ...change }, () => '');
    expect(card.fields[0]?.label).toBe(label);
    expect(card.title).toBe('业务记录');
  });
});

it('goes on to the month that has begun, but not from days that were chosen', () => {
  const usual = firstConditions('2026-12');
  const chosen = firstConditions('2026-12');
  // Both parts differ from December as a whole, the month by being November and the range by its
  // start, so neither may move.
  Object.assign(chosen, { month: '2026-11', query: { ...chosen.query, start: '2026-12-15' } });
  for (const conditions of [usual, chosen]) turnMonth(conditions, '2026-12', '2027-01');
  expect(usual).toMatchObject({
    month: '2027-01',
    query: { end: '2027-02-01', start: '2027-01-01' },
  });
  expect(chosen).toMatchObject({
    month: '2026-11',
    query: { end: '2027-01-01', start: '2026-12-15' },
  });
});
