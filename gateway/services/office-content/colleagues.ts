/*
 * Lists the members of a user's enterprise, each marked as followed or not, and lets the user
 * change those marks, which are kept in memory per user.
 */
import type { ColleagueEntry } from '../../../src/api/office/office-content';
import { directory } from '../../core/directory';
import { notFound } from '../../core/error';
import { staff } from '../../core/people';
import type { Gateway, GatewayUser } from '../../core/types';

/** The directory as each user sees it: with his own favourites */
export function colleagues(gateway: Gateway) {
  const people = gateway.part(directory);
  const favourites = new Map([
    [staff.sales.id, new Set<string>([staff.manager.id, staff.colleague.id])],
  ]);

  return { follow, of };

  function of(user: GatewayUser): ColleagueEntry[] {
    const followed = favourites.get(user.id);
    return people.membersOf(user.tenantId ?? '').map(({ departmentId, displayName, userId }) => ({
      departmentId,
      departmentName: people.departmentName(departmentId) ?? '',
      displayName,
      followed: followed?.has(userId) ?? false,
      userId,
    }));
  }

  function follow(user: GatewayUser, userId: string | undefined, followed: boolean): void {
    // Searching the user's own list confines following to members of the same enterprise; an
    // undefined id is not found either.
    const known = of(user).find((entry) => entry.userId === userId);
    if (!known) throw notFound();
    const own = favourites.get(user.id) ?? new Set();
    if (followed) own.add(known.userId);
    else own.delete(known.userId);
    // Needed for the first favourite, when the set was created just above.
    favourites.set(user.id, own);
  }
}
