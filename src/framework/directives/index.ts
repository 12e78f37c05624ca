/*
 * Registers the four directives on the app and gives Vue's types the same names, so templates are
 * checked against each directive's value type. A new directive needs an entry in both places.
 */
import type { App } from 'vue';

import { accessDirective } from './access';
import { loadingDirective, spinningDirective } from './busy';
import { motionDirective } from './motion';

declare module 'vue' {
  interface GlobalDirectives {
    vAccess: typeof accessDirective;
    vLoading: typeof loadingDirective;
    vMotion: typeof motionDirective;
    vSpinning: typeof spinningDirective;
  }
}

/** The directives that every template may use. */
export function installDirectives(app: App): void {
  app.directive('access', accessDirective);
  app.directive('loading', loadingDirective);
  app.directive('motion', motionDirective);
  app.directive('spinning', spinningDirective);
}
