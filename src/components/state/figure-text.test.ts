/*
 * Renders FigureText to a string on the server and compares it in a short notation, with brackets
 * around each figure and commas between thousands.
 */
import { expect, it } from 'vitest';
import { createSSRApp, h } from 'vue';
import { renderToString } from 'vue/server-renderer';

import FigureText from './FigureText';

/**
 * The thousands are replaced first: their closing tags stand inside a figure, whose pattern would
 * otherwise end at the first of them.
 */
const drawn = async (text: string) =>
  (await renderToString(createSSRApp(() => h(FigureText, { text }))))
    .replaceAll(/<!--.*?-->/g, '')
    .replaceAll(/<span class="thousands">(.*?)<\/span>/g, ',$1')
    .replaceAll(/<span class="figure">(.*?)<\/span>/g, '[$1]');

// 2016.00 is an amount, but 2026.12 reads as a month and stays plain; so does 900.00, with fewer
// than four digits.
it.each([
  ['回款 · HK-202612-0001', '回款 · [HK-202612-0001]'],
  ['2 天（2026-12-15 19:30 提交）', '2 天[（2026-12-15 19:30] 提交）'],
  ['1280000.00 CNY', '[1,280,000.00] CNY'],
  ['金额 9294.96，已收 387.29，税 2016.00', '金额 [9,294.96，]已收 387.29，税 [2,016.00]'],
  ['云杉，HK-202612-0036，已付（2016.00）', '云杉，[HK-202612-0036，]已付[（2,016.00）]'],
  ['支出 ¥900.00 / ¥1500.00', '支出 ¥900.00 / [¥1,500.00]'],
  ['12345678901234567.89', '[12,345,678,901,234,567.89]'],
  ['1,280,000.00', '1,280,000.00'],
  ['2026.12 到货，2026.12.01 验收', '2026.12 到货，2026.12.01 验收'],
  ['太原晋阳矿山安全（集团）有限公司', '太原晋阳矿山安全[（集团）]有限公司'],
  ['杭州云杉精密仪器有限公司', '杭州云杉精密仪器有限公司'],
])('keeps the figures of "%s" together', async (text, expected) => {
  expect(await drawn(text)).toBe(expected);
});
