/** The pages that a pager names, in order; `undefined` stands for those left out. */
export function pageNumbers(current: number, last: number): (number | undefined)[] {
  const from = Math.max(1, Math.min(current - 2, last - 4));
  const to = Math.min(last, Math.max(current + 2, 5));
  const near = Array.from({ length: Math.max(1, to - from + 1) }, (_, index) => from + index);
  return [
    ...(from > 1 ? [1] : []),
    ...(from > 2 ? [from === 3 ? 2 : undefined] : []),
    ...near,
    ...(to < last - 1 ? [to === last - 2 ? last - 1 : undefined] : []),
    ...(to < last ? [last] : []),
  ];
}
