import { expect, it } from 'vitest';

import { csvFileOf } from './spreadsheet';

it('marks what office programs would take for a formula as text', async () => {
  const file = csvFileOf([['=1+1', '+1', '-1', '@SUM(1)', '\t=1+1', '\r=1+1', '1=1']]);
  const cells = [`'=1+1`, `'+1`, `'-1`, `'@SUM(1)`, `'\t=1+1`, `'\r=1+1`, '1=1'];
  expect(await file.text()).toBe(`${cells.map((cell) => `"${cell}"`).join(',')}\r\n`);
});
