import { parseUrl } from '@/shared/parse-url';

import type { ChannelOAuthLaunch } from './channel-management';

const LAUNCH_PATH = '/crm-channel-public/v1/channel-oauth/launch';
const TOKEN = /^[A-Za-z0-9_-]{43}$/;

/** Whether an authorisation starts where the service waits for its end, and with nothing besides. */
export function isTrustedLaunch(launch: ChannelOAuthLaunch, callbackUrl: string): boolean {
  const address = parseUrl(launch.authorizationUrl);
  return (
    address?.protocol === 'https:' &&
    address.origin === parseUrl(callbackUrl)?.origin &&
    // The whole of it: no query, no fragment, no user name.
    address.href === `${address.origin}${LAUNCH_PATH}` &&
    TOKEN.test(launch.launchTicket) &&
    TOKEN.test(launch.launchProof)
  );
}
