/*
 * Keeps customers' contacts and their contact points in memory, seeds them from the customers
 * already in the customer book, and holds the rules that the contact routes build on. Points refer
 * to their contact and contacts to their customer by id, so lookups filter the maps, while read
 * rights come from the customer book. Records are changed in place, and some steps leave it to the
 * caller to move the version or to settle the main contact afterwards. The book also joins the
 * customer book's belongings, so that a merge counts and moves contacts.
 */
import type { ContactRecord } from '../../../src/api/sales/contact-records';
import type {
  Contact,
  ContactAccessAudit,
  ContactPoint,
  ContactPointType,
  ContactPointWrite,
} from '../../../src/api/sales/contacts';
import { invalid, notFound } from '../../core/error';
import { maskValue } from '../../core/mask';
import { holdsButton } from '../../core/rights';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { customerBook, type StoredCustomer } from './customer-book';

/** The plain value never leaves but through a reveal. */
interface StoredPoint extends Omit<ContactPoint, 'maskedValue'> {
  value: string;
}

/**
 * Ten surnames and thirteen given names share no factor, so one counter stepping through both
 * repeats a full name only after 130 contacts.
 */
const surnames = [...'张陈李吴孙周郑冯许沈'];
const givenNames = [
  ...['婉清', '立群', '思齐', '海涛', '悦', '俊杰', '书瑶'],
  ...['志远', '小满', '晓彤', '雅琴', '伟', '文博'],
];
const roles = ['采购负责人', '总经理', '技术总监', '财务主管', '项目经理', '行政主管', ''];

/** Contacts of all customers with their protected contact points. */
export function contactBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const contacts = new Map<string, Contact>();
  const points = new Map<string, StoredPoint>();
  const audits: ContactAccessAudit[] = [];

  // Customer 0 gets one contact, customer 1 two, customer 2 three, customer 3 one again. Three
  // indexes are set aside for each, so customer 1 uses 3 and 4 and none overlap. This runs before
  // the arrow functions further down are initialised, so seedContact must not call them.
  [...customers.customers.values()].forEach((customer, index) => {
    for (let nth = 0; nth <= index % 3; nth += 1) seedContact(customer, index * 3 + nth, nth === 0);
  });

  customers.belongings.push({
    count: (customerId) => ofCustomer(customerId).length,
    kind: 'contacts',
    move(from, to) {
      const moved = ofCustomer(from);
      // Looked up before the loop, since contacts already moved would count as the target's own.
      // If the target has a main contact, the arrivals lose the mark; if not, the source's main
      // contact keeps it.
      const hasPrimary = ofCustomer(to).some(({ primary }) => primary);
      for (const contact of moved) {
        contact.customerId = to;
        contact.primary &&= !hasPrimary;
      }
    },
  });

  function seedContact(customer: StoredCustomer, index: number, primary: boolean) {
    const { createdAt, updatedAt } = customer;
    const id = seedId('contact', index);
    // Counts on without the gaps that index has, so names and roles follow each other evenly.
    const nth = contacts.size;
    contacts.set(id, {
      businessRole: roles[nth % roles.length] ?? '',
      createdAt,
      customerId: customer.id,
      displayName: `${surnames[nth % surnames.length]}${givenNames[nth % givenNames.length]}`,
      id,
      primary,
      status: !primary && index % 17 === 16 ? 'INACTIVE' : 'ACTIVE',
      updatedAt,
    });
    const values: [ContactPointType, string][] = [
      ['MOBILE', `138${String(20_000_000 + index * 137).slice(-8)}`],
      ['EMAIL', `contact${index}@example.cn`],
    ];
    // An even index gets only the mobile number, an odd one the email too: contact 3 receives
    // points 6 and 7.
    values.slice(0, 1 + (index % 2)).forEach(([type, value], order) => {
      const pointId = seedId('contact-point', index * 2 + order);
      const point = { contactId: id, id: pointId, primary: true, type, updatedAt, value };
      points.set(pointId, { ...point, status: 'ACTIVE' });
    });
  }

  const ofCustomer = (customerId: string) =>
    [...contacts.values()].filter((contact) => contact.customerId === customerId);

  const pointsOf = (contactId: string) =>
    [...points.values()].filter((point) => point.contactId === contactId);

  const masked = ({ value, ...point }: StoredPoint): ContactPoint => ({
    ...point,
    maskedValue: maskValue(value),
  });

  /** A contact whose customer the user may read. */
  function readable(id: string | undefined, user: GatewayUser): Contact {
    const contact = contacts.get(id ?? '');
    if (!contact) throw notFound();
    customerOf(contact.customerId, user);
    return contact;
  }

  /** Whom to call at a customer in the pool is told to whoever claims it. */
  function customerOf(id: string | undefined, user: GatewayUser): StoredCustomer {
    const customer = customers.readable(id, user);
    // Being readable is not enough: a pool customer is refused to those who don't administer it,
    // with the same kind of error as an unknown contact.
    if (!customers.lists(customer, user)) throw notFound();
    return customer;
  }

  const writes = (user: GatewayUser) => holdsButton(user, 'CRM_CONTACT_WRITE');

  function recordOf(contact: Contact, user: GatewayUser): ContactRecord {
    const customer = customers.readable(contact.customerId, user);
    const access = customers.accessOf(customer, user);
    // With one primary point in use per type, the mobile number goes first, else whichever was
    // stored earliest. Without any, the record carries null.
    const usual = pointsOf(contact.id).filter(
      ({ primary, status }) => primary && status === 'ACTIVE',
    );
    const point = usual.find(({ type }) => type === 'MOBILE') ?? usual[0];
    return {
      access,
      canEdit: access.canEdit && writes(user) && contact.status === 'ACTIVE',
      contact,
      customerName: customer.name,
      primaryContactPoint: point ? { maskedValue: maskValue(point.value), type: point.type } : null,
    };
  }

  const touch = (record: { updatedAt: string }) => moveVersion(gateway, record);

  function create(draft: {
    businessRole: string;
    customerId: string;
    displayName: string;
  }): Contact {
    const now = gateway.clock.iso();
    const contact: Contact = {
      ...draft,
      createdAt: now,
      id: crypto.randomUUID(),
      primary: false,
      status: 'ACTIVE',
      updatedAt: now,
    };
    // Stored without the main mark. It must be in the map before keepOneMain runs, which looks
    // there.
    contacts.set(contact.id, contact);
    return contact;
  }

  /** Each type has one primary point while any is in use: the one just marked, else another one. */
  function keepOnePrimary(changed: StoredPoint) {
    const points = pointsOf(changed.contactId);
    // Covers the contact's other types too: an edit may have changed the point's type and left the
    // old type without a primary.
    for (const type of new Set(points.map((point) => point.type))) {
      const known = points.filter((point) => point.type === type);
      const inUse = known.filter(({ status }) => status === 'ACTIVE');
      const marked = inUse.filter(({ primary }) => primary);
      // If A is primary and B was just marked, both are marked and B wins. If A was just unmarked,
      // B takes over, or A gets the mark back when it is alone. With no point in use, main is
      // undefined and the loop below clears the marks.
      const main = marked.includes(changed)
        ? changed
        : (marked[0] ?? inUse.find((point) => point !== changed) ?? inUse[0]);
      for (const point of known) point.primary = point === main;
    }
  }

  function addPoint(contactId: string, write: ContactPointWrite): StoredPoint {
    const point: StoredPoint = {
      ...write,
      contactId,
      id: crypto.randomUUID(),
      status: 'ACTIVE',
      updatedAt: gateway.clock.iso(),
    };
    points.set(point.id, point);
    // Needs the point in the map already. The first point in use of its type becomes primary even
    // if the request did not ask for it.
    keepOnePrimary(point);
    return point;
  }

  function makePrimary(contact: Contact) {
    // Contacts that lose the mark get a new version, as they changed too. Touching the chosen
    // contact is left to the caller.
    for (const other of ofCustomer(contact.customerId)) {
      if (other.primary && other.id !== contact.id) {
        other.primary = false;
        touch(other);
      }
    }
    contact.primary = true;
  }

  /** The only one to talk to is the main one, also when the others are out of use. */
  function keepOneMain(customerId: string) {
    const [only, ...others] = ofCustomer(customerId).filter(({ status }) => status === 'ACTIVE');
    // With several active contacts and none marked, nobody is picked.
    if (!only || only.primary || others.length > 0) return;
    makePrimary(only);
    touch(only);
  }

  return {
    addPoint,
    audits,
    contacts,
    create,
    customerOf,
    keepOneMain,
    keepOnePrimary,
    makePrimary,
    masked,
    ofCustomer,
    points,
    pointsOf,
    readable,
    recordOf,
    touch,
    writes,
  };
}

/** The contact that a record names, if any: one that went out of use stays only where it was named before. */
export function namedContact(
  gateway: Gateway,
  customerId: string,
  named: { before?: null | string; field: string; id: null | string },
): null | string {
  const { before, field, id } = named;
  // An unchanged id passes without a lookup, so a record can be saved again after its contact was
  // deactivated. An empty id becomes null.
  if (!id || id === before) return id || null;
  const contact = gateway.part(contactBook).contacts.get(id);
  if (contact?.customerId === customerId && contact.status === 'ACTIVE') return id;
  throw invalid({ [field]: '请选择该客户的有效联系人。' });
}
