/*
 * Shows the consent page of a content platform and, once the user agrees, sends the browser back
 * to the waiting address with a code. Both routes answer without a login, and the state in the
 * query links them to the authorisation that a desk has stored.
 */
import { html } from 'hono/html';

import { tenants } from '../../core/people';
import type { Gateway } from '../../core/types';
import { platformPage, redirectTo } from '../../platform/layout';
import { authorizePath } from './interfaces';
import { entryOf, mediaBook } from './media-book';

const open = { anonymous: true };

/** The page of a content platform on which its user lets the service act; it runs under Node alone. */
export function registerOpenPlatform(gateway: Gateway): void {
  const book = gateway.part(mediaBook);

  function askedBy(state: null | string) {
    // Without a login no tenant is known, so the desks are searched in turn until one knows the
    // state. The account is read from that same desk.
    for (const { id } of tenants) {
      const desk = book.deskOf(id);
      const asked = desk.authorisations.get(state ?? '');
      if (asked) return { ...asked, account: entryOf(desk.accounts, asked.accountId) };
    }
    return undefined;
  }

  gateway.get(
    authorizePath,
    ({ query }) => {
      const asked = askedBy(query.get('state'));
      return asked
        ? platformPage(
            '授权登录',
            html`<p>允许 Corvane CRM 管理账号【${asked.account.accountName}】的作品发布与数据。</p>
              <form method="post"><button>同意授权</button></form>`,
            { site: '内容平台开放授权' },
          )
        : platformPage('授权已失效', html`<p>请回到工作台重新打开授权页。</p>`, {
            site: '内容平台开放授权',
            status: 410,
          });
    },
    open,
  );

  gateway.post(
    authorizePath,
    ({ query }) => {
      const state = query.get('state') ?? '';
      const asked = askedBy(state);
      if (!asked) return redirectTo(`${authorizePath}?state=`);
      // Going through URL keeps a query that the address already has and encodes both values.
      const address = new URL(asked.redirectUri);
      address.searchParams.set('code', asked.code);
      address.searchParams.set('state', state);
      return redirectTo(address.href);
    },
    open,
  );
}
