/*
 * Checks the choice of a suggested question from the typed text, the page and the last question.
 * The order of the examples matters, because the first of equal scores wins.
 */
import { expect, it } from 'vitest';

import { suggestExampleQuestion } from './question-suggestions';

const examples = [
  '本企业本月线索有多少？',
  '本月业绩概览',
  '今年回款有多少？',
  '本月回款有多少？',
  '本部门本月回款有多少？',
  '本月新增线索有多少？',
  '上月新增线索有多少？',
].map((question) => ({ category: '示例', question }));

// Typed `本月回款` scores 11, ten for the matching start and one for the topic; `天气` scores 0, which
// typed text must exceed.
it.each<[text: string, path: string, last: string, suggested: string | undefined]>([
  ['', '/sales/leads', '', '本月新增线索有多少？'],
  ['', '/sales/leads', '本月 新增线索有多少', '上月新增线索有多少？'],
  ['', '/sales/visits', '', '本月业绩概览'],
  // No example on the topic: the first without a scope
  ['', '/sales/customers', '', '本月业绩概览'],
  ['本月回款', '/sales/leads', '', '本月回款有多少？'],
  ['回款', '/sales/leads', '', '今年回款有多少？'],
  ['本部门回款', '/sales/leads', '', '本部门本月回款有多少？'],
  ['上周线索', '/sales/leads', '', undefined],
  ['天气', '/sales/leads', '', undefined],
  ['2025-01-31的回款', '/sales/leads', '', undefined],
  ['回款 usd', '/sales/leads', '', undefined],
])('"%s" on %s after "%s"', (text, path, last, suggested) => {
  expect(suggestExampleQuestion(examples, text, path, last)).toBe(suggested);
});
