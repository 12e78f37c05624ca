/*
 * Checks how a stage history is turned into the stage a lost opportunity stopped in, the stages it
 * skipped and its one-line summary. The histories come from one builder with fixed December 2026
 * times, and the summary gets a fixed clock, so the results do not depend on the day of the run.
 */
import { expect, test } from 'vitest';

import { skippedStages, stageBeforeLost, stageSummary } from './stage-story';

const change = (
  changedAt: string,
  toStage: 'LOST' | 'PROPOSAL' | 'WON',
  fromStage?: 'NEGOTIATION' | 'PROPOSAL' | 'PROSPECTING',
) => ({
  changedAt: `2026-12-${changedAt}T02:00:00Z`,
  fromStage,
  toStage,
});

test('a lost opportunity stopped where the latest loss that says so began', () => {
  const history = [
    change('03', 'LOST'),
    change('02', 'LOST', 'NEGOTIATION'),
    change('01', 'LOST', 'PROPOSAL'),
  ];
  expect(stageBeforeLost(history)).toBe('NEGOTIATION');
  expect(stageBeforeLost([])).toBeUndefined();
});

test.each([
  ['one that was moved past a stage', [change('01', 'WON', 'PROPOSAL')], ['NEGOTIATION']],
  [
    'one that went on from a later stage',
    [change('03', 'WON', 'NEGOTIATION'), change('01', 'PROPOSAL', 'PROSPECTING')],
    ['QUALIFICATION'],
  ],
  ['one that was lost on its way', [change('01', 'LOST', 'PROPOSAL')], []],
  ['one whose beginning is not told', [change('01', 'PROPOSAL')], []],
])('of %s, only what was never entered counts as skipped', (_what, history, skipped) => {
  expect(skippedStages(history)).toEqual(skipped);
});

// 18:00Z on 10 December is 02:00 on the 11th in Shanghai, hence the later date in the won case.
test.each([
  [{ stage: 'PROPOSAL' as const }, '当前阶段：方案报价 · 2026-12-09 进入，已 8 天'],
  [{ stage: 'QUALIFICATION' as const }, '当前阶段：需求确认'],
  [{ closeReason: '预算推迟', stage: 'LOST' as const }, '— 失单 · 原因：预算推迟'],
  [{ closedAt: '2026-12-10T18:00:00Z', stage: 'WON' as const }, '2026-12-11 赢单'],
])('%o reads "%s"', (opportunity, text) => {
  // From 02:00Z on the 9th to 01:00Z on the 18th is 8 days and 23 hours, which must read as 8.
  const now = Date.parse('2026-12-18T01:00:00Z');
  expect(stageSummary(opportunity, [change('09', 'PROPOSAL')], now)).toBe(text);
});
