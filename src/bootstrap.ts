import { createApp, nextTick } from 'vue';

import { sendDesktopLink } from './api/desktop-reminder';
import App from './App.vue';
import { installDirectives } from './framework/directives';
import { followDocumentTitle } from './framework/document-title';
import { setupLocaleMessages } from './framework/messages';
import { guardPresses } from './framework/presses';
import { restorePaliskSession } from './framework/session/palisk-session';
import { setupStores } from './framework/stores';
import { tablePreferencesPlugin } from './framework/table-preferences';
import { startTooltips } from './framework/tooltips';
import { router } from './router';
import { connectSession } from './router/connect-session';
import { setDesktopReminderSender } from './shell/desktop-suggested';

/** Creates and mounts the application. */
export async function bootstrap(): Promise<void> {
  const app = createApp(App);
  setupLocaleMessages();
  setupStores(app);
  connectSession();
  // Before the router, whose first guard already asks for the tokens.
  restorePaliskSession();
  installDirectives(app);
  app.use(tablePreferencesPlugin);
  setDesktopReminderSender(sendDesktopLink);
  startTooltips();
  guardPresses();
  app.use(router);
  followDocumentTitle(router);
  // The first navigation asks for its scripts and its data; drawing the frame fills the wait.
  await new Promise((resolve) => setTimeout(resolve));
  app.mount('#app');
  // Whatever the first navigation came to is drawn by then.
  const shown = () => document.querySelector('#start')?.remove();
  router.isReady().then(() => nextTick(shown), shown);
}
