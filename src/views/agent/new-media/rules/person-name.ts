import type { CrmUserInfo } from '@/framework/types';

type Person = Pick<CrmUserInfo, 'realName' | 'userId' | 'username'>;

const ID = /^(?:[\da-f]{32}|[\da-f]{8}(?:-[\da-f]{4}){3}-[\da-f]{12})$/i;

/** A name without the account before it; an id is none, and gives the empty text. */
export function displayPersonName(name: null | string | undefined): string {
  const text = (name ?? '').trim();
  const at = text.indexOf('@/');
  const shown = at >= 0 ? text.slice(at + 2).trim() : text;
  return ID.test(shown) ? '' : shown;
}

/** What the signed-in user is called */
export function currentUserDisplayName(user: null | Person | undefined): string {
  const names = [user?.realName, user?.username, user?.userId].map(displayPersonName);
  return names.find(Boolean) ?? '';
}

/**
 * Who is responsible; a record without anybody, or with the user's own id, is the user's. Where
 * somebody has taken the name away, the empty text stands, and nobody is.
 */
export function ownerDisplayName(
  user: null | Person | undefined,
  owner: { id?: null | string; name?: null | string },
  fallback = '待指定负责人',
): string {
  const name = displayPersonName(owner.name);
  if (name) return name;
  const own = owner.id ? owner.id === user?.userId : owner.name !== '';
  return (own && currentUserDisplayName(user)) || fallback;
}
