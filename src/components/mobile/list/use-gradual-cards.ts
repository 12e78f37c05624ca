import { onScopeDispose, shallowRef, watch, type Ref } from 'vue';

import type { ListItemKey } from '@/components/mobile/list/query';

const NEW_CARDS_PER_FRAME = 5;
/** Those of a list that the user still waits for come at once: each frame has a price of its own. */
const FIRST_CARDS_PER_FRAME = 20;
const GROUP_SIZE = 20;

/**
 * The records to draw by now. New ones come a few per frame, so that a batch never holds the screen
 * up, and in groups that stay the same object while their records do, so that they are not drawn again.
 */
export function useGradualCards<T>(
  items: () => readonly T[],
  key: (item: T) => ListItemKey,
): Readonly<Ref<readonly (readonly T[])[]>> {
  const groups = shallowRef<readonly (readonly T[])[]>([]);
  let drawn: ReadonlySet<ListItemKey> = new Set();
  let frame = 0;
  let step = FIRST_CARDS_PER_FRAME;

  function start() {
    cancelAnimationFrame(frame);
    step = drawn.size > 0 ? NEW_CARDS_PER_FRAME : FIRST_CARDS_PER_FRAME;
    // The coming frame already has the cards drawn now.
    if (!drawMore()) frame = requestAnimationFrame(continueNextFrame);
  }

  function continueNextFrame() {
    frame = requestAnimationFrame(() => {
      if (!drawMore()) continueNextFrame();
    });
  }

  /** True when everything is drawn. */
  function drawMore(): boolean {
    const all = items();
    let fresh = 0;
    const limit = all.findIndex((item) => !drawn.has(key(item)) && ++fresh > step);
    const now = limit < 0 ? all : all.slice(0, limit);
    drawn = new Set(now.map(key));
    groups.value = regroup(now, groups.value);
    return limit < 0;
  }

  watch(items, start, { immediate: true });
  onScopeDispose(() => cancelAnimationFrame(frame));
  return groups;
}

function regroup<T>(items: readonly T[], before: readonly (readonly T[])[]) {
  const groups: (readonly T[])[] = [];
  for (let start = 0; start < items.length; start += GROUP_SIZE) {
    const group = items.slice(start, start + GROUP_SIZE);
    const known = before[groups.length];
    const same =
      known?.length === group.length && group.every((item, index) => item === known[index]);
    groups.push(same ? known : group);
  }
  return groups;
}
