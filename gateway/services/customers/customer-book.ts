import type { CustomerAccess, ShareAccess } from '../../../src/api/sales/customer-access';
import type {
  MergeHistoryEntry,
  OwnerHistoryEntry,
  PoolEntry,
  ShareHistoryEntry,
} from '../../../src/api/sales/customer-operations';
import type {
  Customer,
  CustomerActionFlags,
  CustomerRecord,
  CustomerSourceLead,
} from '../../../src/api/sales/customer-records';
import { GatewayError, conflict, notFound } from '../../core/error';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { tellOfChange, tellOfShare, tellOwners } from '../owner-news';
import { successions } from '../successions';
import { customerAccess, customerActions, stayOf } from './customer-rights';
import { seedCustomers } from './customer-seed';

export { isMerged, keeperOf, stayOf } from './customer-rights';

export interface StoredCustomer extends Customer {
  /** The customer that stays in its place, until somebody revives it */
  mergedInto?: string;
  mergeHistory: MergeHistoryEntry[];
  /** Newest first, as are the other histories. */
  ownerHistory: OwnerHistoryEntry[];
  poolHistory: PoolEntry[];
  shareHistory: ShareHistoryEntry[];
  shares: Map<string, ShareAccess>;
  sources: CustomerSourceLead[];
  tenantId: string;
}

/** Records of another service that belong to customers: a merge counts and moves them. */
interface CustomerBelongings {
  /** What of it keeps the customer out of the pool, by its code. */
  blocks?(customerId: string): string | undefined;
  /** Whether an approved contract is among it; the pool policy can protect such customers. */
  contracted?(customerId: string): boolean;
  count(customerId: string): number;
  /** What is still under way goes on with the customer's next owner; answers how much it was. */
  handOver?(customerId: string, from: string, to: string): number;
  kind: string;
  move(fromCustomerId: string, toCustomerId: string, user: GatewayUser): void;
}

/** All customers of all tenants with what may be done to them; every service that touches one asks here. */
export function customerBook(gateway: Gateway) {
  const customers = shelf<StoredCustomer, keyof CustomerActionFlags>(gateway, {
    actionsOf,
    canRead: (customer, user) => accessOf(customer, user).canRead,
    recordOf: (customer) => customer,
    refusal: '当前账号不能对该客户执行此操作。',
    seeds: seedCustomers(gateway),
  });
  const { ofTenant, records, touch } = customers;
  const belongings: CustomerBelongings[] = [
    {
      count: (id) => records.get(id)?.shares.size ?? 0,
      kind: 'shares',
      move: moveShares,
    },
  ];

  function accessOf(customer: StoredCustomer, user: GatewayUser): CustomerAccess {
    return customerAccess(customer, user, customers.accessOf(customer, user));
  }

  /** Pool customers stand in the pool's list; in the others only for those who administer them. */
  function lists(customer: StoredCustomer, user: GatewayUser): boolean {
    const access = accessOf(customer, user);
    return access.canRead && (!stayOf(customer) || access.administrator);
  }

  function actionsOf(customer: StoredCustomer, user: GatewayUser): CustomerActionFlags {
    return customerActions(customer, user, accessOf(customer, user));
  }

  function recordOf(customer: StoredCustomer, user: GatewayUser): CustomerRecord {
    const { createdAt, customerNumber, id, name, ownerUserId, status, updatedAt } = customer;
    return {
      access: accessOf(customer, user),
      actions: actionsOf(customer, user),
      customer: { createdAt, customerNumber, id, name, ownerUserId, status, updatedAt },
      inPool: Boolean(stayOf(customer)),
      sources: customer.sources,
    };
  }

  function changeOwner(
    customer: StoredCustomer,
    user: GatewayUser,
    change: Parameters<typeof customers.changeOwner>[2],
  ) {
    const { id, name, ownerUserId: from = null } = customer;
    // An owner needs no share; that it is gone also afterwards stands in the history.
    const owner = change.ownerUserId ?? '';
    if (customer.shares.has(owner)) writeShare(customer, user, owner, null);
    customers.changeOwner(customer, user, change);
    const canRead = (reader: GatewayUser) => accessOf(customer, reader).canRead;
    const record = { canRead, id, name, noun: '客户', path: '/sales/customers' };
    tellOwners(gateway, user, { ...record, from, to: change.ownerUserId });
  }

  /** What is under way goes on with the next owner: nobody else could. */
  function handOver({ id }: StoredCustomer, from?: null | string, to?: null | string) {
    if (!from || !to || from === to) return {};
    const counts = belongings.flatMap(({ handOver: pass, kind }) => {
      const count = pass?.(id, from, to) ?? 0;
      return count > 0 ? [[kind, count] as const] : [];
    });
    for (const tell of gateway.part(successions)) tell(id, from, to);
    return Object.fromEntries(counts);
  }

  /** To the next owner, with all that is under way. */
  function transfer(
    customer: StoredCustomer,
    user: GatewayUser,
    change: { ownerUserId: string; reason: string; requestId: string },
  ) {
    const handedOver = handOver(customer, customer.ownerUserId, change.ownerUserId);
    changeOwner(customer, user, { ...change, action: 'TRANSFERRED', handedOver });
  }

  /** A new customer with its first owner. */
  function create(
    user: GatewayUser,
    draft: { customerNumber: string; name: string; ownerUserId: string },
    change: { reason: string; requestId: string },
  ): StoredCustomer {
    const now = gateway.clock.iso();
    const customer: StoredCustomer = {
      ...draft,
      createdAt: now,
      id: crypto.randomUUID(),
      mergeHistory: [],
      ownerHistory: [],
      ownerUserId: null,
      poolHistory: [],
      shareHistory: [],
      shares: new Map(),
      sources: [],
      status: 'ACTIVE',
      tenantId: user.tenantId ?? '',
      updatedAt: now,
    };
    const { ownerUserId } = draft;
    changeOwner(customer, user, { ...change, action: 'INITIAL_ASSIGNMENT', ownerUserId });
    return customers.add(customer);
  }

  function writeShare(
    customer: StoredCustomer,
    user: GatewayUser,
    member: string,
    access: null | ShareAccess,
    granted: 'GRANTED' | 'MERGED_IN' = 'GRANTED',
  ) {
    const before = customer.shares.get(member);
    if (!before && !access) throw notFound('该成员没有共享授权。');
    touch(customer);
    if (access) customer.shares.set(member, access);
    else customer.shares.delete(member);
    customer.shareHistory.unshift({
      action: access ? (before ? 'UPDATED' : granted) : 'REVOKED',
      changedAt: customer.updatedAt,
      changedByUserId: user.id,
      fromAccess: before ?? null,
      id: crypto.randomUUID(),
      toAccess: access,
      userId: member,
    });
  }

  /** What a colleague can no longer go on with goes on with the owner. */
  function setShare(
    customer: StoredCustomer,
    user: GatewayUser,
    member: string,
    access: null | ShareAccess,
  ) {
    const isNew = !customer.shares.has(member);
    writeShare(customer, user, member, access);
    if (isNew) {
      const { id, name } = customer;
      const record = { id, name, noun: '客户', path: '/sales/customers' };
      tellOfShare(gateway, user, { ...record, userId: member });
    }
    const known = gateway.users.find(({ id }) => id === member);
    if (known && !accessOf(customer, known).canEdit) giveBack(customer, known, user);
  }

  /** What a leaver has under way with customers of colleagues goes on with these. */
  function takeBack(leaver: string, by: GatewayUser) {
    const known = gateway.users.find(({ id }) => id === leaver);
    if (!known) return;
    for (const customer of ofTenant(known.tenantId)) giveBack(customer, known, by);
  }

  /** The owner goes on with what a colleague has under way; both hear of it. */
  function giveBack(customer: StoredCustomer, member: GatewayUser, by: GatewayUser) {
    const owner = gateway.users.find(({ id }) => id === customer.ownerUserId);
    const handedOver = handOver(customer, member.id, owner?.id);
    if (!owner || Object.keys(handedOver).length === 0) return;
    const title = `${member.name}在客户“${customer.name}”的在办业务转由${owner.name}跟进`;
    for (const concerned of [owner, member]) tellOf(customer, by, concerned, title);
  }

  /** With a way to where the reader finds the customer now. */
  function tellOf(customer: StoredCustomer, by: GatewayUser, reader: GatewayUser, title: string) {
    const record = accessOf(customer, reader).canRead ? `?entityId=${customer.id}` : '';
    const targetPath = stayOf(customer)
      ? `/sales/customer-operations?customerId=${customer.id}`
      : `/sales/customers${record}`;
    const { tell } = gateway.part(notificationBook);
    tell(by.id, [reader.id], { category: 'TASK', targetPath, title });
  }

  /** What somebody else has done with it */
  function tellOwner(customer: StoredCustomer, user: GatewayUser, done: string) {
    const { id, name, ownerUserId = null } = customer;
    const targetPath = `/sales/customers?entityId=${id}`;
    tellOfChange(gateway, user, { done, name, noun: '客户', ownerUserId, targetPath });
  }

  /** Business that keeps a customer out of the pool. */
  function blockersOf({ id }: StoredCustomer): string[] {
    const found = belongings.flatMap(({ blocks }) => blocks?.(id) ?? []);
    return [...new Set(found)];
  }

  function enterPool(
    customer: StoredCustomer,
    user: GatewayUser,
    source: PoolEntry['source'],
    reason: string,
    requestId: string,
  ) {
    if (stayOf(customer)) throw conflict('客户已在公海中。', 'POOL_ALREADY_IN_POOL');
    if (!customer.ownerUserId) throw conflict('客户没有负责人。', 'POOL_CUSTOMER_UNASSIGNED');
    const blockers = blockersOf(customer);
    if (blockers.length > 0) {
      throw new GatewayError(409, {
        code: 'CONFLICT',
        message: '客户存在未结束的业务，暂不能进入公海。',
        reason: 'POOL_RELEASE_BLOCKED',
        reasonItems: blockers,
      });
    }
    const previousOwnerUserId = customer.ownerUserId;
    changeOwner(customer, user, {
      action: source,
      ownerUserId: null,
      reason,
      requestId,
    });
    customer.poolHistory.unshift({
      claimedAt: null,
      claimedByUserId: null,
      customerId: customer.id,
      customerName: customer.name,
      enteredAt: customer.updatedAt,
      enteredByUserId: user.id,
      id: crypto.randomUUID(),
      previousOwnerUserId,
      reason,
      source,
      status: 'AVAILABLE',
    });
    const former = gateway.users.find(({ id }) => id === previousOwnerUserId);
    const title = `您的客户“${customer.name}”已由${user.name}回收到公海`;
    if (former) tellOf(customer, user, former, title);
  }

  /** The first claim wins. */
  function claim(customer: StoredCustomer, user: GatewayUser, requestId: string) {
    const stay = stayOf(customer);
    if (!stay) {
      if (customer.ownerUserId === user.id) {
        throw conflict('您已是该客户的负责人。', 'POOL_ALREADY_OWNED_BY_YOU');
      }
      const claimed = customer.ownerHistory[0]?.action === 'CLAIMED';
      throw conflict('客户已不在公海。', claimed ? 'POOL_CLAIMED_BY_OTHER' : 'POOL_NOT_IN_POOL');
    }
    const handedOver = handOver(customer, stay.previousOwnerUserId, user.id);
    const reason = 'claimed from customer pool';
    const change = { handedOver, ownerUserId: user.id, reason, requestId };
    changeOwner(customer, user, { ...change, action: 'CLAIMED' });
    stay.status = 'CLAIMED';
    stay.claimedAt = customer.updatedAt;
    stay.claimedByUserId = user.id;
  }

  function countBelongings(customerId: string): Record<string, number> {
    return Object.fromEntries(belongings.map(({ count, kind }) => [kind, count(customerId)]));
  }

  /** Nobody gets less than before, and the owner needs none. */
  function moveShares(from: string, to: string, user: GatewayUser) {
    const [source, target] = [records.get(from), records.get(to)];
    if (!source || !target) return;
    for (const [member, access] of source.shares) {
      const before = target.shares.get(member);
      if (member === target.ownerUserId || before === 'EDIT' || before === access) continue;
      writeShare(target, user, member, access, 'MERGED_IN');
    }
    source.shares.clear();
  }

  /** Itself, or whoever took its place */
  function successorOf(customer: StoredCustomer): StoredCustomer {
    const next = records.get(customer.mergedInto ?? '');
    return next ? successorOf(next) : customer;
  }

  /** Moves everything that belongs to the source and takes the source out of use. */
  function merge(
    source: StoredCustomer,
    target: StoredCustomer,
    user: GatewayUser,
    command: { reason: string; requestId: string },
  ) {
    const counts = countBelongings(source.id);
    handOver(source, source.ownerUserId, target.ownerUserId);
    for (const { move } of belongings) move(source.id, target.id, user);
    const entry: MergeHistoryEntry = {
      counts,
      mergedAt: gateway.clock.iso(),
      mergedByUserId: user.id,
      reason: command.reason,
      requestId: command.requestId,
      sourceName: source.name,
      targetName: target.name,
    };
    target.sources.push(...source.sources.splice(0));
    for (const customer of [source, target]) {
      touch(customer);
      customer.mergeHistory.unshift(entry);
    }
    source.status = 'INACTIVE';
    source.mergedInto = target.id;
    const title = `客户“${source.name}”已由${user.name}并入“${target.name}”`;
    const losers = source.ownerUserId === target.ownerUserId ? [] : [source];
    for (const customer of [target, ...losers]) {
      const owner = gateway.users.find(({ id }) => id === customer.ownerUserId);
      if (owner) tellOf(customer, user, owner, title);
    }
  }

  return {
    ...customers,
    accessOf,
    belongings,
    blockersOf,
    changeOwner,
    claim,
    countBelongings,
    create,
    customers: records,
    enterPool,
    lists,
    merge,
    recordOf,
    setShare,
    successorOf,
    takeBack,
    tellOwner,
    transfer,
  };
}
