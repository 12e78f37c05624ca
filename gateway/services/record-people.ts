import { GatewayError } from '../core/error';
import type { Gateway, GatewayUser } from '../core/types';
import { customerBook } from './customers/customer-book';
import { followUpBook } from './follow-ups';
import { leadBook } from './leads/lead-book';
import { opportunityBook } from './opportunities/opportunity-book';

interface RecordPeopleQuery {
  followUpAuthors: boolean;
  ownerHistory: boolean;
  recordIds: string[];
  subjectType: string;
}

type UserId = null | string | undefined;

interface OwnedRecord {
  ownerHistory?: { changedByUserId?: UserId; previousOwnerUserId?: UserId }[];
  ownerUserId?: UserId;
}

/** Names of the people behind the records that the caller may read. */
export function registerRecordPeople(gateway: Gateway): void {
  const customers = gateway.part(customerBook);
  const followUps = gateway.part(followUpBook);
  const leads = gateway.part(leadBook);
  const opportunities = gateway.part(opportunityBook);

  const records: Record<string, (id: string, user: GatewayUser) => OwnedRecord | undefined> = {
    CUSTOMER: (id, user) => customers.readable(id, user),
    LEAD(id, user) {
      const { lead, ownerHistory } = leads.readable(id, user);
      return { ownerHistory, ownerUserId: lead.ownerUserId };
    },
    OPPORTUNITY: (id, user) => opportunities.readableBy(user).find((known) => known.id === id),
  };

  function peopleOf(id: string, query: RecordPeopleQuery, user: GatewayUser): UserId[] {
    const { followUpAuthors, ownerHistory, subjectType } = query;
    try {
      const record = records[subjectType]?.(id, user);
      if (!record) return [];
      const earlier = ownerHistory ? (record.ownerHistory ?? []) : [];
      const written = followUpAuthors
        ? [...followUps.records.values()].filter(({ subjectId }) => subjectId === id)
        : [];
      return [
        record.ownerUserId,
        ...earlier.flatMap((change) => [change.previousOwnerUserId, change.changedByUserId]),
        ...written.map(({ ownerUserId }) => ownerUserId),
      ];
    } catch (error) {
      if (error instanceof GatewayError) return [];
      throw error;
    }
  }

  gateway.post<RecordPeopleQuery, Record<string, string>>(
    '/crm-api/v1/record-people',
    ({ body, user }) => {
      const ids = new Set(body.recordIds.flatMap((id) => peopleOf(id, body, user)));
      const people = gateway.users.filter(({ id }) => ids.has(id));
      return Object.fromEntries(people.map(({ id, name }) => [id, name]));
    },
    { pages: ['/sales/follow-ups', '/sales/leads'] },
  );
}
