const covers = new WeakMap<HTMLElement, number>();

/** Takes what lies under a drawer out of reach; the answer gives it back. */
export function coverArea(area: HTMLElement | null | undefined): () => void {
  if (!area) return () => undefined;
  let covered = true;
  change(area, 1);
  return () => {
    if (covered) change(area, -1);
    covered = false;
  };
}

function change(area: HTMLElement, step: -1 | 1) {
  const count = (covers.get(area) ?? 0) + step;
  covers.set(area, count);
  area.inert = count > 0;
}
