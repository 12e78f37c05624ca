import { computed, nextTick, ref, watch } from 'vue';

import { matchesKeyword } from '@/shared/search-text';

import type { SelectOption, SelectValue } from './option';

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

  const offered = computed(() => {
    const wanted = select.narrows() ? (query.value ?? '') : '';
    if (!wanted.trim()) return select.options();
    return select.options().filter(({ label }) => matchesKeyword([label], wanted));
  });
  watch(
    () => open.value && offered.value,
    (shown, before) => shown && before && goTo(query.value ? next(-1, 1) : chosenIndex()),
  );

  return { active, choose, hide, offered, onKeydown, open, query, show, type };

  function show() {
    if (select.locked() || open.value) return;
    open.value = true;
    goTo(chosenIndex());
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

  function goTo(index: number) {
    active.value = index;
    void nextTick(() => select.reveal(index));
  }
}
