/*
 * Pins what an exported file does to risky cells, and that reading it back gives the original
 * texts.
 */
import { expect, it } from 'vitest';

import { csvFileOf, spreadsheetOf } from './spreadsheet';
import { readTable } from './table-file';

it('marks what office programs would take for a formula, or cut short, as text', async () => {
  // Twenty digits, more than a spreadsheet number holds exactly. `1=1` stays unmarked, since its
  // sign is not in front.
  const invoice = '25332000000012345678';
  const file = csvFileOf([['=1+1', '+1', '-1', '@SUM(1)', '\t=1+1', '\r=1+1', invoice, '1=1']]);
  const cells = [`'=1+1`, `'+1`, `'-1`, `'@SUM(1)`, `'\t=1+1`, `'\r=1+1`, `'${invoice}`, '1=1'];
  expect(await file.text()).toBe(`${cells.map((cell) => `"${cell}"`).join(',')}\r\n`);
});

it.each(['csv', 'xlsx'] as const)('an exported %s file can be imported again', async (format) => {
  // The formula sign and the leading zeros must survive both ways, without the mark showing up.
  const rows = [
    ['名称', '手机'],
    ['云杉 <精密> & 仪器', '13800138000'],
    ['=云杉', '008613800138001'],
  ];
  const file = new File([await spreadsheetOf(rows, format).blob()], `a.${format}`);
  expect((await readTable(file, format)).map(({ cells }) => cells)).toEqual(rows);
});
