/**
 * Keeps a custom property on an element in step with two theme colours read from its computed
 * style. Both sources are parsed first; depending on the browser the property then gets a fixed
 * `color-mix()` expression or a computed `rgb()` value, and it is removed when a source cannot be
 * parsed. Starting applies this at once, and attribute changes and animation frames apply it
 * again. What was last written is remembered, so a value set by someone else is noticed and left
 * alone, also when stopping.
 */
const VARIABLE = '--crm-text-muted-derived';
/**
 * The variables inside are resolved by the browser, so this text stays the same whatever the theme
 * colours are.
 */
const NATIVE_MIX = 'color-mix(in srgb, hsl(var(--muted-foreground)) 92%, hsl(var(--foreground)))';

export type MutedTextResolution =
  | { mode: 'external'; reason: 'external-owner' }
  | { mode: 'fallback'; reason: 'invalid-source' }
  | { mode: 'native'; value: string }
  | { mode: 'rgb'; value: string };

type Channels = [number, number, number];

/**
 * Factors that turn a hue into degrees: `100grad` is 100 * 0.9 = 90.
 */
const degreesPerUnit: Record<string, number> = {
  '': 1,
  deg: 1,
  grad: 0.9,
  rad: 180 / Math.PI,
  turn: 360,
};
const amount = String.raw`[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?`;
const hslChannels = new RegExp(
  String.raw`^(${amount})(deg|grad|rad|turn)?\s+(${amount})%\s+(${amount})%$`,
  'i',
);

/** Red, green and blue (0 to 255, not rounded) of `213 13% 40%`, with or without `hsl()` around. */
export function parseHslChannels(text: string): Channels | undefined {
  const trimmed = text.trim();
  const inner = /^hsl\((.*)\)$/is.exec(trimmed)?.[1]?.trim() ?? trimmed;
  // Text that does not match leaves the parts undefined; they become NaN below and end in the
  // `undefined` result.
  const [, hueText, unit = '', saturationText, lightnessText] = hslChannels.exec(inner) ?? [];
  const saturation = Number(saturationText) / 100;
  const lightness = Number(lightnessText) / 100;
  const degrees = Number(hueText) * (degreesPerUnit[unit.toLowerCase()] ?? NaN);
  if (!isPart(saturation) || !isPart(lightness) || !Number.isFinite(degrees)) return undefined;

  // The second modulo brings negative hues into range: -90 becomes 270, and 360 becomes 0.
  const hue = ((degrees % 360) + 360) % 360;
  const chroma = saturation * Math.min(lightness, 1 - lightness);
  const channel = (offset: number): number => {
    // For `0.5turn 100% 50%` hue is 180 and chroma 0.5. Offset 0 gives position 6, so 255 * (0.5 -
    // 0.5) = 0; offsets 8 and 4 give positions 2 and 10, both 255.
    const position = (offset + hue / 30) % 12;
    return 255 * (lightness - chroma * Math.max(-1, Math.min(position - 3, 9 - position, 1)));
  };
  return [channel(0), channel(8), channel(4)];
}

/**
 * NaN fails both comparisons, so a missing number is refused too.
 */
const isPart = (value: number): boolean => value >= 0 && value <= 1;

/** The muted text colour moved 8 % towards the foreground. */
export function resolveMutedTextColor(
  muted: string,
  foreground: string,
  nativeMixing: boolean,
): MutedTextResolution {
  const from = parseHslChannels(muted);
  const to = parseHslChannels(foreground);
  // Checked before the native case, so an unusable source gives the fallback in either mode.
  if (!from || !to) return { mode: 'fallback', reason: 'invalid-source' };
  if (nativeMixing) return { mode: 'native', value: NATIVE_MIX };
  const mixed = from.map((channel, index) => {
    // Muted 127.5 and foreground 0 give (127.5 * 92 + 0) / 100 = 117.3; rounding to 8 places drops
    // floating-point residue.
    const value = (channel * 92 + (to[index] ?? 0) * 8) / 100;
    return Number(value.toFixed(8));
  });
  return { mode: 'rgb', value: `rgb(${mixed.join(' ')})` };
}

/** Keeps the derived colour in a variable of the element until stopped. */
export function startMutedTextColor(
  element: HTMLElement,
  options: { supportsNativeMix?: boolean } = {},
) {
  const nativeMixing =
    options.supportsNativeMix ?? CSS.supports('color', 'color-mix(in srgb, black 92%, white)');
  const { style } = element;
  const before = { priority: style.getPropertyPriority(VARIABLE), value: readInline() };
  let sources = '';
  let written: string | undefined;
  let resolution: MutedTextResolution | undefined;
  let frame = 0;
  let stopped = false;

  const observer = new MutationObserver((records) => {
    const changed = apply();
    // The own write is no reason to look again.
    observer.takeRecords();
    if (changed || records.some((record) => record.attributeName !== 'style')) schedule();
  });
  // Only attributes of this very element are watched. A colour that changes without them needs
  // `refresh`.
  observer.observe(element, { attributeFilter: ['class', 'style', 'data-theme'] });
  apply();
  schedule();

  return { getResolution: () => resolution, refresh: schedule, stop };

  /** Answers whether the colours that it is made of have changed. */
  function apply(): boolean {
    if (stopped) return false;
    // The first pass has written nothing yet and takes the variable over. Later a foreign value,
    // or one with a priority, stops the writing until the own value stands there again.
    if (written !== undefined && !ownsVariable()) {
      report({ mode: 'external', reason: 'external-owner' });
      return false;
    }
    const computed = getComputedStyle(element);
    const muted = computed.getPropertyValue('--muted-foreground').trim();
    const foreground = computed.getPropertyValue('--foreground').trim();
    const changed = `${muted}|${foreground}` !== sources;
    sources = `${muted}|${foreground}`;
    const next = resolveMutedTextColor(muted, foreground, nativeMixing);
    const value = 'value' in next ? next.value : '';
    if (readInline() !== value || style.getPropertyPriority(VARIABLE)) write(value);
    // Read back from the style, because `ownsVariable()` compares with what the style returns.
    written = readInline();
    report(next);
    return changed;
  }

  function report(next: MutedTextResolution): void {
    // An equal result keeps the earlier object, so `getResolution` changes identity only with its
    // content.
    if (JSON.stringify(next) === JSON.stringify(resolution)) return;
    resolution = next;
  }

  function schedule(): void {
    // A frame that is already waiting serves all requests made before it runs.
    if (stopped || frame) return;
    frame = requestAnimationFrame(() => {
      frame = 0;
      apply();
    });
  }

  function stop(): void {
    if (stopped) return;
    stopped = true;
    observer.disconnect();
    cancelAnimationFrame(frame);
    // The inline value and priority from before the start come back, unless another writer has
    // taken the variable meanwhile.
    if (ownsVariable()) write(before.value, before.priority);
  }

  function ownsVariable(): boolean {
    return readInline() === written && !style.getPropertyPriority(VARIABLE);
  }

  function readInline(): string {
    return style.getPropertyValue(VARIABLE);
  }

  function write(value: string, priority = ''): void {
    if (value) style.setProperty(VARIABLE, value, priority);
    else style.removeProperty(VARIABLE);
  }
}
