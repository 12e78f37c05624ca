import { message } from '@/components/controls';

import { getNativeShellController } from './native-controller';

/** The container has no second window: the system's browser opens the page. False outside of it. */
export function openedByContainer(address: string): boolean {
  const container = getNativeShellController();
  if (!container) return false;
  void container.openExternalUrl(address).then((opened) => {
    if (!opened) void message.error('未能打开系统浏览器。');
  });
  return true;
}

/** Where a browser finds this application: the container's pages have an origin that only it knows. */
export const webOrigin = () => getNativeShellController()?.env.gatewayOrigin ?? location.origin;

/** Opens a page of somebody else in a window of its own, which learns nothing of this one. */
export function openOutside(address: string | undefined): void {
  if (address && !openedByContainer(address)) {
    window.open(address, '_blank', 'noopener,noreferrer');
  }
}
