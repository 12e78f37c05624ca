import type { Component } from 'vue';
import type { NavigationGuardWithThis } from 'vue-router';

import { isMobileLayout } from '@/shell/layout-decision';

export type ViewLoader = () => Promise<Component | { default: Component }>;

/** A page with a face for each layout; a phone never loads the desktop's. */
export function faces(desktop: ViewLoader, phone: ViewLoader): ViewLoader {
  return () => (isMobileLayout() ? phone() : desktop());
}

/** For pages that are still to come. */
export const placeholder: ViewLoader = () => import('@/views/_core/placeholder/Placeholder.vue');

/** The phone shell's own pages are no pages of the desktop. */
export const mobileLayoutOnly: NavigationGuardWithThis<undefined> = () =>
  isMobileLayout() || { path: '/', replace: true };
