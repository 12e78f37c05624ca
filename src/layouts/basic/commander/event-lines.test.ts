/*
 * Checks the wording of log entries and the links found in the agent's texts. The table pairs an
 * event kind and payload with the exact line expected, mostly for payloads with blank, missing or
 * odd values.
 */
import { expect, it } from 'vitest';

import { describeCommanderEvent, isShownEvent } from './event-lines';
import { splitRouteLinks } from './route-links';

const line = (eventType: string, payload?: Record<string, unknown>) =>
  describeCommanderEvent({ eventType, payload, sequence: 1 });

// Among the rules held here: a blank reason leaves no empty brackets, a blank answer gives way to
// the option id, and a null summary gives way to the overall status. An approval of 'yes' counts
// as a refusal, since only true approves.
it.each([
  [
    'TOOL_RESULT',
    { summary: ' 客户2条 ', tool: 'crm_search_records' },
    '步骤进展：已完成「检索业务记录」数据读取 · 客户2条',
  ],
  [
    'TOOL_RESULT',
    { blocked: true, reason: '', tool: 'crm_search_records' },
    '安全与校验提示：检索业务记录未完成',
  ],
  ['TOOL_RESULT', { blocked: true, reason: '无权限' }, '安全与校验提示：业务步骤未完成（无权限）'],
  [
    'TOOL_CALL_COMPLETED',
    { toolName: 'wps_generate_contract' },
    '写入回执：生成购买合同草稿已落库',
  ],
  ['TOOL_CALL_COMPLETED', { tool: 'own_tool' }, '写入回执：own_tool已落库'],
  ['QUESTION_ANSWERED', { answerText: ' ', selectedOptionId: 'opt-2' }, '已提交确认：opt-2'],
  ['UI_ACTION_COMPLETED', { overallStatus: 'EXECUTED', summary: null }, '页面操控回执：EXECUTED'],
  ['SUBAGENT_RUN', { childSteps: 3 }, '只读子智能体调研已完成（共 3 步）'],
  ['COMBINATOR_RUN', {}, '数据组合分析已完成'],
  ['APPROVAL_DECIDED', { approved: 'yes' }, '确认记录：已拒绝本次写入'],
  ['TURN_FAILED', undefined, '执行中止：请核对当前会话状态后重试'],
])('%s %j', (eventType, payload, text) => {
  expect(line(eventType, payload)).toBe(text);
});

it('shows nothing of kinds that it does not know', () => {
  expect(isShownEvent({ eventType: 'HEARTBEAT', sequence: 1 })).toBe(false);
  // A plain lookup would find the toString that every object inherits, and treat it as a known
  // kind.
  expect(isShownEvent({ eventType: 'toString', sequence: 1 })).toBe(false);
});

it('finds links within the application, and only those', () => {
  const label = '客'.repeat(121);
  expect(splitRouteLinks('查看[客户详情](/sales/customers?entityId=1)。')).toEqual([
    { text: '查看' },
    { path: '/sales/customers?entityId=1', text: '客户详情' },
    { text: '。' },
  ]);
  // In turn: an address outside the application, a space, a hash sign, and a label of 121
  // characters where 120 is the limit. Each text must come back whole as one plain part.
  for (const text of ['[a](https://b.cn)', '[a](/b c)', '[a](/b#c)', `[${label}](/b)`]) {
    expect(splitRouteLinks(text)).toEqual([{ text }]);
  }
  expect(splitRouteLinks('')).toEqual([]);
});
