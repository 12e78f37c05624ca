import { expect, test } from 'vitest';

import { searchText } from './search-text';

test.each([
  ['云杉精密仪器有限公司(华东', '杭州云杉精密仪器有限公司（华东分公司）'],
  ['云杉·三坐标', '杭州云杉 · 三坐标测量设备'],
  ['ｋｈ-2026', 'KH-202611-0001'],
  [' ', '任何名称'],
])('%j finds %j', (wanted, name) => {
  expect(searchText(name)).toContain(searchText(wanted));
});
