import { services } from './services';
import { registerAndroidRelease } from './services/android-release';
import { registerOpenPlatform } from './services/new-media/authorize-page';
import { registerPublishPages } from './services/new-media/publish-pages';
import { registerPlatformUsers } from './services/platform-users';
import { registerSession } from './services/session';
import { registerSignInPlatform } from './services/sign-in-platform';

/** With those of the platform around the application, which run under Node alone. */
export const allServices = [
  registerAndroidRelease,
  registerSignInPlatform,
  registerSession,
  registerOpenPlatform,
  registerPublishPages,
  registerPlatformUsers,
  ...services,
];
