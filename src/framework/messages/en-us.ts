/*
 * The English texts that `translate` walks by dotted key. Their type comes from the Chinese ones,
 * so a missing or extra key fails the type check.
 */
import type { Messages } from './zh-cn';

export const enUs: Messages = {
  authentication: {
    loginAgainSubTitle: 'Your login session has expired. Please log in again to continue.',
    loginAgainTitle: 'Please Log In Again',
    signedOutElsewhere: 'You have logged out in another tab. Please log in again to continue.',
    loginSuccess: 'Login Successful',
    loginSuccessDesc: 'Welcome Back',
  },
  page: {
    auth: { login: 'Login', profile: 'My Settings' },
    dashboard: { analytics: 'Analytics', title: 'Dashboard', workspace: 'Workspace' },
  },
};
