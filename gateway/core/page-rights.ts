import { directory } from './directory';
import type { Member } from './directory';
import { GatewayError, invalid } from './error';
import { memberOf } from './rights';
import type { Gateway, GatewayUser, RouteOptions } from './types';

/** Whether one of these pages is granted to the user. */
export const holdsPage = ({ pages: granted }: GatewayUser, pages: readonly string[]): boolean =>
  pages.some((page) => page in granted);

/**
 * Whether somebody can open a page, and press a button of it where one is named. One who never signs
 * in here has no grant that could be looked at.
 */
export function reaches(gateway: Gateway, userId: string, page: string, button?: string): boolean {
  const account = gateway.users.find(({ id }) => id === userId);
  const buttons = account?.pages[page];
  return !account || (buttons !== undefined && (!button || buttons.includes(button)));
}

/** The colleague who is given a record, or a share of it: somebody who can open it. */
export const keeperOn =
  (pages: readonly string[], noun: string) =>
  (gateway: Gateway, user: GatewayUser, userId: unknown, field = 'ownerUserId'): GatewayUser => {
    const member = memberOf(gateway, user, userId, field);
    if (holdsPage(member, pages)) return member;
    throw invalid({ [field]: `该成员没有${noun}页面，请选择其他成员。` });
  };

/**
 * Who can be offered for what arrives on a page: colleagues of the user's department and of those
 * below it who can open the page.
 */
export function receiversOn(gateway: Gateway, { id }: GatewayUser, page: string): Member[] {
  const { member, membersUnder } = gateway.part(directory);
  return membersUnder(member(id)?.departmentId ?? '').filter(
    ({ userId }) => userId !== id && reaches(gateway, userId, page),
  );
}

/** Refuses whoever has none of these pages. */
export function expectPage(user: GatewayUser, pages: readonly string[]): void {
  if (holdsPage(user, pages)) return;
  throw new GatewayError(403, {
    code: 'MENU_ACCESS_DENIED',
    message: '当前账号没有该页面的权限。',
  });
}

/**
 * The gateway for addresses that belong to some pages: nobody else gets an answer. What is shown on
 * further pages, too, is named with them by its path.
 */
export function forPages(
  gateway: Gateway,
  own: readonly string[],
  further: Readonly<Record<string, readonly string[]>> = {},
): Gateway {
  const route =
    (method: 'delete' | 'get' | 'post' | 'put'): Gateway['get'] =>
    (path, handler, options: RouteOptions = {}) =>
      gateway[method](path, handler, { pages: [...own, ...(further[path] ?? [])], ...options });
  return {
    ...gateway,
    delete: route('delete'),
    get: route('get'),
    post: route('post'),
    put: route('put'),
  };
}
