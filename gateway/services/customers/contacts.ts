/*
 * Registers the routes for contacts and their contact points: creating, listing, paging, editing,
 * deactivating and revealing. Changes to existing records follow one path: find the record, check
 * that its contact may be changed, validate the input, change it in place, move its version, then
 * restore the rule on main contacts or primary points. Storage and those rules live in the contact
 * book, and access is derived from the customer. Points are answered masked except by the reveal
 * route, which records an audit entry first.
 */
import type {
  ContactRecord,
  ContactRecordAction,
  ContactRecordPage,
  ContactRecordUpdate,
  CustomerOption,
} from '../../../src/api/sales/contact-records';
import {
  validateContactDraft,
  validateContactPointValue,
  validateRevealReason,
} from '../../../src/api/sales/contact-rules';
import type {
  Contact,
  ContactAccessAudit,
  ContactCreateRequest,
  ContactPoint,
  ContactPointReveal,
  ContactPointWrite,
} from '../../../src/api/sales/contacts';
import { asked } from '../../core/asked';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { receiptAnswer } from '../../core/receipt-answer';
import { isAdministrator } from '../../core/rights';
import { inListScope } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from './contact-book';
import { customerBook, stayOf } from './customer-book';
import { customerOptions } from './customer-options';

const api = '/crm-api/v1';
const writers = { buttons: ['CRM_CONTACT_WRITE'] };
/**
 * Revealing asks for a button of its own; the right to write contacts does not include it.
 */
const revealers = { buttons: ['CRM_SENSITIVE_READ'] };

export function registerContacts(gateway: Gateway): void {
  const book = gateway.part(contactBook);
  const customers = gateway.part(customerBook);

  /** An active contact that the user may change. */
  function editable(id: string | undefined, user: GatewayUser): Contact {
    const contact = book.readable(id, user);
    // Checked before canEdit, which is also false for an inactive contact and would turn this
    // conflict into a plain refusal of rights.
    if (contact.status !== 'ACTIVE') throw conflict('联系人已停用，不能维护。');
    if (!book.recordOf(contact, user).canEdit) throw forbidden();
    return contact;
  }

  gateway.post<ContactCreateRequest, Contact>(
    `${api}/accounts/:id/contacts`,
    ({ body, params, user }) => {
      // It may have been merged or handed over since it was chosen.
      const customer = customerOptions(gateway, user).find(({ id }) => id === params.id);
      // A customer absent from the options and one listed without the right to create get the same
      // answer, placed at the customer field.
      if (!customer?.canCreate) {
        throw invalid({ customerId: '该客户已停用或不再由您维护，请选择其他客户。' });
      }
      const refusal = validateContactDraft(body.displayName, body.businessRole);
      if (refusal) throw invalid({ displayName: refusal });
      const contact = book.create({
        businessRole: body.businessRole.trim(),
        customerId: customer.id,
        displayName: body.displayName.trim(),
      });
      if (body.primary) book.makePrimary(contact);
      // Comes after the explicit choice. A customer's first contact becomes the main one even when
      // the request left primary unset; the contact is changed in place, so the answer shows it.
      book.keepOneMain(customer.id);
      return contact;
    },
    writers,
  );

  // The path repeats that of the create route above, with the customer's id filled in only after
  // the customer was looked up for this user.
  gateway.get(`${api}/accounts/:id/contacts/requests/:requestId`, ({ params, user }) =>
    receiptAnswer<Contact>(gateway, user, {
      idOf: ({ id }) => id,
      path: `${api}/accounts/${customers.readable(params.id, user).id}/contacts`,
      requestId: params.requestId,
    }),
  );

  gateway.get<never, Contact[]>(`${api}/accounts/:id/contacts`, ({ params, user }) =>
    book.ofCustomer(book.customerOf(params.id, user).id),
  );

  gateway.get<never, ContactAccessAudit[]>(
    `${api}/accounts/:id/contact-access-audits`,
    ({ params, user }) => {
      const customer = customers.readable(params.id, user);
      if (!isAdministrator(user)) throw forbidden();
      // Audit entries name the contact, not the customer. Matching them through the contacts'
      // present customer lets them follow a merge; the filter keeps them newest first.
      const ours = new Set(book.ofCustomer(customer.id).map(({ id }) => id));
      return book.audits.filter(({ contactId }) => ours.has(contactId));
    },
  );

  // Narrows canCreate by the user's own right to write contacts, so an option is not offered that
  // the create route would turn down.
  gateway.get<never, CustomerOption[]>(`${api}/contact-records/customer-options`, ({ user }) =>
    customerOptions(gateway, user).map((option) => ({
      ...option,
      canCreate: option.canCreate && book.writes(user),
    })),
  );

  gateway.get<never, ContactRecordPage>(`${api}/contact-records/page`, ({ query, user }) => {
    const { is, names } = asked(query);
    const readable = [...book.contacts.values()].filter((contact) => {
      // The book holds customers of several tenants, hence the tenant check. Contacts of pool
      // customers are left out here even for administrators, who can still open them one by one.
      const customer = customers.customers.get(contact.customerId);
      return (
        customer?.tenantId === user.tenantId &&
        !stayOf(customer) &&
        customers.accessOf(customer, user).canRead &&
        is('id', contact.id) &&
        is('status', contact.status) &&
        is('customerId', contact.customerId) &&
        is('ownerUserId', customer.ownerUserId) &&
        is('primary', contact.primary) &&
        inListScope(query.get('dataScope'), customer.ownerUserId, user, gateway.users) &&
        names(contact.displayName, contact.businessRole, customer.name)
      );
    });
    // Sorting in place is harmless to the book, as the filter made a new array. Records are built
    // after the page is cut, so only for the contacts shown.
    const found = readable.sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
    const page = pageOf(found, query);
    return { ...page, items: page.items.map((contact) => book.recordOf(contact, user)) };
  });

  gateway.get<never, ContactRecord>(`${api}/contact-records/:id`, ({ params, user }) =>
    book.recordOf(book.readable(params.id, user), user),
  );

  gateway.put<ContactRecordUpdate, ContactRecord>(
    `${api}/contact-records/:id`,
    ({ body, params, user }) => {
      const contact = editable(params.id, user);
      // Compared before anything is changed: an edit based on an older updatedAt must not
      // overwrite a newer one.
      expectVersion(contact.updatedAt, body.expectedUpdatedAt);
      const refusal = validateContactDraft(body.displayName, body.businessRole);
      if (refusal) throw invalid({ displayName: refusal });
      contact.displayName = body.displayName.trim();
      contact.businessRole = body.businessRole.trim();
      // Must precede recordOf, so that the answer carries the version which the next edit has to
      // send back.
      book.touch(contact);
      return book.recordOf(contact, user);
    },
    writers,
  );

  gateway.post<{ action: ContactRecordAction; expectedUpdatedAt: string }, ContactRecord>(
    `${api}/contact-records/:id/actions`,
    ({ body, params, user }) => {
      const contact = editable(params.id, user);
      expectVersion(contact.updatedAt, body.expectedUpdatedAt);
      // Whatever is not PRIMARY deactivates. There is no way back through this route, since
      // editable refuses an inactive contact.
      if (body.action === 'PRIMARY') book.makePrimary(contact);
      else Object.assign(contact, { primary: false, status: 'INACTIVE' });
      book.touch(contact);
      // Needs the new status in place. If A is main and only B remains active, deactivating A
      // makes B the main one; if B and C remain, neither is chosen.
      book.keepOneMain(contact.customerId);
      return book.recordOf(contact, user);
    },
    writers,
  );

  registerContactPoints(gateway, editable);
}

function registerContactPoints(
  gateway: Gateway,
  editable: (id: string | undefined, user: GatewayUser) => Contact,
): void {
  const book = gateway.part(contactBook);

  function checked(body: ContactPointWrite): ContactPointWrite {
    const refusal = validateContactPointValue(body.type, body.value);
    if (refusal) throw invalid({ value: refusal });
    // Copies just these three fields, so the assignment in the edit route cannot replace a point's
    // id, contact or status with something from the request.
    return { primary: body.primary, type: body.type, value: body.value.trim() };
  }

  // Looks at the point alone. Whether the user may see or change its contact is for the caller to
  // check.
  function active(id: string | undefined) {
    const point = book.points.get(id ?? '');
    if (!point) throw notFound();
    if (point.status !== 'ACTIVE') throw conflict('联系方式已停用。');
    return point;
  }

  gateway.get<never, ContactPoint[]>(`${api}/contacts/:id/contact-points`, ({ params, user }) =>
    book.pointsOf(book.readable(params.id, user).id).map(book.masked),
  );

  gateway.post<ContactPointWrite, ContactPoint>(
    `${api}/contacts/:id/contact-points`,
    ({ body, params, user }) => {
      // Arguments are evaluated left to right, so a missing right or an inactive contact is
      // reported before a bad value.
      const point = book.addPoint(editable(params.id, user).id, checked(body));
      return book.masked(point);
    },
    writers,
  );

  gateway.put<ContactPointWrite, ContactPoint>(
    `${api}/contact-points/:id`,
    ({ body, params, user }) => {
      const point = active(params.id);
      editable(point.contactId, user);
      // checked throws before the assignment starts, so a refused value leaves the point as it
      // was.
      Object.assign(point, checked(body));
      book.touch(point);
      book.keepOnePrimary(point);
      return book.masked(point);
    },
    writers,
  );

  gateway.post<never, ContactPoint>(
    `${api}/contact-points/:id/deactivate`,
    ({ params, user }) => {
      const point = active(params.id);
      editable(point.contactId, user);
      // Set before keepOnePrimary, which then takes the mark from this point and gives it to
      // another one in use of the same type, if there is one.
      point.status = 'INACTIVE';
      book.touch(point);
      book.keepOnePrimary(point);
      return book.masked(point);
    },
    writers,
  );

  gateway.post<{ reason: string }, ContactPointReveal>(
    `${api}/contact-points/:id/reveal`,
    ({ body, params, user }) => {
      const point = active(params.id);
      const contact = book.readable(point.contactId, user);
      // Deactivating a contact leaves its points active, so the contact's status needs its own
      // check here. Otherwise reading the contact is enough; editing rights are not asked for.
      if (contact.status !== 'ACTIVE') throw conflict('联系人已停用，不能查看联系方式明文。');
      const refusal = validateRevealReason(body.reason);
      if (refusal) throw invalid({ reason: refusal });
      // Written once nothing can be refused any more and before the plain value is returned, so a
      // refused attempt leaves no entry. Adding at the front keeps the newest first.
      book.audits.unshift({
        accessedAt: gateway.clock.iso(),
        accessedByUserId: user.id,
        contactId: contact.id,
        contactPointId: point.id,
        id: crypto.randomUUID(),
        reason: body.reason.trim(),
      });
      return { contactId: contact.id, id: point.id, value: point.value };
    },
    revealers,
  );
}
