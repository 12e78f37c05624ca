import { inDataScope } from '../../core/scope';
import type { GatewayUser } from '../../core/types';
import type { StoredLead } from './lead-book';

/** Day of an instant in Shanghai, `YYYY-MM-DD`. */
const shanghaiDay = (instant: string) =>
  new Date(Date.parse(instant) + 8 * 60 * 60 * 1000).toISOString().slice(0, 10);

/** The conditions of the lead list, which an export takes over. */
export function matchesLeadQuery(
  { control, lead }: StoredLead,
  query: URLSearchParams,
  user: GatewayUser,
  users: readonly GatewayUser[],
): boolean {
  const wanted = (key: string, value: null | string) => !query.get(key) || query.get(key) === value;
  const created = shanghaiDay(lead.createdAt);
  return (
    wanted('status', lead.status) &&
    wanted('sourceType', lead.sourceType) &&
    wanted('ownerUserId', lead.ownerUserId) &&
    wanted('enabled', String(control.enabled)) &&
    wanted('deleted', String(control.deleted)) &&
    created >= (query.get('from') ?? '') &&
    created <= (query.get('to') || '9') &&
    inDataScope(query.get('dataScope'), lead.ownerUserId, user, users) &&
    `${lead.name}\n${control.companyName ?? ''}`.includes(query.get('keyword')?.trim() ?? '')
  );
}
