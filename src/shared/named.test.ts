/*
 * Places names in a Chinese sentence and checks that stray direction marks vanish while
 * right-to-left names are isolated.
 */
import { expect, test } from 'vitest';

import { named } from './named';

test.each([
  ['王建国', '王建国'],
  ['\u202e王建国\u2069', '王建国'],
  ['אבג', '\u2068אבג\u2069'],
  [undefined, ''],
])('"%s" turns no sentence', (name, shown) => {
  expect(`对象：${named(name)}。`).toBe(`对象：${shown}。`);
});
