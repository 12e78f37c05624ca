import type { PageLocation } from '../../../src/shared/reminder-items';
import { holdsPage } from '../../core/page-rights';
import type { GatewayUser } from '../../core/types';
import { customerPages } from '../customers/customer-rights';

/** Owners hear of their records in any case, others only with a page that shows these. */
export function mayHearOf(
  user: GatewayUser,
  ownerUserId: null | string | undefined,
  location: null | PageLocation,
): boolean {
  const path = location?.path ?? '';
  const pages = customerPages.includes(path) ? customerPages : [path];
  return ownerUserId === user.id || holdsPage(user, pages);
}
