/*
 * Serves the routes that deal with who owns, shares, claims and merges customers, and the list of
 * people who may be chosen for them. Reads go through the customer book, which is asked what the
 * caller may see. Changes all end in changeBy; the routes only shape their input into an action
 * for it. The histories share one guard. registerAccounts also registers the pool, while
 * registerMembers has to be called separately.
 */
import type {
  CustomerAccess,
  CustomerAccount,
  ShareAccess,
} from '../../../src/api/sales/customer-access';
import type {
  CustomerMergePreview,
  CustomerShare,
  HiddenFollowUps,
  PoolEntry,
  PoolEntryPage,
  SalesAssignmentMember,
} from '../../../src/api/sales/customer-operations';
import type { CustomerWriteAction } from '../../../src/api/sales/customer-records';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import { forbidden, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { isAdministrator, memberOf, worksHere } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { communicationBook } from '../communications/communication-book';
import { countHidden, followUpBook } from '../follow-ups';
import type { StoredCustomer } from './customer-book';
import { customerBook, stayOf } from './customer-book';
import { changeBy, mergeConflicts } from './customer-commands';

const accounts = '/crm-api/v1/accounts';
const writers = { buttons: ['CRM_CUSTOMER_WRITE'] };

interface Reasoned {
  reason?: string;
  requestId: string;
}

/** Ownership, shares, pool and merges; "accounts" are customers. */
export function registerAccounts(gateway: Gateway): void {
  const book = gateway.part(customerBook);

  function accountOf(customer: StoredCustomer): CustomerAccount {
    const { customerNumber, id, name, ownerUserId, status } = customer;
    return { customerNumber, id, name, ownerUserId, status };
  }

  gateway.get<never, CustomerAccount[]>(accounts, ({ tenantId, user }) =>
    book
      .ofTenant(tenantId)
      .filter((customer) => book.lists(customer, user))
      .map(accountOf),
  );

  gateway.post<{ sourceCustomerId: string; targetCustomerId: string }, CustomerMergePreview>(
    `${accounts}/merge-preview`,
    ({ body, user }) => {
      // The merge right is asked of the source alone; the target need only be readable.
      const source = book.allowed(body.sourceCustomerId, user, 'merge');
      const target = book.readable(body.targetCustomerId, user);
      const conflicts = mergeConflicts(source, target);
      // Conflicts are answered as data, not thrown, and a single one makes executable false.
      return {
        conflicts,
        counts: book.countBelongings(source.id),
        executable: conflicts.length === 0,
        sourceCustomerId: source.id,
        targetCustomerId: target.id,
      };
    },
    writers,
  );

  gateway.post<Reasoned & { sourceCustomerId: string; targetCustomerId: string }>(
    `${accounts}/merge`,
    ({ body, user }) => {
      // The action follows the spread, so that a field of the same name in the body cannot replace
      // it.
      changeBy(gateway, body.sourceCustomerId, user, { ...body, action: 'MERGE' });
    },
    writers,
  );

  gateway.get<never, CustomerAccount>(`${accounts}/:id`, ({ params, user }) =>
    accountOf(book.readable(params.id, user)),
  );

  /** Answers for every customer of the tenant; one in the pool is open to administrators only. */
  gateway.get<never, CustomerAccess>(`${accounts}/:id/access`, ({ params, user }) => {
    const customer = book.inTenant(params.id, user);
    const access = book.accessOf(customer, user);
    // Only canRead is narrowed: for a customer in the pool, true becomes false unless
    // administrator is set, and the other rights pass through.
    return { ...access, canRead: access.canRead && (!stayOf(customer) || access.administrator) };
  });

  /** Notes that a colleague will not read as the customer's next owner. */
  gateway.get<never, HiddenFollowUps>(
    `${accounts}/:id/hidden-follow-ups`,
    ({ params, query, user }) => {
      const { id } = book.allowed(params.id, user, 'transfer');
      const next = memberOf(gateway, user, query.get('userId'), 'userId');
      const notes = gateway
        .part(followUpBook)
        .timelineOf({ subjectId: id, subjectType: 'CUSTOMER' });
      const communications = gateway.part(communicationBook).closedTo(id, next.id);
      return { ...countHidden(notes, next), communications };
    },
  );

  /** Its owner and administrators read the histories, whether or not they may change anything. */
  const managed = (id: string | undefined, user: GatewayUser) => {
    // Readability is checked first, then the narrower circle; a reader who is neither owner nor
    // administrator gets the forbidden error.
    const customer = book.readable(id, user);
    const { administrator, owner } = book.accessOf(customer, user);
    if (administrator || owner) return customer;
    throw forbidden('仅客户负责人和管理员可以查看。');
  };
  // Registers one GET route per name and puts managed in front of it, so a history added through
  // here cannot miss the guard.
  const history = <Entry>(name: string, read: (customer: StoredCustomer) => Entry[]) => {
    gateway.get<never, Entry[]>(`${accounts}/:id/${name}`, ({ params, user }) =>
      read(managed(params.id, user)),
    );
  };
  history('owner-history', ({ ownerHistory }) => ownerHistory);
  history('share-history', ({ shareHistory }) => shareHistory);
  history('pool-history', ({ poolHistory }) => poolHistory);
  history('merge-history', ({ mergeHistory }) => mergeHistory);
  // The shares are pairs of user id and access; they are spread into an array because the answer
  // is a list of objects.
  history<CustomerShare>('shares', ({ shares }) =>
    [...shares].map(([userId, access]) => ({ access, userId })),
  );

  // Builds the POST routes whose commands differ only in path and action. The body's ownerUserId
  // travels on as userId, the name that changeBy takes; it is undefined if not given.
  const command = (path: string, action: CustomerWriteAction) => {
    gateway.post<Reasoned & { ownerUserId?: string }>(
      `${accounts}/:id/${path}`,
      ({ body, params, user }) => {
        const { ownerUserId, reason, requestId } = body;
        changeBy(gateway, params.id ?? '', user, {
          action,
          reason,
          requestId,
          userId: ownerUserId,
        });
      },
      writers,
    );
  };
  command('transfer', 'TRANSFER');
  command('pool/claim', 'CLAIM');
  command('pool/release', 'RELEASE');
  command('pool/recycle', 'RECYCLE');

  gateway.post<{ access: ShareAccess; userId: string }>(
    `${accounts}/:id/shares`,
    ({ body, params, user }) => {
      changeBy(gateway, params.id ?? '', user, {
        access: body.access,
        action: 'SHARE',
        userId: body.userId,
      });
    },
    writers,
  );

  gateway.delete(
    `${accounts}/:id/shares/:userId`,
    ({ params, user }) => {
      changeBy(gateway, params.id ?? '', user, { action: 'REVOKE', userId: params.userId });
    },
    writers,
  );

  registerPool(gateway);
}

function registerPool(gateway: Gateway): void {
  const book = gateway.part(customerBook);
  // Both pool routes use this list, so they agree in content and order: latest entry first.
  const waiting = (tenantId: string) =>
    book
      .ofTenant(tenantId)
      .flatMap((customer) => {
        // A customer without a stay yields an empty array, which flatMap drops, so selecting and
        // adding the name take one pass.
        const stay = stayOf(customer);
        return stay ? [{ ...stay, customerName: customer.name }] : [];
      })
      .sort((a, b) => b.enteredAt.localeCompare(a.enteredAt));

  gateway.get<never, PoolEntry[]>('/crm-api/v1/customer-pool', ({ tenantId }) => waiting(tenantId));

  gateway.get<never, PoolEntryPage>('/crm-api/v1/customer-pool/page', ({ query, tenantId }) => {
    const { is, names } = asked(query);
    // Filtered before paging, so that pages are cut from the matches and not from the whole pool.
    const found = waiting(tenantId).filter(
      ({ customerId, customerName }) => names(customerName) && is('customerId', customerId),
    );
    return pageOf(found, query);
  });
}

/** Whose names a customer and its histories show */
const peopleOf = (customer: StoredCustomer) => [
  customer.ownerUserId,
  ...customer.ownerHistory.flatMap((change) => [
    change.previousOwnerUserId,
    change.changedByUserId,
  ]),
  ...customer.shareHistory.flatMap((change) => [change.userId, change.changedByUserId]),
  ...customer.poolHistory.map(({ enteredByUserId }) => enteredByUserId),
  ...customer.mergeHistory.map(({ mergedByUserId }) => mergedByUserId),
];

/**
 * Who may own sales records: the members of the caller's department, for administrators of all.
 * Whoever else is named on a customer that the caller reads is listed, too, but not to choose from.
 */
export function registerMembers(gateway: Gateway): void {
  const root = '/crm-api/v1/sales-assignment-members';
  const book = gateway.part(customerBook);
  // Administrators count everybody as a colleague; the tenant is not tested here but in known.
  const isColleague = ({ department }: GatewayUser, user: GatewayUser) =>
    isAdministrator(user) || department === user.department;
  function known(user: GatewayUser): GatewayUser[] {
    const customers = book
      .ofTenant(user.tenantId ?? '')
      .filter((customer) => book.lists(customer, user));
    // May contain null or undefined where no person is recorded; they do no harm, as the set is
    // only asked for member ids.
    const named = new Set<null | string | undefined>(customers.flatMap(peopleOf));
    // The tenant must match in either case. A member of another department who is named in a share
    // history is listed, but isAssignable turns them down unless the caller is an administrator.
    return gateway.users.filter(
      (member) =>
        member.tenantId === user.tenantId && (isColleague(member, user) || named.has(member.id)),
    );
  }
  /** Records of those who left still name them. */
  const isAssignable = (member: GatewayUser, user: GatewayUser) =>
    isColleague(member, user) &&
    worksHere(gateway, member) &&
    Object.keys(member.pages).some((page) => page.startsWith('/sales/'));

  gateway.get<never, { members: SalesAssignmentMember[]; rootDepartmentId?: string }>(
    root,
    ({ query, user }) => {
      const withDepartments = query.get('includeDepartmentNames') === 'true';
      // The department name is added only when asked for with exactly 'true'; otherwise the key is
      // absent, not empty.
      const members = known(user).map((member) => ({
        assignable: isAssignable(member, user),
        displayName: member.name,
        userId: member.id,
        ...(withDepartments ? { departmentName: member.department } : {}),
      }));
      const rootDepartmentId = gateway.part(directory).member(user.id)?.departmentId;
      return { members, rootDepartmentId };
    },
  );

  gateway.get<never, { members: { departmentName?: string; userId: string }[] }>(
    `${root}/departments`,
    ({ query, tenantId }) => {
      // Hides the imported helper of the same name. An absent parameter splits into one empty
      // string, so the list is never empty.
      const asked = (query.get('userIds') ?? '').split(',');
      // Repeated ids count too: 50 pass, 51 do not.
      if (asked.length > 50) throw notFound('一次最多查询50位成员。');
      // The answer follows the order of gateway.users, and ids that are unknown or of another
      // tenant are left out without an error.
      const members = gateway.users
        .filter((member) => member.tenantId === tenantId && asked.includes(member.id))
        .map(({ department, id }) => ({ departmentName: department, userId: id }));
      return { members };
    },
  );
}
