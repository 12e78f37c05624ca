/*
 * Handles the lead records themselves: paged list, creation, editing, lookups for duplicates and
 * conversion targets, owner history and shares. Handlers get a stored lead from the lead book,
 * which applies the access rule they name, change it in place and answer through recordOf. Edits
 * and share changes go through book.unchanged with the version the caller last saw, and end with
 * book.touch, so that the next writer must quote a newer one.
 */
import type {
  Lead,
  LeadConversionTarget,
  LeadCreateRequest,
  LeadDuplicate,
  LeadFields,
  LeadRecord,
  LeadRecordPage,
  LeadShare,
  LeadUpdateRequest,
} from '../../../src/api/sales/leads';
import { forbidden, invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import { receiptAnswer } from '../../core/receipt-answer';
import { holdsButton, isAdministrator, memberOf } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf } from '../customers/customer-book';
import { tellOfShare } from '../owner-news';
import { leadBook, leadKeeper } from './lead-book';
import { matchesLeadQuery } from './lead-query';

const records = '/crm-api/v1/lead-records';
const leads = '/crm-api/v1/leads';
const writers = { buttons: ['CRM_LEAD_WRITE'] };

const mayWrite = (user: GatewayUser) => holdsButton(user, 'CRM_LEAD_WRITE');

/**
 * Trims the five editable fields and rebuilds the object from them alone, so other keys of the
 * body go no further. Only the name is checked: after trimming, 160 characters pass and 161 are
 * refused, while the other fields may be empty.
 */
function checkedLead(body: LeadFields): LeadFields {
  const name = body.name.trim();
  if (!name || name.length > 160) throw invalid({ name: '线索名称需填写1至160个字符。' });
  return {
    companyName: body.companyName.trim(),
    contactName: body.contactName.trim(),
    intention: body.intention.trim(),
    name,
    sourceNote: body.sourceNote.trim(),
  };
}

export function registerLeadRecords(gateway: Gateway): void {
  const book = gateway.part(leadBook);
  const customers = gateway.part(customerBook);

  gateway.get<never, LeadRecordPage>(records, ({ query, tenantId, user }) => {
    // Whether deleted leads show up is left to the query here, unlike in the plain lead list and
    // the duplicate lookup. The sort compares ISO timestamps as text and puts the newest first.
    const found = book
      .ofTenant(tenantId)
      .filter(
        (stored) =>
          book.accessOf(stored, user).canRead &&
          matchesLeadQuery(stored, query, user, gateway.users),
      )
      .sort((a, b) => b.lead.createdAt.localeCompare(a.lead.createdAt));
    const page = pageOf(found, query);
    return {
      ...page,
      canBulkDelete: mayWrite(user),
      canCreate: mayWrite(user),
      items: page.items.map((stored) => book.recordOf(stored, user)),
    };
  });

  gateway.post<LeadCreateRequest, LeadRecord>(
    records,
    ({ body, user }) => {
      const fields = checkedLead(body);
      // memberOf is called for its check alone; its result is dropped. book.create still settles
      // who keeps the lead, which may differ from the owner asked for.
      if (body.ownerUserId) memberOf(gateway, user, body.ownerUserId);
      else if (!isAdministrator(user)) throw forbidden('只有管理员可以建立未分配的线索。');
      return book.recordOf(book.create(user, fields, body), user);
    },
    writers,
  );

  gateway.get(`${records}/requests/:requestId`, ({ params, user }) =>
    receiptAnswer<LeadRecord>(gateway, user, {
      idOf: ({ lead }) => lead.id,
      path: records,
      requestId: params.requestId,
    }),
  );

  gateway.get<never, LeadRecord>(`${records}/:id`, ({ params, user }) =>
    book.recordOf(book.readable(params.id, user), user),
  );

  gateway.get<never, LeadConversionTarget[]>(
    `${records}/:id/conversion-targets`,
    ({ params, query, tenantId, user }) => {
      // Called for its access check only: the targets below depend on the name in the query, not
      // on this lead.
      book.readable(params.id, user);
      // The name must match exactly after the query value is trimmed; without a name nothing
      // matches and the list is empty. updatedAt goes along because a conversion into an existing
      // customer quotes it as targetUpdatedAt.
      return customers
        .ofTenant(tenantId)
        .filter(
          (customer) =>
            customer.name === query.get('name')?.trim() &&
            customer.status === 'ACTIVE' &&
            !stayOf(customer) &&
            customers.accessOf(customer, user).canEdit,
        )
        .map(({ id, name, updatedAt }) => ({ id, name, updatedAt }));
    },
  );

  gateway.get<never, Lead[]>(leads, ({ tenantId, user }) =>
    book
      .ofTenant(tenantId)
      .filter((stored) => !stored.control.deleted && book.accessOf(stored, user).canRead)
      .map(({ lead }) => lead),
  );

  // Duplicates are looked for among leads the user can read, so an empty answer does not prove
  // that the name is free in the tenant.
  gateway.get<never, LeadDuplicate[]>(`${leads}/duplicates`, ({ query, tenantId, user }) =>
    book
      .ofTenant(tenantId)
      .filter(
        (stored) =>
          !stored.control.deleted &&
          stored.lead.name === query.get('name')?.trim() &&
          book.accessOf(stored, user).canRead,
      )
      .map(({ lead: { id, name, ownerUserId } }) => ({ id, name, ownerUserId })),
  );

  gateway.put<LeadUpdateRequest, LeadRecord>(
    `${leads}/:id`,
    ({ body, params, user }) => {
      const stored = book.unchanged(params.id, user, 'edit', body.expectedUpdatedAt);
      const { name, ...rest } = checkedLead(body);
      stored.lead.name = name;
      // The name lives on the lead and the other four fields on control. rest holds just what
      // checkedLead returned, so a body cannot reach control.deleted or control.enabled this way.
      Object.assign(stored.control, rest);
      book.touch(stored);
      return book.recordOf(stored, user);
    },
    writers,
  );

  gateway.get(
    `${leads}/:id/owner-history`,
    ({ params, user }) => book.readable(params.id, user).ownerHistory,
  );

  gateway.get<never, LeadShare[]>(`${leads}/:id/shares`, ({ params, user }) =>
    [...book.readable(params.id, user).shares].map(([userId, access]) => ({ access, userId })),
  );

  gateway.post<LeadShare & { expectedUpdatedAt: string }>(
    `${leads}/:id/shares`,
    ({ body, params, user }) => {
      const stored = book.unchanged(params.id, user, 'share', body.expectedUpdatedAt);
      const { id: userId } = leadKeeper(gateway, user, body.userId, 'userId');
      // Has to be read before the set below, which would make it false each time. Raising a share
      // from READ to EDIT therefore sends no second notice.
      const isNew = !stored.shares.has(userId);
      // Anything other than 'EDIT' is stored as 'READ', so an unexpected value grants the lesser
      // right.
      stored.shares.set(userId, body.access === 'EDIT' ? 'EDIT' : 'READ');
      book.touch(stored);
      const { id, name } = stored.lead;
      if (isNew)
        tellOfShare(gateway, user, { id, name, noun: '线索', path: '/sales/leads', userId });
    },
    writers,
  );

  gateway.delete(
    `${leads}/:id/shares/:userId`,
    ({ params, query, user }) => {
      const stored = book.unchanged(params.id, user, 'share', query.get('expectedUpdatedAt'));
      // Removing a user who has no share changes nothing in the map, yet the version still moves.
      stored.shares.delete(params.userId ?? '');
      book.touch(stored);
    },
    writers,
  );
}
