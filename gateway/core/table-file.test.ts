/*
 * Checks how a CSV is trimmed and how its lines are counted.
 */
import { expect, it } from 'vitest';

import { readTable } from './table-file';

const read = (text: string) => readTable(new File([text], 'a.csv'), 'csv');

it('leaves out the columns behind the last one, not one without a name', async () => {
  const rows = await read('名称,手机,,\r\n云杉,1,,\r\n,,,\r\n');
  expect(rows.map(({ cells }) => cells)).toEqual([
    ['名称', '手机'],
    ['云杉', '1'],
  ]);
  // The second row fills two columns, so the unnamed header stays as an empty text.
  const [head] = await read('名称,,\r\n云杉,1,\r\n');
  expect(head?.cells).toEqual(['名称', '']);
});

it('tells in which line a formula stands', async () => {
  // The empty second line counts, too.
  await expect(read('名称\r\n\r\n=A1\r\n')).rejects.toMatchObject({ line: 3 });
});
