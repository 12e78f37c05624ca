/*
 * Decides whether one lead meets the list's filters; the list and the export both call it, so a
 * change here moves both. The conditions are joined with &&, and one failure excludes the lead.
 * Access rights are left to the callers.
 */
import { asked } from '../../core/asked';
import { inListScope } from '../../core/scope';
import type { GatewayUser } from '../../core/types';
import type { StoredLead } from './lead-book';

/** The conditions of the lead list, which an export takes over. */
export function matchesLeadQuery(
  { control, lead }: StoredLead,
  query: URLSearchParams,
  user: GatewayUser,
  users: readonly GatewayUser[],
): boolean {
  const { among, is, names } = asked(query);
  return (
    is('status', lead.status) &&
    is('sourceType', lead.sourceType) &&
    is('ownerUserId', lead.ownerUserId) &&
    is('enabled', control.enabled) &&
    is('deleted', control.deleted) &&
    among(lead.createdAt) &&
    inListScope(query.get('dataScope'), lead.ownerUserId, user, users) &&
    names(lead.name, control.companyName, control.contactName)
  );
}
