import type { LeadIntakeSourceEntry } from '../../../src/api/sales/lead-files';
import type { LeadSource } from '../../../src/api/sales/leads';
import type { Gateway, GatewayUser } from '../../core/types';
import { leadBook } from '../leads/lead-book';
import type { StoredLead } from '../leads/lead-book';
import { leadSources } from '../leads/lead-sources';
import type { IntakeFields } from './submission-book';

/** A lead of somebody who sent something, with owner, source and protected contact values. */
export function createIntakeLead(
  gateway: Gateway,
  user: GatewayUser,
  {
    email,
    mobile,
    origin,
    ownerUserId,
    sourceType,
    ...fields
  }: IntakeFields & {
    origin: LeadIntakeSourceEntry;
    ownerUserId: string;
    sourceType: LeadSource;
  },
): StoredLead {
  const stored = gateway.part(leadBook).create(user, fields, { ownerUserId, sourceType });
  Object.assign(stored.contactValues, { email, mobile });
  noteOrigin(gateway, stored.lead.id, origin);
  return stored;
}

/** Shows in the lead where it came from, also when it was there before. */
export function noteOrigin(gateway: Gateway, leadId: string, origin: LeadIntakeSourceEntry) {
  const { intake } = gateway.part(leadSources);
  intake.set(leadId, [origin, ...(intake.get(leadId) ?? [])]);
}

/** What somebody must have sent for the lead to hold what it holds. */
export const sentFieldsOf = ({ contactValues, control, lead }: StoredLead): IntakeFields => ({
  companyName: control.companyName ?? '',
  contactName: control.contactName ?? '',
  email: contactValues.email,
  intention: control.intention ?? '',
  mobile: contactValues.mobile,
  name: lead.name,
  sourceNote: control.sourceNote ?? '',
});
