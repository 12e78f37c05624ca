/*
 * Checks the derived muted colour on three levels: parsing of channels, mixing without browser
 * support, and the running watcher on a real element. The element cases need a browser that
 * computes styles and reports mutations.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';

import { parseHslChannels, resolveMutedTextColor, startMutedTextColor } from './muted-text-color';

describe('parseHslChannels', () => {
  // The accepted cases cover a turn, a negative hue (-90 counts as 270) and gradians (100 are 90
  // degrees). The refused ones have commas, a saturation above 100 %, an open bracket or no text.
  it.each([
    ['0 0% 50%', [127.5, 127.5, 127.5]],
    ['hsl( 0.5turn 100% 50% )', [0, 255, 255]],
    ['-90 100% 50%', [127.5, 0, 255]],
    ['100grad 100% 50%', [127.5, 255, 0]],
    ['0, 0%, 50%', undefined],
    ['0 120% 50%', undefined],
    ['hsl(0 0% 50%', undefined],
    ['', undefined],
  ])('%s', (text, expected) => {
    const channels = parseHslChannels(text)?.map((channel) => Number(channel.toFixed(6)));
    expect(channels).toEqual(expected);
  });
});

it('mixes the muted colour itself where the page cannot', () => {
  expect(resolveMutedTextColor('0 0% 50%', '0 0% 0%', false)).toEqual({
    mode: 'rgb',
    value: 'rgb(117.3 117.3 117.3)',
  });
});

describe('on an element', () => {
  const variable = '--crm-text-muted-derived';
  let element: HTMLElement;

  beforeEach(() => {
    element = document.createElement('div');
    // The sources stand inline on the element, so changing one is a `style` mutation that the
    // observer sees.
    element.style.cssText = '--muted-foreground: 0 0% 50%; --foreground: 0 0% 0%';
    document.body.append(element);
  });
  afterEach(() => element.remove());

  it('follows the theme until stopped and then leaves no trace', async () => {
    const muted = startMutedTextColor(element, { supportsNativeMix: false });
    expect(element.style.getPropertyValue(variable)).toBe('rgb(117.3 117.3 117.3)');
    element.style.setProperty('--muted-foreground', '0 0% 100%');
    // Mutation observers call back after the current code, hence the polling. White gives 255 *
    // 0.92 = 234.6.
    await expect
      .poll(() => element.style.getPropertyValue(variable))
      .toBe('rgb(234.6 234.6 234.6)');
    muted.stop();
    expect(element.style.getPropertyValue(variable)).toBe('');
  });

  it('leaves the variable to another writer', async () => {
    // Without the option the browser's own support decides, so expecting `native` requires one
    // that knows `color-mix()`.
    const muted = startMutedTextColor(element);
    expect(muted.getResolution()?.mode).toBe('native');
    element.style.setProperty(variable, 'red');
    await expect.poll(() => muted.getResolution()?.mode).toBe('external');
    // Stopping must not restore anything here, since the variable no longer holds the watcher's
    // value.
    muted.stop();
    expect(element.style.getPropertyValue(variable)).toBe('red');
  });
});
