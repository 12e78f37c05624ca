/*
 * Lays out small hand-made sheets with `layOutSheet` and compares the result in a shortened form.
 * Each case of the table names a rule, gives a sheet and lists the parts of the layout that the
 * rule decides.
 */
import { expect, test } from 'vitest';

import type { SheetPreview } from '@/api/document-preview';

import { layOutSheet } from './sheet-layout';

/**
 * Turns each body cell into its text, a `!` for a note across the table, and its span, so that a
 * lone '注' in nine columns reads `注!×9`.
 */
const drawn = (sheet: SheetPreview) => {
  const { banners, bodyRows, colCount, headers } = layOutSheet(sheet);
  const rows = bodyRows.map((cells) =>
    cells.map(({ colSpan, isBannerNote, text }) => `${text}${isBannerNote ? '!' : ''}×${colSpan}`),
  );
  return { banners, colCount, headers, rows };
};

// In the case of the spans, the [9] makes nine columns. The first row has a span for each cell: 2,
// 1, and the last takes 9 - 3 = 6. The second has one span for two cells, so it is ignored: 1,
// then 8.
test.each<[string, SheetPreview, Partial<ReturnType<typeof drawn>>]>([
  [
    'leading single cells are titles when the banner lines are blank',
    { bannerLines: [' '], headers: ['甲', '乙'], rows: [['报价单', ''], [' 说明 '], ['1', '2']] },
    { banners: ['报价单', '说明'], headers: ['甲', '乙'], rows: [['1×1', '2×1']] },
  ],
  [
    'a title over the whole header row is split and leaves no header',
    { headers: ['单 / 号 / 日', '单 / 号 / 日'], rows: [['1', '2']] },
    { banners: ['单', '号', '日'], headers: [], rows: [['1×1', '2×1']] },
  ],
  [
    'behind a title the next full row is the header',
    { headers: ['', ''], rows: [['报价单'], [' 品名', '数量'], ['泵', '2']] },
    { banners: ['报价单'], headers: ['品名', '数量'], rows: [['泵×1', '2×1']] },
  ],
  [
    'a next row with one text that is not its first leaves no header',
    { headers: ['', ''], rows: [['报价单'], ['', '数量']] },
    { headers: [], rows: [['×1', '数量×1']] },
  ],
  [
    'blank headers at the end and a repeated header row are dropped, blank rows too',
    {
      bannerLines: ['x'],
      headers: ['品名', '数量', ' '],
      rows: [
        ['品名 ', '数量'],
        ['', null],
      ],
    },
    { headers: ['品名', '数量'], rows: [] },
  ],
  [
    'spans count only when they fit the row; the last cell takes what is left',
    {
      bannerLines: ['x'],
      headers: ['a', 'b', 'c', 'd'],
      rowColSpans: [[2, 1, 1], [9], []],
      rows: [
        ['1', '2', '3'],
        ['4', '5'],
        ['注', ''],
      ],
    },
    { colCount: 9, rows: [['1×2', '2×1', '3×6'], ['4×1', '5×8'], ['注!×9']] },
  ],
  [
    'a single column holds plain cells',
    { bannerLines: ['x'], headers: ['a'], rows: [['1']] },
    { colCount: 1, rows: [['1×1']] },
  ],
])('%s', (_, sheet, expected) => {
  // Parts that a case leaves out are not compared, but a listed array must match in length:
  // `headers: []` does demand that no header is left.
  expect(drawn(sheet)).toMatchObject(expected);
});
