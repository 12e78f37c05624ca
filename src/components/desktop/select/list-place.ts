/*
 * Turns the field's position into fixed distances and size limits for the list. While open is
 * true, every resize or scroll measures again and replaces the returned style; closing or
 * disposing of the scope removes the listeners.
 */
import { onScopeDispose, shallowRef, watch } from 'vue';
import type { CSSProperties, Ref } from 'vue';

const GAP = 4;

/** Keeps a list that floats over the page at its field: below, or above where there is more room. */
export function useListPlace(options: {
  field: Readonly<Ref<HTMLElement | null>>;
  highest?: number;
  open: Readonly<Ref<boolean>>;
  /** Of what is wider than its field */
  width?: number;
}) {
  const { field, highest = 264, open, width: ownWidth } = options;
  const place = shallowRef<CSSProperties>({});
  watch(open, (isOpen) => (isOpen ? follow() : leave()), { flush: 'sync' });
  onScopeDispose(leave);
  return place;

  function follow() {
    find();
    window.addEventListener('resize', find);
    // Scroll events of inner containers do not bubble, so they reach the window only in the
    // capture phase.
    window.addEventListener('scroll', find, { capture: true, passive: true });
  }

  function leave() {
    window.removeEventListener('resize', find);
    window.removeEventListener('scroll', find, { capture: true });
  }

  function find() {
    if (!field.value) return;
    const { bottom, left, right, top, width } = field.value.getBoundingClientRect();
    const below = window.innerHeight - bottom - 2 * GAP;
    const above = top - 2 * GAP;
    // In a window 900 high, a field from 700 to 732 has 160 below and 692 above, so the list opens
    // upwards at its full 264.
    const upwards = below < highest && above > below;
    const toTheLeft = ownWidth
      ? left + ownWidth > window.innerWidth
      : (left + right) / 2 > window.innerWidth / 2;
    place.value = {
      maxHeight: `${Math.min(highest, upwards ? above : below)}px`,
      minWidth: `${width}px`,
      ...(toTheLeft
        ? { maxWidth: `${right - 2 * GAP}px`, right: `${document.body.clientWidth - right}px` }
        : { left: `${left}px`, maxWidth: `${document.body.clientWidth - left - 2 * GAP}px` }),
      ...(upwards
        ? { bottom: `${window.innerHeight - top + GAP}px` }
        : { top: `${bottom + GAP}px` }),
    };
  }
}
