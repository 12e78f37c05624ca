/*
 * Covers the empty text, which returns before any clipboard call, and the fallback that runs when
 * the clipboard refuses.
 */
import { afterEach, expect, test, vi } from 'vitest';

import { copyText } from './copy-text';

afterEach(() => {
  vi.restoreAllMocks();
  // Clears the button that a test left in the shared document.
  document.body.replaceChildren();
});

test('an empty text never touches the clipboard', async () => {
  const write = vi.spyOn(navigator.clipboard, 'writeText');
  expect(await copyText('')).toBe(false);
  expect(write).not.toHaveBeenCalled();
});

test('a refused clipboard falls back to copying a selection and keeps the focus', async () => {
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new DOMException('refused'));
  const button = document.createElement('button');
  document.body.append(button);
  button.focus();
  let copied = '';
  // The textarea is gone once copyText resolves, so its value has to be read while the copy
  // command runs.
  vi.spyOn(document, 'execCommand').mockImplementation(() => {
    copied = (document.activeElement as HTMLTextAreaElement).value;
    return true;
  });
  expect(await copyText('诊断编号 42')).toBe(true);
  expect(copied).toBe('诊断编号 42');
  expect(document.activeElement).toBe(button);
  expect(document.querySelector('textarea')).toBeNull();
});
