import { createApp } from 'vue';

import { setNativeShellController } from '@/shell/native-controller';

import { createNativeShellController } from './native-shell-controller';
import type { NativeShellController, ShellDeps } from './native-shell-controller';
import NativeShellRoot from './screens/NativeShellRoot.vue';

let running: NativeShellController | undefined;

/** Starts the container; a second call answers the one that runs. */
export function startNativeShell(deps: Omit<ShellDeps, 'mountScreens'>): NativeShellController {
  if (running) return running;
  running = createNativeShellController({
    ...deps,
    mountScreens: (root, controller) => {
      const screens = createApp(NativeShellRoot, { controller });
      // The page holds the ids of the application as well.
      screens.config.idPrefix = 'shell';
      screens.mount(root);
    },
  });
  setNativeShellController(running);
  running.start();
  return running;
}
