const widest = 460;

interface DragLimits {
  max: number;
  min: number;
}

/** How far the edge of the sidebar may be dragged; a rail at its left stays as it is. */
export function dragLimits(collapseWidth: number, railWidth = 0): DragLimits {
  return { max: railWidth + widest, min: railWidth + collapseWidth };
}

export function withinLimits(position: number, { max, min }: DragLimits): boolean {
  return position >= min && position <= max;
}

/** The whole-pixel position at which a drag ends. */
export function settle(position: number, { max, min }: DragLimits): number {
  return Math.round(Math.min(max, Math.max(min, position)));
}
