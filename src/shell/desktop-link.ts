import { toValue } from 'vue';
import type { MaybeRefOrGetter } from 'vue';
import type { RouteLocationRaw } from 'vue-router';
import { useRouter } from 'vue-router';

import { message } from '@/components/controls';
import { readGatewayOrigin } from '@/framework/runtime-config';
import { copyText } from '@/shared/copy-text';

import { DESKTOP_LINK_TEXT } from './desktop-suggested';
import { toDesktopUrl } from './desktop-url';
import { isOnComputer } from './layout-decision';
import type { MobileChrome } from './mobile-chrome';

/** The link of a page as a computer opens it. */
export function useDesktopLink(location: MaybeRefOrGetter<RouteLocationRaw>) {
  const router = useRouter();

  function href(): string {
    return toDesktopUrl(
      router.resolve(toValue(location)).href,
      readGatewayOrigin(),
      window.location.origin,
    );
  }

  /** Nothing unless only a narrow window, or an enlarged page, led a computer to the phone face. */
  function here(): string {
    if (!isOnComputer()) return '';
    const url = new URL(href());
    url.searchParams.set('layout', 'desktop');
    return url.href;
  }

  async function copy(): Promise<boolean> {
    const copied = await copyText(href());
    if (copied) void message.success(DESKTOP_LINK_TEXT.copied);
    else void message.warning(DESKTOP_LINK_TEXT.failed);
    return copied;
  }

  /** The chrome of a page that only shows: copying its link is the one icon action. */
  function readonlyChrome(chrome: MobileChrome = {}): MobileChrome {
    return {
      ...chrome,
      iconActions: [{ icon: 'link', label: DESKTOP_LINK_TEXT.action, onClick: copy }],
    };
  }

  return { copy, here, href, readonlyChrome };
}
