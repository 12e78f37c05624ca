import type { FollowUpSubjectRef } from '../../../src/api/sales/follow-up-operations';
import { addDays, daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import type { Gateway } from '../../core/types';
import { customerBook, stayOf } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { leadBook } from '../leads/lead-book';
import { isOpen, opportunityBook } from '../opportunities/opportunity-book';

type SubjectType = FollowUpSubjectRef['subjectType'];

/** Somebody who is to be contacted by a day that follows from the latest follow-up. */
interface ContactMatter extends FollowUpSubjectRef {
  dueDay: string;
  /** The latest one */
  followUpId?: string;
  label: string;
  /** When the day was agreed on in a follow-up. */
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

interface LatestFollowUp {
  id: string;
  nextContactAt?: null | string;
  occurredAt: string;
}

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
    const latest = latestFollowUps();
    const present = customers
      .ofTenant(tenantId)
      .filter((customer) => customer.status === 'ACTIVE' && !stayOf(customer));
    const known = new Set(present.map(({ id }) => id));
    const open = leads
      .ofTenant(tenantId)
      .filter(
        ({ control, lead }) =>
          control.enabled && !control.deleted && ['NEW', 'QUALIFIED'].includes(lead.status),
      )
      .map(({ lead }) => lead);
    const running = [...opportunities.opportunities.values()].filter(
      (opportunity) => isOpen(opportunity) && known.has(opportunity.customerId),
    );
    return [
      ...matters('LEAD', open),
      ...matters('CUSTOMER', present),
      ...matters('OPPORTUNITY', running),
    ];

    function matters(subjectType: SubjectType, subjects: readonly Contacted[]): ContactMatter[] {
      return subjects.flatMap((subject) => {
        const { id: subjectId, name: label, ownerUserId } = subject;
        if (!ownerUserId) return [];
        const followUp = latest.get(`${subjectType} ${subjectId}`);
        const when = dueOf(subjectType, subject, followUp);
        const followUpId = followUp?.id;
        return [{ ...when, followUpId, label, ownerUserId, subjectId, subjectType }];
      });
    }
  };

  function latestFollowUps() {
    const latest = new Map<string, LatestFollowUp>();
    for (const record of followUps.records.values()) {
      const key = `${record.subjectType} ${record.subjectId}`;
      const known = latest.get(key);
      if (record.deletedAt || (known && known.occurredAt >= record.occurredAt)) continue;
      latest.set(key, record);
    }
    return latest;
  }

  function dueOf(
    subjectType: SubjectType,
    { createdAt }: Contacted,
    followUp?: LatestFollowUp,
  ): Pick<ContactMatter, 'dueDay' | 'nextContactAt' | 'reason'> {
    if (followUp?.nextContactAt) {
      const { nextContactAt } = followUp;
      const dueDay = dayOf(nextContactAt);
      return { dueDay, nextContactAt, reason: `上次跟进约定 ${dueDay} 再次联系。` };
    }
    const since = dayOf(followUp?.occurredAt ?? createdAt);
    const agreed = agreedDays[subjectType];
    const passed = daysBetween(since, shanghaiToday(gateway.clock.now())) ?? 0;
    return {
      dueDay: addDays(since, agreed),
      reason: followUp
        ? `已 ${passed} 天没有跟进，约定 ${agreed} 天。`
        : `已登记 ${passed} 天，尚无联系记录，约定 ${agreed} 天。`,
    };
  }
}

export const dayOf = (instant: string) => shanghaiToday(Date.parse(instant));
