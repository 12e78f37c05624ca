import { inject, onScopeDispose, provide } from 'vue';
import type { InjectionKey } from 'vue';

import { askBeforeUnload } from '@/framework/before-unload';

import type { DropQuestion } from './confirm';

type HoldsInput = () => boolean;

interface UnsavedSections {
  question: DropQuestion | undefined;
  sections: Set<HoldsInput>;
}

const UNSAVED_SECTIONS_KEY: InjectionKey<UnsavedSections> = Symbol('unsaved sections');

/** For a page: whether a section below it, one that is saved on its own, holds unsaved input. */
export function provideUnsavedSections(question?: DropQuestion): () => boolean {
  const sections = new Set<HoldsInput>();
  provide(UNSAVED_SECTIONS_KEY, { question, sections });
  return () => [...sections].some((holdsInput) => holdsInput());
}

/** For such a section: has the page ask before its input is lost, and answers in which words. */
export function useUnsavedSection(holdsInput: HoldsInput): DropQuestion | undefined {
  const page = inject(UNSAVED_SECTIONS_KEY, undefined);
  page?.sections.add(holdsInput);
  askBeforeUnload(holdsInput);
  onScopeDispose(() => page?.sections.delete(holdsInput));
  return page?.question;
}
