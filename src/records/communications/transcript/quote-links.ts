/*
 * Lists the follow-ups and profile fields that quote a communication, each with a text and, where
 * the user may open the page, a link to it. An empty list means that nothing is known to quote it.
 */
import type { Router } from 'vue-router';

import { intentProfileFieldLabel } from '@/api/agent/intelligence';
import type { Communication } from '@/api/channels/communications';
import type { Question } from '@/components/desktop/confirm';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { hrefOf } from '@/framework/PageLink';
import { formatSalesDateTime } from '@/shared/shanghai-time';

/** What still says something of a communication once it is given up, and where it stands */
export function quoteLinks(
  { customerId, quotedIn }: Communication,
  router: Router,
): NonNullable<Question['links']> {
  const { followUps = [], profileFields = [] } = quotedIn ?? {};
  // Without permission for the page the entry keeps its text and merely has no href, so the user
  // still learns that the words live on there.
  const linkTo = (path: string, query: Record<string, string>) =>
    hasMenuPermission(navigationSnapshot.value, path)
      ? { href: hrefOf(router, { path, query }) }
      : {};
  return [
    ...followUps.map((occurredAt) => ({
      ...linkTo('/sales/follow-ups', { subjectId: customerId, subjectType: 'CUSTOMER' }),
      text: `${formatSalesDateTime(occurredAt)}的跟进记录`,
    })),
    ...profileFields.map((field) => ({
      ...linkTo('/sales/customers', { entityId: customerId }),
      text: `客户画像“${intentProfileFieldLabel(field)}”`,
    })),
  ];
}
