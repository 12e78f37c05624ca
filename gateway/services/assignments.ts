/*
 * Registers, for customers and for leads, a route that proposes owners and one that assigns the
 * chosen owner. Both routes reach the record through the same `find` callback, which checks access
 * and returns an `Assignable`, so the shared code needs no knowledge of the two books. The
 * proposal carries the record's `updatedAt`, which the client can send back with the assignment to
 * show which state it saw.
 */
import type {
  AssignCommand,
  AssignmentCandidate,
  AssignmentEntityType,
  AssignmentReceipt,
  AssignmentSuggestions,
} from '../../src/api/sales/assignment-suggestions';
import { conflict, expectVersion } from '../core/error';
import { isAdministrator, worksHere } from '../core/rights';
import type { Gateway, GatewayUser, RouteOptions } from '../core/types';
import { customerBook } from './customers/customer-book';
import { changeBy } from './customers/customer-commands';
import { isOpenLead, leadBook, leadKeeper } from './leads/lead-book';

/**
 * What the two routes need of a record, whichever book it comes from. `assign` is a closure over
 * the user and the record that `find` has already checked.
 */
interface Assignable {
  /** Writes the new owner down. */
  assign: (command: AssignCommand) => void;
  id: string;
  updatedAt: string;
}

/** Owners proposed by workload, and the assignment that a person then confirms. */
export function registerAssignments(gateway: Gateway): void {
  const customers = gateway.part(customerBook);
  const leads = gateway.part(leadBook);

  offer('accounts', 'CUSTOMER', '/sales/customers', 'CRM_CUSTOMER_WRITE', (id, user) => {
    // Runs before `allowed`, so an administrator who meets a record with an owner gets the
    // conflict, whatever `allowed` would answer.
    expectFree(customers.readable(id, user), user);
    const customer = customers.allowed(id, user, 'assign');
    return {
      assign: ({ ownerUserId, reason, requestId }) =>
        changeBy(gateway, customer.id, user, {
          action: 'ASSIGN',
          reason,
          requestId,
          userId: ownerUserId,
        }),
      id: customer.id,
      updatedAt: customer.updatedAt,
    };
  });
  offer('leads', 'LEAD', '/sales/leads', 'CRM_LEAD_WRITE', (id, user) => {
    expectFree(leads.readable(id, user).lead, user);
    const stored = leads.allowed(id, user, 'assign');
    return {
      assign({ ownerUserId, reason, requestId }) {
        // The owner written down is the id of the user that `leadKeeper` returns, and it is
        // settled before `handOver` changes anything.
        const { id: owner } = leadKeeper(gateway, user, ownerUserId);
        const change = { action: 'ASSIGNED', ownerUserId: owner, reason, requestId };
        leads.handOver(stored, user, change);
      },
      id: stored.lead.id,
      updatedAt: stored.lead.updatedAt,
    };
  });

  function offer(
    resource: string,
    entityType: AssignmentEntityType,
    page: string,
    button: string,
    find: (id: string | undefined, user: GatewayUser) => Assignable,
  ) {
    const writers: RouteOptions = {
      buttons: [button],
      pages: [page, '/sales/customer-operations', '/sales/workbench'],
    };
    const path = `/crm-api/v1/${resource}/:id`;

    gateway.get<never, AssignmentSuggestions>(
      `${path}/assignment-suggestions`,
      ({ params, tenantId, user }) => {
        // The same lookup as for the assignment itself, so whoever `find` turns away gets no
        // proposals either.
        const { id, updatedAt } = find(params.id, user);
        return {
          candidates: candidatesOf(tenantId, page),
          entityId: id,
          entityType,
          expectedUpdatedAt: updatedAt,
          ruleVersion: 'assignment-workload-v1',
        };
      },
      writers,
    );

    /** Also takes an assignment without a version, from the operations page. */
    gateway.post<AssignCommand, AssignmentReceipt>(
      `${path}/assign`,
      ({ body, params, user }) => {
        const record = find(params.id, user);
        // The comparison has to come before the write. `record.updatedAt` was read by `find`
        // within this request.
        if (body.expectedUpdatedAt) expectVersion(record.updatedAt, body.expectedUpdatedAt);
        record.assign(body);
        // The handler itself says false; `repeated` below takes an answer given earlier and
        // changes only this flag to true.
        return { duplicate: false, requestId: body.requestId };
      },
      { ...writers, repeated: (answer) => ({ ...(answer as AssignmentReceipt), duplicate: true }) },
    );
  }

  /** The colleagues who can open such a record, the least busy first. */
  function candidatesOf(tenantId: string, page: string): AssignmentCandidate[] {
    // Only active customers and open leads count as work, so closed business does not push a
    // colleague down the list.
    const owned = customers.ofTenant(tenantId).filter(({ status }) => status === 'ACTIVE');
    const open = leads.ofTenant(tenantId).filter(isOpenLead);
    // `pages` is an object keyed by path: having the key is enough here, whatever buttons are
    // listed under it.
    return gateway.users
      .filter((member) => member.tenantId === tenantId && page in member.pages)
      .filter((member) => worksHere(gateway, member))
      .map(({ id, name }) => {
        const activeCustomers = owned.filter(({ ownerUserId }) => ownerUserId === id).length;
        const activeLeads = open.filter(({ lead }) => lead.ownerUserId === id).length;
        // Both kinds weigh the same: 4 customers and 2 leads make 6, which ranks behind 5
        // customers and no lead. The sort is stable, so equal workloads keep the order of
        // `gateway.users`.
        const workload = activeCustomers + activeLeads;
        return { activeCustomers, activeLeads, displayName: name, userId: id, workload };
      })
      .sort((a, b) => a.workload - b.workload);
  }
}

/** Who may assign, but comes second, does not lack a right. */
function expectFree({ ownerUserId }: { ownerUserId?: null | string }, user: GatewayUser): void {
  // Passes when there is no owner, and also for anyone who is not an administrator; `allowed` then
  // decides on those.
  if (ownerUserId && isAdministrator(user)) throw conflict('已有负责人，无需再次分配。');
}
