import { onScopeDispose, shallowRef, watch } from 'vue';
import type { CSSProperties, Ref } from 'vue';

const GAP = 4;
const HIGHEST = 264;

/** Keeps a list that floats over the page at its field: below, or above where there is more room. */
export function useListPlace(options: {
  field: Readonly<Ref<HTMLElement | null>>;
  open: Readonly<Ref<boolean>>;
}) {
  const { field, open } = options;
  const place = shallowRef<CSSProperties>({});
  watch(open, (isOpen) => (isOpen ? follow() : leave()), { flush: 'sync' });
  onScopeDispose(leave);
  return place;

  function follow() {
    find();
    window.addEventListener('resize', find);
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
    const upwards = below < HIGHEST && above > below;
    const middle = (left + right) / 2;
    place.value = {
      maxHeight: `${Math.min(HIGHEST, upwards ? above : below)}px`,
      minWidth: `${width}px`,
      ...(middle > window.innerWidth / 2
        ? { maxWidth: `${right - 2 * GAP}px`, right: `${document.body.clientWidth - right}px` }
        : { left: `${left}px`, maxWidth: `${document.body.clientWidth - left - 2 * GAP}px` }),
      ...(upwards
        ? { bottom: `${window.innerHeight - top + GAP}px` }
        : { top: `${bottom + GAP}px` }),
    };
  }
}
