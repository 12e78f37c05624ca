/*
 * Compares the handwritten full date with the one from `Intl`, at the first and last minute of a
 * day.
 */
import { expect, test } from 'vitest';

import { fullDateText } from './full-date';

test.each(['2027-01-01T00:00', '2026-11-29T23:59'])(
  'a full date reads as the browser writes it: %s',
  (text) => {
    // Without an offset the text is read as local time, so the expected day holds in any zone.
    const moment = new Date(text);
    const written = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'full' }).format(moment);
    expect(fullDateText(moment)).toBe(written);
  },
);
