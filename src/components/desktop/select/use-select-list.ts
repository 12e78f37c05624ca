import { computed, nextTick, ref, shallowRef, watch } from 'vue';

import { matchesKeyword } from '@/shared/search-text';

import type { SelectOption, SelectValue } from './option';

/** Drawn at a time: a company's customers are thousands. */
const STRETCH = 200;

/** The list of a select: what it offers, which entry the keyboard is on and what a key does. */
export function useSelectList(select: {
  choose: (value: SelectValue) => void;
  /** Takes the choice back, if that is possible. */
  clear: () => boolean;
  isChosen: (option: SelectOption) => boolean;
  locked: () => boolean;
  /** Typed text narrows the entries; otherwise the page brings others for it. */
  narrows: () => boolean;
  options: () => readonly SelectOption[];
  /** Brings the entry into view. */
  reveal: (index: number) => void;
}) {
  const open = ref(false);
  /** What was typed since the list opened. */
  const query = ref<string>();
  const active = ref(-1);
  /** Places of the first entry that is drawn, and of the one behind the last */
  const range = shallowRef({ end: STRETCH, start: 0 });

  const offered = computed(() => {
    const wanted = select.narrows() ? (query.value ?? '') : '';
    if (!wanted.trim()) return select.options();
    return select.options().filter(({ label }) => matchesKeyword([label], wanted));
  });
  const drawn = computed(() => {
    const { end, start } = range.value;
    return offered.value.slice(start, end).map((option, nth) => ({ index: start + nth, option }));
  });
  watch(
    () => open.value && offered.value,
    (shown, before) => shown && before && begin(query.value ? next(-1, 1) : chosenIndex()),
  );

  return { active, choose, drawn, hide, offered, onKeydown, onScroll, open, query, show, type };

  function show() {
    if (select.locked() || open.value) return;
    open.value = true;
    begin(chosenIndex());
  }

  function hide() {
    open.value = false;
    query.value = undefined;
  }

  function type(text: string) {
    query.value = text;
    show();
  }

  function choose(option: SelectOption | undefined) {
    if (option && !option.disabled && !select.locked()) select.choose(option.value);
  }

  function onKeydown(event: KeyboardEvent) {
    if (event.isComposing || event.altKey || event.ctrlKey || event.metaKey) return;
    if (!(open.value ? pressOpen(event) : pressClosed(event))) return;
    event.preventDefault();
    event.stopPropagation();
  }

  function pressClosed({ key, repeat }: KeyboardEvent): boolean {
    if (key === 'Backspace' || key === 'Delete') return select.clear();
    if (!['ArrowDown', 'ArrowUp', 'Enter', ' '].includes(key)) return false;
    if (!repeat) show();
    return true;
  }

  function pressOpen({ key, repeat, target }: KeyboardEvent): boolean {
    if (key === 'Tab') hide();
    if (key === 'Tab' || (key === ' ' && target instanceof HTMLInputElement)) return false;
    if (key === 'ArrowDown') goTo(next(active.value, 1));
    else if (key === 'ArrowUp') goTo(next(active.value, -1));
    else if (key === 'Escape') hide();
    else if (key !== 'Enter' && key !== ' ') return false;
    else if (!repeat) choose(offered.value[active.value]);
    return true;
  }

  function chosenIndex() {
    const index = offered.value.findIndex(select.isChosen);
    return index < 0 ? next(-1, 1) : index;
  }

  function next(from: number, step: number) {
    let index = from + step;
    while (offered.value[index]?.disabled) index += step;
    return offered.value[index] ? index : from;
  }

  function begin(index: number) {
    drawAround(index);
    goTo(index);
  }

  function goTo(index: number) {
    active.value = index;
    const { end, start } = range.value;
    if (index < start || index >= end) drawAround(index);
    void nextTick(() => select.reveal(index));
  }

  function drawAround(index: number) {
    const start = Math.max(0, index - STRETCH / 2);
    range.value = { end: start + STRETCH, start };
  }

  /** Draws more of them before an end comes into view; what is looked at stays where it is. */
  async function onScroll({ currentTarget }: Event) {
    const list = currentTarget as HTMLElement;
    const { clientHeight, scrollHeight, scrollTop } = list;
    const { end, start } = range.value;
    if (start > 0 && scrollTop < clientHeight) {
      range.value = { end, start: Math.max(0, start - STRETCH) };
      await nextTick();
      list.scrollTop = scrollTop + list.scrollHeight - scrollHeight;
    } else if (end < offered.value.length && scrollHeight - scrollTop < 2 * clientHeight) {
      range.value = { end: end + STRETCH, start };
    }
  }
}
