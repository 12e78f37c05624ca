/*
 * Registers the routes that list, create, read and edit customer records, reserve numbers, preview
 * a merge and run the customer actions. Stored customers live in the customer book and are changed
 * in place, so the checks that throw have to come before the first write. Edits and actions
 * compare the version that the caller last saw, which keeps one user from overwriting another's
 * change. Actions then go through changeBy, and the answers are built by recordOf for the user who
 * asks.
 */
import { POOL_RELEASE_BLOCKER_LABELS } from '../../../src/api/failures/business-reasons';
import type {
  CustomerActionCommand,
  CustomerCreateRequest,
  CustomerRecord,
  CustomerRecordMergePreview,
  CustomerRecordPage,
  CustomerUpdate,
  NumberReservation,
} from '../../../src/api/sales/customer-records';
import { asked } from '../../core/asked';
import { expectVersion, invalid } from '../../core/error';
import { pageOf } from '../../core/paging';
import { inListScope } from '../../core/scope';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { changeBy, mergeConflicts } from './customer-commands';
import type { StoredCustomer } from './customer-book';
import { customerBook, stayOf } from './customer-book';
import { customerKeeper } from './customer-rights';
import { customerNumbering } from './numbering';

const root = '/crm-api/v1/customer-records';
const writers = { buttons: ['CRM_CUSTOMER_WRITE'] };
const creators = { buttons: ['CRM_CUSTOMER_CREATE'] };

export function registerCustomerRecords(gateway: Gateway): void {
  const book = gateway.part(customerBook);
  const numbering = gateway.part(customerNumbering);

  function matches(customer: StoredCustomer, query: URLSearchParams, user: GatewayUser): boolean {
    const { is, names } = asked(query);
    return (
      inScope(customer, query.get('scope') === 'POOL', user) &&
      is('id', customer.id) &&
      is('status', customer.status) &&
      is('ownerUserId', customer.ownerUserId) &&
      inListScope(query.get('dataScope'), customer.ownerUserId, user, gateway.users) &&
      names(customer.name, customer.customerNumber)
    );
  }

  function inScope(customer: StoredCustomer, pool: boolean, user: GatewayUser): boolean {
    // The pool view does without book.lists, since a customer in the pool may be read whoever
    // owned it before. One that is out of use stays off the list.
    if (pool) return Boolean(stayOf(customer)) && customer.status === 'ACTIVE';
    return book.lists(customer, user);
  }

  /** Nobody could end it with a customer out of use. */
  function expectNothingOpen(customer: StoredCustomer): void {
    // The labels turn codes into words for the user: ACTIVE_OPPORTUNITY becomes 存在活跃商机 in the
    // message. Several blockers are joined into one sentence.
    const open = book.blockersOf(customer).map((code) => POOL_RELEASE_BLOCKER_LABELS[code]);
    if (open.length === 0) return;
    const fault = `客户暂不能停用：${open.join('、')}。请先处理相关业务。`;
    throw invalid({ status: fault }, fault);
  }

  gateway.get<never, CustomerRecordPage>(root, ({ query, tenantId, user }) => {
    // The times are ISO strings, which sort correctly as text; comparing b with a puts the latest
    // change first. The order has to stand before pageOf cuts out a page, and recordOf then runs
    // only for that page.
    const found = book
      .ofTenant(tenantId)
      .filter((customer) => matches(customer, query, user))
      .sort((a, b) => b.updatedAt.localeCompare(a.updatedAt));
    const page = pageOf(found, query);
    return { ...page, items: page.items.map((customer) => book.recordOf(customer, user)) };
  });

  gateway.post<never, NumberReservation>(
    `${root}/number-reservations`,
    ({ tenantId }) => numbering.reserve(tenantId),
    creators,
  );

  gateway.post<CustomerCreateRequest, CustomerRecord>(
    root,
    ({ body, tenantId, user }) => {
      const name = checkedName(body.name);
      const reason = body.reason.trim();
      if (!reason || reason.length > 500) throw invalid({ reason: '请填写建档依据，最多500字。' });
      const owner = customerKeeper(gateway, user, body.ownerUserId);
      // The name, the reason and the owner have passed by now, so a request refused for one of
      // them never gets as far as a number.
      const customerNumber = numbering.assign(
        tenantId,
        body.customerNumber,
        body.numberReservationId,
      );
      const { requestId } = body;
      const customer = book.create(
        user,
        { customerNumber, name, ownerUserId: owner.id },
        { reason, requestId },
      );
      return book.recordOf(customer, user);
    },
    creators,
  );

  gateway.get<never, CustomerRecord>(`${root}/:id`, ({ params, user }) =>
    book.recordOf(book.readable(params.id, user), user),
  );

  gateway.put<CustomerUpdate, CustomerRecord>(
    `${root}/:id`,
    ({ body, params, user }) => {
      const customer = book.unchanged(params.id, user, 'edit', body.expectedUpdatedAt);
      const name = checkedName(body.name);
      // Any value other than INACTIVE counts as ACTIVE.
      const status = body.status === 'INACTIVE' ? 'INACTIVE' : 'ACTIVE';
      // Only the step from ACTIVE to INACTIVE looks for open business; renaming a customer already
      // out of use does not. It throws before Object.assign, so a refused edit leaves the old name
      // as well.
      if (status === 'INACTIVE' && customer.status === 'ACTIVE') expectNothingOpen(customer);
      // Has to be worked out before Object.assign overwrites the old status; afterwards the two
      // would be equal and the owner would not be told.
      const switched = status !== customer.status;
      Object.assign(customer, { name, status });
      // While mergedInto is set, customerAccess lets only an administrator edit, so a customer
      // back in use must lose it.
      if (status === 'ACTIVE') delete customer.mergedInto;
      book.touch(customer);
      if (switched) book.tellOwner(customer, user, status === 'ACTIVE' ? '启用' : '停用');
      return book.recordOf(customer, user);
    },
    writers,
  );

  gateway.post<CustomerActionCommand>(
    `${root}/:id/actions`,
    ({ body, params, user }) => {
      // Looked up by tenant alone: a customer that somebody else has just claimed may no longer be
      // readable for the late caller, who still has to reach the claim.
      const customer = book.inTenant(params.id, user);
      // Whoever claims too late is told who was faster, not that the record changed.
      const late = body.action === 'CLAIM' && !stayOf(customer);
      if (!late) expectVersion(book.readable(params.id, user).updatedAt, body.expectedUpdatedAt);
      changeBy(gateway, customer.id, user, body);
      // After a transfer the former owner may have lost the right to read. The action has
      // succeeded all the same, so the answer is empty and not an error.
      return book.accessOf(customer, user).canRead ? book.recordOf(customer, user) : {};
    },
    writers,
  );

  gateway.post<{ expectedUpdatedAt: string; targetCustomerId: string }, CustomerRecordMergePreview>(
    `${root}/:id/merge-preview`,
    ({ body, params, user }) => {
      const source = book.allowed(params.id, user, 'merge');
      expectVersion(source.updatedAt, body.expectedUpdatedAt);
      // Reading the target is enough for a preview; the merge itself asks for the merge right on
      // both. The targetUpdatedAt in the answer can be sent back with the command, which then
      // notices a target changed in between.
      const target = book.readable(body.targetCustomerId, user);
      const executable = mergeConflicts(source, target).length === 0;
      return {
        preview: { counts: book.countBelongings(source.id), executable },
        targetUpdatedAt: target.updatedAt,
      };
    },
    writers,
  );
}

function checkedName(name: unknown): string {
  const text = textOf(name);
  if (!text || text.length > 160) throw invalid({ name: '客户名称需填写1至160字。' });
  return text;
}
