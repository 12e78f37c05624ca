import type {
  SalesTodo,
  SalesTodoCounts,
  SalesTodoEntityType,
  SalesTodoType,
} from '../../../src/api/sales/todo-rules';
import { SALES_TODO_TYPE_LABELS, todoRecordRoute } from '../../../src/api/sales/todo-rules';
import type { DataScope } from '../../../src/framework/types';
import type { ReminderItemType } from '../../../src/shared/reminder-items';
import { addDays, daysBetween, shanghaiToday } from '../../../src/shared/date-range';
import { isAdministrator } from '../../core/rights';
import { inDataScope } from '../../core/scope';
import type { Gateway, GatewayUser } from '../../core/types';
import { factVersion } from '../../core/version';
import { pendingTasks } from '../approvals/pending-tasks';
import { customerBook, stayOf } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { contactMatters, dayOf } from './contact-matters';
import { mayHearOf } from './may-hear-of';
import { tradeMatters } from './trade-matters';
import type { TradeMatter } from './trade-matters';

/**
 * horizonDays looks ahead and poolRiskDays looks back: with 7 for both on 2026-12-15, the list
 * takes due days up to 2026-12-22 and customers who entered the pool on 2026-12-08 or before.
 */
interface TodoThresholds {
  horizonDays: number;
  poolRiskDays: number;
  scope: DataScope;
}

/**
 * Each entry holds the to-do type, the entity type and the noun that opens the reason. A reminder
 * type without an entry yields no to-do in toDecide.
 */
const approvals: Partial<
  Record<ReminderItemType, readonly [SalesTodoType, SalesTodoEntityType, string]>
> = {
  CONTRACT_APPROVAL_PENDING: ['CONTRACT_APPROVAL', 'CONTRACT', '合同'],
  INVOICE_APPROVAL_PENDING: ['INVOICE_APPROVAL', 'INVOICE', '开票登记'],
  PAYMENT_APPROVAL_PENDING: ['PAYMENT_APPROVAL', 'PAYMENT', '回款登记'],
};

/** What the sales staff should do next, always worked out anew from the records. */
export function todoBook(gateway: Gateway) {
  const contacts = gateway.part(contactMatters);
  const customers = gateway.part(customerBook);
  const leads = gateway.part(leadBook);
  const tasks = gateway.part(pendingTasks);
  const trade = gateway.part(tradeMatters);

  /** Earliest first. */
  function todosOf(user: GatewayUser, thresholds: TodoThresholds): SalesTodo[] {
    const { horizonDays, poolRiskDays, scope } = thresholds;
    const today = shanghaiToday(gateway.clock.now());
    const lastDay = addDays(today, horizonDays);
    const mine = ({ ownerUserId }: { ownerUserId: string }) =>
      inDataScope(scope, ownerUserId, user, gateway.users);
    // The order of the steps matters. Pool entries have no owner, so they join after the scope
    // filter, and approvals join after mayHearOf, so that users get what they have to decide even
    // without a page that shows the record.
    return [
      ...contacts(user.tenantId).filter(mine).map(contactTodo),
      ...(scope === 'TENANT' && isAdministrator(user) ? unassigned(user) : []),
      ...trade
        .due()
        .filter(({ tenantId, type }) => type === 'CONTRACT_EXPIRING' && tenantId === user.tenantId)
        .filter(mine)
        .map(expiringTodo),
    ]
      .filter(({ dueDay }) => dueDay <= lastDay)
      .concat(waitingInPool(user, addDays(today, -poolRiskDays)))
      .filter((entry) => mayHearOf(user, entry.owner, todoRecordRoute(entry)))
      .concat(toDecide(user))
      .sort((one, other) => one.dueDay.localeCompare(other.dueDay));
  }

  // The creation day serves as due day, so these entries are due from the start and pass a horizon
  // of zero. They carry no owner.
  function unassigned(user: GatewayUser): SalesTodo[] {
    const openLeads = leads
      .ofTenant(user.tenantId)
      .filter((stored) => leads.actionsOf(stored, user).assign)
      .map(({ lead }) => ({ ...lead, kind: ['ASSIGN_LEAD', 'LEAD'] as const }));
    // A customer with a stay in the pool is left to waitingInPool; without that test it could be
    // asked for twice.
    const free = customers
      .ofTenant(user.tenantId)
      .filter(
        (customer) => customer.status === 'ACTIVE' && !customer.ownerUserId && !stayOf(customer),
      )
      .map((customer) => ({ ...customer, kind: ['ASSIGN_CUSTOMER', 'CUSTOMER'] as const }));
    return [...openLeads, ...free].map(({ createdAt, id, kind: [type, entityType], name }) =>
      todo({
        dueDay: dayOf(createdAt),
        entityId: id,
        entityType,
        label: name,
        reason: '尚未指定负责人，请分配。',
        type,
      }),
    );
  }

  /** In every scope: whoever sees the pool may claim. */
  function waitingInPool(user: GatewayUser, since: string): SalesTodo[] {
    return customers.ofTenant(user.tenantId).flatMap((customer) => {
      const stay = stayOf(customer);
      const entered = stay ? dayOf(stay.enteredAt) : '';
      // The limit day itself counts: with 7 days on 2026-12-18, since is 2026-12-11, so a customer
      // who entered on the 11th is listed with 7 days waited and one from the 12th is not.
      if (!stay || entered > since) return [];
      const waited = daysBetween(entered, shanghaiToday(gateway.clock.now()));
      return todo({
        dueDay: entered,
        entityId: customer.id,
        entityType: 'CUSTOMER',
        label: customer.name,
        reason: `在公海停留 ${waited} 天，尚无人领取。`,
        type: 'POOL_RISK',
      });
    });
  }

  function toDecide(user: GatewayUser): SalesTodo[] {
    // Joins the user's tasks to the submitted records by id; a task whose record is no longer
    // among them is dropped.
    const submitted = new Map(trade.submitted().map((matter) => [matter.entityId, matter]));
    return tasks.of(user).flatMap(({ businessId, createdAt }) => {
      const matter = submitted.get(businessId);
      const approval = matter && approvals[matter.type];
      if (!approval) return [];
      const [type, entityType, noun] = approval;
      const { label, ownerUserId: owner } = matter;
      const reason = `${noun}已提交审批，等待您处理。`;
      // The day on which the task was created counts, not the submission time in matter.at.
      const dueDay = dayOf(createdAt);
      return todo({ dueDay, entityId: businessId, entityType, label, owner, reason, type });
    });
  }

  function expiringTodo({ at, entityId, label, ownerUserId }: TradeMatter): SalesTodo {
    const dueDay = dayOf(at);
    // A contract that ends today is not over yet and still gets the wording for the future.
    const isOver = dueDay < shanghaiToday(gateway.clock.now());
    return todo({
      dueDay,
      entityId,
      entityType: 'CONTRACT',
      label,
      owner: ownerUserId,
      reason: `合同${isOver ? '已' : '将'}于 ${dueDay} 到期。`,
      type: 'CONTRACT_EXPIRING',
    });
  }

  return { todosOf };
}

export function countTodos(todos: readonly Pick<SalesTodo, 'type'>[]): SalesTodoCounts {
  // Starting from the label table gives types without entries a count of 0 instead of leaving them
  // out.
  const types = Object.keys(SALES_TODO_TYPE_LABELS) as SalesTodoType[];
  return Object.fromEntries(
    types.map((type) => [type, todos.filter((entry) => entry.type === type).length]),
  ) as SalesTodoCounts;
}

function contactTodo(matter: ReturnType<ReturnType<typeof contactMatters>>[number]): SalesTodo {
  const { dueDay, label, ownerUserId: owner, reason, subjectId, subjectType } = matter;
  return todo({
    dueDay,
    entityId: subjectId,
    entityType: subjectType,
    label,
    owner,
    reason,
    type: `CONTACT_${subjectType}`,
  });
}

/** The facts are all that it says, save how many days went by. */
function todo(facts: Omit<SalesTodo, 'factVersion'>): SalesTodo {
  // Label and reason stay out of the version: a pool entry that says 8 days today and 9 tomorrow
  // keeps its version, and so its mark, while a new owner or due day changes it.
  const { dueDay, entityId, owner, type } = facts;
  return { ...facts, factVersion: factVersion(type, entityId, owner, dueDay) };
}
