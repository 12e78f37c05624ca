/*
 * Checks that hits ignore case, character width and outer blanks, and that they don't overlap:
 * 'aa' in 'aaa' is found once and leaves a single 'a'.
 */
import { expect, test } from 'vitest';

import { splitHits } from './split-hits';

/** Hits in brackets */
const marked = (text: string, keyword: string) =>
  splitHits(text, keyword)
    .map((segment) => (segment.hit ? `[${segment.text}]` : segment.text))
    .join('|');

test.each([
  ['ACME 与 acme 分部', 'acme', '[ACME]| 与 |[acme]| 分部'],
  ['杭州 云杉精密', ' 州 云 ', '杭|[州 云]|杉精密'],
  ['aaa', 'aa', '[aa]|a'],
  ['云杉（集团） ＣＲＭ', '(集团)crm', '云杉|[（集团） ＣＲＭ]'],
  ['云杉', '云杉', '[云杉]'],
  ['云杉', '  ', '云杉'],
  ['', '云杉', ''],
])('%s / %s', (text, keyword, result) => {
  expect(marked(text, keyword)).toBe(result);
});
