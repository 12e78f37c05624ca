import type {
  AssignCommand,
  AssignmentReceipt,
  AssignmentSuggestions,
} from '../../src/api/sales/assignment-suggestions';
import { expectVersion } from '../core/error';
import type { Gateway } from '../core/types';
import { customerBook } from './customers/customer-book';
import { changeBy } from './customers/customer-commands';

const writers = { buttons: ['CRM_CUSTOMER_WRITE'] };

/** Owners proposed by workload, and the assignment that a person then confirms. */
export function registerCustomerAssignments(gateway: Gateway): void {
  const book = gateway.part(customerBook);

  gateway.get<never, AssignmentSuggestions>(
    '/crm-api/v1/accounts/:id/assignment-suggestions',
    ({ params, tenantId, user }) => {
      const customer = book.allowed(params.id, user, 'assign');
      const candidates = gateway.users
        .filter((member) => member.tenantId === tenantId && Object.keys(member.pages).length > 0)
        .map(({ id, name }) => {
          const activeCustomers = book
            .ofTenant(tenantId)
            .filter(({ ownerUserId, status }) => ownerUserId === id && status === 'ACTIVE').length;
          return {
            activeCustomers,
            activeLeads: 0,
            displayName: name,
            userId: id,
            workload: activeCustomers,
          };
        })
        .sort((a, b) => a.workload - b.workload);
      return {
        candidates,
        entityId: customer.id,
        entityType: 'CUSTOMER',
        expectedUpdatedAt: customer.updatedAt,
        ruleVersion: 'assignment-workload-v1',
      };
    },
    writers,
  );

  /** Also takes an assignment without a version, from the operations page. */
  gateway.post<AssignCommand, AssignmentReceipt>(
    '/crm-api/v1/accounts/:id/assign',
    ({ body, params, user }) => {
      const customer = book.allowed(params.id, user, 'assign');
      if (body.expectedUpdatedAt) expectVersion(customer.updatedAt, body.expectedUpdatedAt);
      const { ownerUserId, reason, requestId } = body;
      changeBy(gateway, customer.id, user, {
        action: 'ASSIGN',
        reason,
        requestId,
        userId: ownerUserId,
      });
      return { duplicate: false, requestId };
    },
    { ...writers, repeated: (answer) => ({ ...(answer as AssignmentReceipt), duplicate: true }) },
  );
}
