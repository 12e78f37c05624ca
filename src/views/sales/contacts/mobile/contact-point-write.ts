/*
 * Builds the submit and verify steps for the form of one contact point. submit notes what it is
 * about to send, together with the list as it stood before a new value, and verify compares that
 * note with a fresh list. The note lives in the closure, so both steps must come from the same
 * call of contactPointWrite.
 */
import {
  createContactPointApi,
  deactivateContactPointApi,
  listContactPointsApi,
  updateContactPointApi,
  type ContactPoint,
  type ContactPointType,
} from '@/api/sales/contacts';
import type { MobileFormOptions } from '@/components/mobile/form';

export interface ContactPointFormModel {
  action: 'deactivate' | 'replace';
  confirmed: boolean;
  primary: boolean;
  type: ContactPointType;
  value: string;
}

interface SentWrite {
  /** The points before a new value was sent; none when they could not be read */
  before?: readonly ContactPoint[];
  deactivation: boolean;
  type: ContactPointType;
}

/**
 * Writes of contact points carry no request id: what became of one without an answer shows in the
 * list of points, compared with the list before.
 */
export function contactPointWrite(
  model: ContactPointFormModel,
  contactId: string,
  point: ContactPoint | undefined,
): Pick<MobileFormOptions, 'submit' | 'verify'> {
  // Replaced by each submit, so verify speaks of the latest attempt.
  let sent: SentWrite | undefined;

  const list = () => listContactPointsApi(contactId);

  return {
    async submit() {
      const { action, primary, type, value } = model;
      if (point && action === 'deactivate') {
        // No earlier list is needed here, because the status INACTIVE alone shows the outcome.
        sent = { deactivation: true, type };
        return deactivateContactPointApi(point.id);
      }
      // A failed read does not hold up the write; it only means that verify has to throw later, as
      // it cannot compare.
      const before = await list().catch(() => undefined);
      // Set before the request goes out, so that it is there even when the answer is lost.
      sent = { before, deactivation: false, type };
      const body = { primary, type, value: value.trim() };
      return point ? updateContactPointApi(point.id, body) : createContactPointApi(contactId, body);
    },
    async verify() {
      if (!sent) return 'not-saved';
      if (!sent.deactivation && !sent.before) {
        throw new Error('缺少写入前的联系方式列表，无法核对');
      }
      return hasArrived(sent, await list(), point) ? 'saved' : 'not-saved';
    },
  };
}

function hasArrived(
  { before = [], deactivation, type }: SentWrite,
  now: readonly ContactPoint[],
  point: ContactPoint | undefined,
): boolean {
  const known = new Map(before.map((entry) => [entry.id, entry]));
  // A new point is recognised by an id that was not there before: p-1 before, then p-1 and p-2 of
  // the sent type, counts as saved.
  if (!point) return now.some((entry) => entry.type === type && !known.has(entry.id));
  const current = now.find(({ id }) => id === point.id);
  // A point that is missing from the list does not count as deactivated.
  if (deactivation) return current?.status === 'INACTIVE';
  // The list read just before the write is preferred to the point the form was opened with, whose
  // version may be older.
  const { updatedAt } = known.get(point.id) ?? point;
  return current?.status === 'ACTIVE' && current.type === type && current.updatedAt !== updatedAt;
}
