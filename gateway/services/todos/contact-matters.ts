import type {
  FollowUpRecord,
  FollowUpSubjectRef,
} from '../../../src/api/sales/follow-up-operations';
import { addDays, daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import type { Gateway } from '../../core/types';
import type { StoredCustomer } from '../customers/customer-book';
import { customerBook, stayOf } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { isOpenLead, leadBook } from '../leads/lead-book';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';

type SubjectType = FollowUpSubjectRef['subjectType'];

/** Somebody who is to be contacted by a day that follows from the latest follow-up. */
interface ContactMatter extends FollowUpSubjectRef {
  dueDay: string;
  /** The one that the day follows from */
  followUpId?: string;
  label: string;
  /** With its time */
  nextContactAt?: string;
  ownerUserId: string;
  reason: string;
}

interface Contacted {
  createdAt: string;
  id: string;
  name: string;
  ownerUserId?: null | string;
}

/** A customer together with its opportunities */
const ANY = 'ANY';

/** Days that may pass between two contacts. */
const agreedDays: Readonly<Record<SubjectType, number>> = {
  CUSTOMER: 30,
  LEAD: 10,
  OPPORTUNITY: 14,
};

/** Everyone of a tenant who waits for a contact, from the records as they are now. */
export function contactMatters(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const followUps = gateway.part(followUpBook);
  const leads = gateway.part(leadBook);
  const opportunities = gateway.part(opportunityBook);

  return (tenantId: null | string): ContactMatter[] => {
    const present = customers
      .ofTenant(tenantId)
      .filter((customer) => customer.status === 'ACTIVE' && !stayOf(customer));
    const talks = talksBySubject(present);
    const known = new Set(present.map(({ id }) => id));
    const open = leads
      .ofTenant(tenantId)
      .filter(isOpenLead)
      .map(({ lead }) => lead);
    const running = [...opportunities.opportunities.values()].filter(
      (opportunity) => isOpen(opportunity) && known.has(opportunity.customerId),
    );
    const runningIds = new Set(running.map(({ id }) => id));
    return [
      ...matters('LEAD', open),
      ...matters('CUSTOMER', present),
      ...matters('OPPORTUNITY', running),
    ];

    function matters(subjectType: SubjectType, subjects: readonly Contacted[]): ContactMatter[] {
      return subjects.flatMap((subject) => {
        const { id: subjectId, name: label, ownerUserId } = subject;
        if (!ownerUserId) return [];
        const known = talks.get(`${subjectType} ${subjectId}`) ?? [];
        const agreed = earlier(agreedIn(known, ownerUserId), agreedBeforeEnd(subject));
        const when = agreed ?? usualDue(subjectType, subject, known[0]);
        return [{ ...when, label, ownerUserId, subjectId, subjectType }];
      });
    }

    /** Agreed on with an opportunity that has ended since, it holds until anybody there is contacted. */
    function agreedBeforeEnd({ id, ownerUserId }: Contacted) {
      const last = agreedIn(talks.get(`${ANY} ${id}`) ?? [], ownerUserId);
      const { subjectId = '' } = followUps.records.get(last?.followUpId ?? '') ?? {};
      return runningIds.has(subjectId) ? undefined : last;
    }
  };

  /**
   * Newest first; of the same minute, the one written last. A lead's go on with its customer. Those with a
   * customer and its opportunities stand together, too.
   */
  function talksBySubject(within: readonly StoredCustomer[]): Map<string, FollowUpRecord[]> {
    const became = new Map(
      within.flatMap(({ id, sources }) => sources.map(({ leadId }) => [leadId, id] as const)),
    );
    const bySubject = new Map<string, FollowUpRecord[]>();
    const present = [...followUps.records.values()].filter(({ deletedAt }) => !deletedAt).reverse();
    present.sort((one, other) => other.occurredAt.localeCompare(one.occurredAt));
    const add = (key: string, talk: FollowUpRecord) => {
      const known = bySubject.get(key);
      if (known) known.push(talk);
      else bySubject.set(key, [talk]);
    };
    for (const talk of present) {
      const { subjectId, subjectType } = talk;
      const customerId = became.get(subjectId);
      add(customerId ? `CUSTOMER ${customerId}` : `${subjectType} ${subjectId}`, talk);
      const opportunity = opportunities.opportunities.get(subjectId);
      add(`${ANY} ${customerId ?? opportunity?.customerId ?? subjectId}`, talk);
    }
    return bySubject;
  }

  function usualDue(
    subjectType: SubjectType,
    { createdAt }: Contacted,
    latest?: FollowUpRecord,
  ): Pick<ContactMatter, 'dueDay' | 'followUpId' | 'reason'> {
    const since = dayOf(latest?.occurredAt ?? createdAt);
    const agreed = agreedDays[subjectType];
    const passed = daysBetween(since, shanghaiToday(gateway.clock.now())) ?? 0;
    return {
      dueDay: addDays(since, agreed),
      followUpId: latest?.id,
      reason: latest
        ? `已 ${passed} 天没有跟进，约定 ${agreed} 天。`
        : `已登记 ${passed} 天，尚无联系记录，约定 ${agreed} 天。`,
    };
  }
}

/** What colleagues note is no contact: the time agreed on before it stands. */
export function agreedIn(talks: readonly FollowUpRecord[], ownerUserId?: null | string) {
  const contact = talks.find(
    ({ activityType, nextContactAt, ownerUserId: author }) =>
      nextContactAt || activityType !== 'NOTE' || author === ownerUserId,
  );
  if (!contact?.nextContactAt) return undefined;
  const { id: followUpId, nextContactAt } = contact;
  const dueDay = dayOf(nextContactAt);
  return { dueDay, followUpId, nextContactAt, reason: `上次跟进约定 ${dueDay} 再次联系。` };
}

type Agreed = ReturnType<typeof agreedIn>;

const earlier = (one: Agreed, other: Agreed): Agreed =>
  one && other && other.nextContactAt < one.nextContactAt ? other : (one ?? other);

export const dayOf = (instant: string) => shanghaiToday(Date.parse(instant));
