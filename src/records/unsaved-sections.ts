import { inject, onScopeDispose, provide } from 'vue';
import type { InjectionKey } from 'vue';

type HoldsInput = () => boolean;

const UNSAVED_SECTIONS_KEY: InjectionKey<Set<HoldsInput>> = Symbol('unsaved sections');

/** For a page: whether a section below it, one that is saved on its own, holds unsaved input. */
export function provideUnsavedSections(): () => boolean {
  const sections = new Set<HoldsInput>();
  provide(UNSAVED_SECTIONS_KEY, sections);
  return () => [...sections].some((holdsInput) => holdsInput());
}

/** For such a section: has the page ask before its input is lost. */
export function useUnsavedSection(holdsInput: HoldsInput): void {
  const sections = inject(UNSAVED_SECTIONS_KEY, undefined);
  if (!sections) return;
  sections.add(holdsInput);
  onScopeDispose(() => sections.delete(holdsInput));
}
