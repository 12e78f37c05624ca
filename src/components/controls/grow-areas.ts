// One for all of them: what is measured at once needs the page laid out only once.
let sizes: ResizeObserver | undefined;
const waiting = new Set<HTMLTextAreaElement>();

/** Keeps a text area as high as its text, also when it comes into sight or becomes narrower. */
export function keepGrown(area: HTMLTextAreaElement): () => void {
  growSoon(area);
  sizes ??= new ResizeObserver((entries) => {
    for (const { target } of entries) growSoon(target as HTMLTextAreaElement);
  });
  sizes.observe(area);
  return () => sizes?.unobserve(area);
}

/** Its text has changed. */
export function growSoon(area: HTMLTextAreaElement): void {
  if (waiting.size === 0) queueMicrotask(growAll);
  waiting.add(area);
}

function growAll(): void {
  const areas = [...waiting].map((area) => {
    const frame = area.parentElement;
    return { area, frame, kept: frame?.style.minHeight ?? '', space: frame?.offsetHeight ?? 0 };
  });
  waiting.clear();
  for (const { area, frame, space } of areas) {
    // Without the text's height for a moment, what scrolls around it would jump.
    if (frame) frame.style.minHeight = `${space}px`;
    area.style.height = '';
  }
  const heights = areas.map(({ area: { clientHeight, offsetHeight, scrollHeight } }) =>
    scrollHeight > clientHeight ? `${scrollHeight + offsetHeight - clientHeight}px` : '',
  );
  for (const [nth, { area, frame, kept }] of areas.entries()) {
    area.style.height = heights[nth] ?? '';
    if (frame) frame.style.minHeight = kept;
  }
}
