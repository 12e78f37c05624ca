/*
 * Checks that a keyword is found whatever its width, case or spacing, and that a percent sign
 * matches only itself.
 */
import { expect, test } from 'vitest';

import { matchesKeyword } from './search-text';

test.each([
  ['云杉精密仪器有限公司(华东', '杭州云杉精密仪器有限公司（华东分公司）', true],
  ['云杉·三坐标', '杭州云杉 · 三坐标测量设备', true],
  ['ｋｈ-2026', 'KH-202611-0001', true],
  [' ', '任何名称', true],
  ["o'neil 100%_<B>🚀", "O'Neil 100%_<b> 🚀", true],
  ['1%0', '100', false],
  ['云杉', undefined, false],
])('%j in %j: %s', (wanted, name, found) => {
  expect(matchesKeyword([undefined, name], wanted)).toBe(found);
});
