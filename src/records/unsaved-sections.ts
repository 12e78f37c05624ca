export { provideUnsavedSections, useUnsavedSection } from '@/components/desktop/unsaved-sections';
