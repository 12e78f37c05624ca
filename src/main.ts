import { hashAddressOf } from './framework/hash-address';
import { initPreferences } from './framework/preferences';
import { withBasePath } from './framework/session/oauth-navigation';
import { readSession } from './framework/session/session-storage';
import { createStartTiming } from './framework/start-timing';
import { followDarkMode } from './framework/theme/dark-mode';
import { fetchFace } from './shell/fetch-face';
import { currentLayoutMode } from './shell/layout-decision';

/**
 * An entry of the history that is left before the router runs would never get a state, and going
 * back to it looked like an address that the user types.
 */
function markFirstEntry(): void {
  if (history.state) return;
  const current = location.hash.replace(/^#?\/?/, '/');
  const position = history.length - 1;
  history.replaceState({ back: null, current, forward: null, position, replaced: true }, '');
}

async function start(): Promise<void> {
  const timing = createStartTiming(location.search);
  timing.record('entry-executed');

  // Reads the address's own query, which the next step moves away.
  const face = currentLayoutMode();
  if (readSession()) fetchFace(face);
  const hashAddress = hashAddressOf(location);
  if (hashAddress) history.replaceState(history.state, '', hashAddress);
  markFirstEntry();

  initPreferences(`corvane-crm-console-${import.meta.env.APP_VERSION}-prod`, {
    app: {
      defaultAvatar: withBasePath('/corvane-crm-robot.svg'),
      defaultHomePath: '/overview',
      enableRefreshToken: true,
      name: 'Corvane CRM',
    },
    logo: {
      source: withBasePath('/corvane-crm-logo.png'),
      sourceDark: withBasePath('/corvane-crm-logo-dark.png'),
    },
    sidebar: { draggable: true, width: 300 },
    theme: { colorPrimary: 'hsl(201 96% 32%)' },
  });
  followDarkMode();
  timing.record('preferences-ready');

  const { bootstrap } = await import('./bootstrap');
  timing.record('bootstrap-module-ready');
  await bootstrap();
  timing.record('app-mounted');
  timing.finish();
}

/** The container waits for it, and shows its own error page when it fails. */
export const started = start();
