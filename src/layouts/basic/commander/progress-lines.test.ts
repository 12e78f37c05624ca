/*
 * Checks the lines shown while a run goes on: the line per minute, the agent's own notes, and the
 * line before the first minute. The sample log has the instruction at sequence 2 and a search at
 * 3, so entries numbered below 2 belong to an earlier turn.
 */
import { expect, it } from 'vitest';

import type { CommanderEvent, CommanderSession } from '@/api/agent/commander';

import { immediateStatusLine, minuteProgressLine, serverProgressLine } from './progress-lines';

const event = (sequence: number, eventType: string, payload = {}): CommanderEvent => ({
  eventType,
  payload,
  sequence,
});
const session = (more: Partial<CommanderSession>): CommanderSession => ({
  approvalMode: 'AUTO_SAVE_DRAFTS',
  sessionId: 's',
  status: 'RUNNING',
  ...more,
});
const turn = event(2, 'USER_TURN', { message: '汇总' });
const search = event(3, 'TOOL_RESULT', { tool: 'crm_search_records' });
/**
 * Holds an id, a full-width semicolon and sixty more characters, so it goes through both cleaning
 * and cutting.
 */
const title = `核对 8c4b2c0e-7a52-4a8f-9d2e-0b7f6d1c3a55 报价；${'整理'.repeat(30)}`;
const todos = [{ id: '1', status: 'IN_PROGRESS', title }];

it('tells how long a run takes and at what it is', () => {
  const long = minuteProgressLine(
    { events: [turn], session: session({ stepCount: 12, todos }) },
    3,
  );
  // The prefix takes 15 characters and the ending 5, which leaves 30 for the activity: exactly 50
  // together.
  expect(long).toHaveLength(50);
  expect(long).toMatch(/^已运行3分钟，完成12步，正在推进“核对 报价 整理.+…”，请稍候。$/);
  expect(minuteProgressLine({ events: [turn, search] }, 0)).toBe(
    '已运行1分钟，正在检索业务记录并梳理结论，请稍候。',
  );
  // The same search, now before the instruction, must not be told as work on the present turn.
  const earlier = { ...search, sequence: 1 };
  expect(minuteProgressLine({ events: [earlier, turn] }, 2)).toContain(
    '综合分析企业数据并整理方案',
  );
});

it('prefers the agent’s own words, as long as they are of this turn and of this minute', () => {
  const note = (sequence: number, message: string, elapsedMinutes?: number) =>
    event(sequence, 'PROGRESS_FEEDBACK', { elapsedMinutes, message });
  expect(serverProgressLine([note(1, '旧'), turn], 1)).toBe('');
  const log = [turn, note(3, '两分钟', 2), note(4, '新', undefined)];
  // The note without elapsedMinutes counts as minute 1. So minute 1 takes it as the newest, minute
  // 2 passes over it to the older note made for minute 2, and minute 3 finds none.
  expect([1, 2, 3].map((minute) => serverProgressLine(log, minute))).toEqual(['新', '两分钟', '']);
});

it('has something to say before the first minute', () => {
  const state = { baseline: 0, echoPending: false, gateBusy: false };
  const run = { events: [turn, search], session: session({ todos }) };
  expect(immediateStatusLine(run, { ...state, gateBusy: true })).toMatch(/^已收到您的确认/);
  expect(immediateStatusLine(run, state)).toContain('已完成「检索业务记录」读取');
  expect(immediateStatusLine({ ...run, events: [turn] }, state)).toContain('正在推进“核对 报价');
  expect(immediateStatusLine({ events: [] }, state)).toMatch(/^已收到您的指令/);
});
