/*
 * Checks that a label loses its star, bracketed note and leading request, while a slash inside the
 * name stays.
 */
import { expect, it } from 'vitest';

import { shortLabel } from './field-labels';

it.each([
  ['访客称呼 *', '访客称呼'],
  ['选择目标媒体账号 *（可同时多选抖音、小红书等多个账号）', '目标媒体账号'],
  ['关联市场活动（可选 · 选择已立项活动）', '关联市场活动'],
  ['官方账号 ID / 原始号', '官方账号 ID / 原始号'],
])('calls "%s" by its name alone', (label, name) => {
  expect(shortLabel(label)).toBe(name);
});
