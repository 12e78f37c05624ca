/*
 * Checks how a room of 200 is shared: the amount's 10 letters at half of size 10, plus padding 10,
 * take 60.
 */
import { expect, it } from 'vitest';

import { columnWidths } from './column-widths';

const name = '龙门式三坐标测量机，含恒温罩、防震台、扫描测头与两年质保';

it.each([
  ['long texts leave the amounts whole', [name, '428,000.00'], [140, 60]],
  ['two long ones share what is left', [name, name, '428,000.00'], [70, 70, 60]],
  ['a table of short texts fills the room', ['单价', '折扣'], [100, 100]],
])('%s', (_, row, widths) => {
  expect(columnWidths([row, ['合计']], { padding: 10, room: 200, size: 10 })).toEqual(widths);
});
