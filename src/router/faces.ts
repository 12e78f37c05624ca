import { h } from 'vue';
import type { Component } from 'vue';
import type { NavigationGuardWithThis } from 'vue-router';

import type { DesktopSuggestedKey } from '@/shell/desktop-suggested';
import { isMobileLayout } from '@/shell/layout-decision';
import type { ReminderInboxPath } from '@/views/office/reminders/mobile/reminder-rows';

type ViewLoader = () => Promise<Component | { default: Component }>;

/** A page with a face for each layout; a phone never loads the desktop's. */
export function faces(desktop: ViewLoader, phone: ViewLoader): ViewLoader {
  return () => (isMobileLayout() ? phone() : desktop());
}

/** Work for a computer: a phone explains it in place of the page. */
export function desktopWork(feature: DesktopSuggestedKey, desktop: ViewLoader): ViewLoader {
  return faces(desktop, async () => {
    const { default: page } = await import('@/views/_core/desktop-explain/MobileExplainPage.vue');
    // An object: the router would take a bare function for a loader again.
    return { render: () => h(page, { feature }) };
  });
}

/** On a phone the reminder pages share one, which is told whose turn it is. */
export function reminderInbox(inbox: ReminderInboxPath): ViewLoader {
  return async () => {
    const { default: page } =
      await import('@/views/office/reminders/mobile/NotificationHostMobile.vue');
    return { render: () => h(page, { inbox }) };
  };
}

/** The phone shell's own pages are no pages of the desktop. */
export const mobileLayoutOnly: NavigationGuardWithThis<undefined> = () =>
  isMobileLayout() || { path: '/', replace: true };
