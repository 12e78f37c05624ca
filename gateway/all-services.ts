import { services } from './services';
import { registerAndroidRelease } from './services/android-release';
import { registerOpenPlatform } from './services/new-media/authorize-page';
import { registerPlatformUsers } from './services/platform-users';
import { registerSession } from './services/session';
import { registerSignInPlatform } from './services/sign-in-platform';

/** With those of the platform around the application, which run under Node alone. */
export const allServices = [
  registerAndroidRelease,
  registerSignInPlatform,
  registerSession,
  registerOpenPlatform,
  registerPlatformUsers,
  ...services,
];
