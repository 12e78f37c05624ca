interface ScrollBox {
  clientWidth: number;
  scrollLeft: number;
  scrollWidth: number;
}

/** Less than this counts as no overflow: browsers round. */
const TOLERANCE = 2;

/** On which sides more chips wait. */
export function chipOverflow({ clientWidth, scrollLeft, scrollWidth }: ScrollBox) {
  const overflow = scrollWidth - clientWidth;
  if (overflow <= TOLERANCE) return { left: false, right: false };
  return { left: scrollLeft > TOLERANCE, right: scrollLeft < overflow - TOLERANCE };
}

/** Where a tap on an arrow leads: most of a row further, never beyond the ends. */
export function chipScrollTarget(box: ScrollBox, direction: -1 | 1): number {
  const step = Math.max(120, Math.round(0.72 * box.clientWidth));
  const overflow = Math.max(0, box.scrollWidth - box.clientWidth);
  return Math.min(Math.max(0, box.scrollLeft + direction * step), overflow);
}
