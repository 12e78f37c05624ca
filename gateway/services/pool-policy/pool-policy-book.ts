import type {
  PoolPolicyPublish,
  PoolPolicyRecord,
  PoolPreviewRow,
  PoolRecycleRun,
} from '../../../src/api/configuration/pool-policy';
import type { PoolPolicy } from '../../../src/shared/pool-policy';
import { conflict } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook, stayOf } from '../customers/customer-book';
import type { StoredCustomer } from '../customers/customer-book';
import { customerTalks } from '../customer-talks';
import { poolOutcome } from './pool-outcome';
import { runKey, seedPoolPolicy } from './pool-policy-seed';

type StoredPolicy = PoolPolicyRecord & { runs: PoolRecycleRun[] };

const day = 24 * 60 * 60 * 1000;

/** The pool policy of every tenant, and the nightly scan that applies it. */
export function poolPolicyBook(gateway: Gateway) {
  const customers = gateway.part(customerBook);
  const talksWith = gateway.part(customerTalks);
  const policies = new Map<string, StoredPolicy>();

  gateway.every(day, () => {
    for (const tenantId of policies.keys()) scan(tenantId);
  });

  const sparedIn = (customerId: string) =>
    of(customers.customers.get(customerId)?.tenantId ?? '').policy.exemptions.filter(
      (exemption) => exemption.customerId === customerId,
    );
  customers.belongings.push({
    count: (customerId) => sparedIn(customerId).length,
    kind: 'poolExemptions',
    /** The customer that stays is spared as long as either was. */
    move(from, to) {
      if (sparedIn(from).length === 0) return;
      const stored = of(customers.customers.get(to)?.tenantId ?? '');
      const both = [...sparedIn(from), ...sparedIn(to)];
      const [longest] = both.sort((one, other) => Date.parse(other.until) - Date.parse(one.until));
      const others = stored.policy.exemptions.filter((exemption) => !both.includes(exemption));
      const exemptions = longest ? [...others, { ...longest, customerId: to }] : others;
      change(stored, { ...stored.policy, exemptions }, '系统', '客户合并，豁免随客户转移');
    },
  });

  function of(tenantId: string): StoredPolicy {
    const known = policies.get(tenantId) ?? seed(tenantId);
    policies.set(tenantId, known);
    return known;
  }

  function seed(tenantId: string): StoredPolicy {
    const sample = seedPoolPolicy(gateway.clock.now());
    if (tenantId === gateway.users[0]?.tenantId) return sample;
    return { ...sample, history: [], runs: [], version: 0 };
  }

  const answerOf = (tenantId: string): PoolPolicyRecord => {
    const { runs, ...record } = of(tenantId);
    return record;
  };

  function publish(user: GatewayUser, write: PoolPolicyPublish): PoolPolicyRecord {
    const tenantId = user.tenantId ?? '';
    const stored = of(tenantId);
    if (write.expectedVersion !== stored.version) {
      throw conflict('自动公海策略已更新，请刷新核对后再发布。');
    }
    change(stored, write.policy, user.name, write.reason.trim());
    return answerOf(tenantId);
  }

  function change(stored: StoredPolicy, policy: PoolPolicy, actor: string, reason: string): void {
    stored.policy = policy;
    stored.version += 1;
    const publishedAt = gateway.clock.iso();
    stored.history.unshift({ actor, publishedAt, reason, version: stored.version });
  }

  function judge(customer: StoredCustomer, policy = of(customer.tenantId).policy): PoolPreviewRow {
    const { id, name, ownerHistory, status } = customer;
    const now = gateway.clock.now();
    const contacts = talksWith(id)
      .map(({ occurredAt }) => Date.parse(occurredAt))
      .filter((at) => at <= now);
    const activity = {
      active: status === 'ACTIVE',
      blockers: customers.blockersOf(customer),
      contracted: customers.belongings.some(({ contracted }) => contracted?.(id)),
      customerId: id,
      inPool: Boolean(stayOf(customer)),
      lastContactAt: contacts.length > 0 ? Math.max(...contacts) : undefined,
      owned: Boolean(customer.ownerUserId),
      ownedSince: Date.parse(ownerHistory[0]?.changedAt ?? customer.createdAt),
    };
    const outcome = poolOutcome(activity, policy, now);
    return { ...outcome, customerId: id, customerName: name };
  }

  /** How many customers a policy would take at once */
  function countDue(tenantId: string, policy: PoolPolicy): number {
    return customers
      .ofTenant(tenantId)
      .filter((customer) => judge(customer, policy).outcome === 'ELIGIBLE').length;
  }

  function scan(tenantId: string) {
    const { policy, runs } = of(tenantId);
    if (!policy.enabled) return;
    const found = customers
      .ofTenant(tenantId)
      .map((customer) => ({ ...judge(customer), customer }));
    const due = found.filter(({ outcome }) => outcome === 'ELIGIBLE');
    const startedAt = gateway.clock.iso();
    const key = runKey(startedAt);
    for (const { customer, reason } of due) {
      customers.enterPool(customer, scheduler(tenantId), 'RECYCLED', `自动公海：${reason}`, key);
    }
    runs.unshift({
      evaluated_count: found.length,
      failure_code: null,
      recycled_count: due.length,
      run_key: key,
      run_status: 'COMPLETED',
      started_at: startedAt,
      warning_count: found.filter(({ outcome }) => outcome === 'WARNING').length,
    });
  }

  return { answerOf, countDue, judge, of, publish };
}

/** Histories show this id as the system. */
const scheduler = (tenantId: string): GatewayUser => ({
  dataScopes: [],
  department: '',
  id: 'SYSTEM',
  name: '系统',
  pages: {},
  roles: [],
  tenantId,
  username: '',
});
