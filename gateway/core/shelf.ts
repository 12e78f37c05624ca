import type { ShareAccess } from '../../src/api/sales/customer-access';
import type { OwnerHistoryEntry } from '../../src/api/sales/customer-operations';
import { expectVersion, forbidden, notFound } from './error';
import { isAdministrator } from './rights';
import { visibleOwners } from './scope';
import type { Gateway, GatewayUser } from './types';
import { moveVersion } from './version';

interface OwnedRecord {
  id: string;
  ownerUserId?: null | string;
  /** Its version too. */
  updatedAt: string;
}

interface Shelved {
  /** Newest first. */
  ownerHistory?: OwnerHistoryEntry[];
  /** Colleagues who were given the record, by user id. */
  shares?: Map<string, ShareAccess>;
  tenantId: string;
}

interface OwnerChange {
  action: string;
  handedOver?: OwnerHistoryEntry['handedOver'];
  ownerUserId: null | string;
  reason: string;
  requestId: string;
}

/** The records of one kind, of all tenants, and what each user may do with them. */
export function shelf<T extends Shelved, Action extends string>(
  gateway: Gateway,
  options: {
    actionsOf: (stored: T, user: GatewayUser) => Record<Action, boolean>;
    /** Whoever may see the owner's records or was given this one, unless told otherwise. */
    canRead?: (stored: T, user: GatewayUser) => boolean;
    /** The part of a stored record with its id, owner and version. */
    recordOf: (stored: T) => OwnedRecord;
    /** Told to who may read a record but not do this with it. */
    refusal: string;
    seeds: readonly T[];
  },
) {
  const {
    actionsOf,
    canRead = (stored, user) => accessOf(stored, user).canRead,
    refusal,
  } = options;
  const { recordOf, seeds } = options;
  const records = new Map(seeds.map((stored) => [recordOf(stored).id, stored]));

  return {
    accessOf,
    add,
    allowed,
    changeOwner,
    inTenant,
    ofTenant,
    readable,
    records,
    touch,
    unchanged,
  };

  function accessOf(stored: T, user: GatewayUser) {
    const ownerUserId = recordOf(stored).ownerUserId ?? '';
    const administrator = isAdministrator(user);
    const owner = ownerUserId === user.id;
    const manager = administrator || owner;
    const sharedAccess = stored.shares?.get(user.id);
    /** A share alone opens neither exports nor the records that this one came from. */
    const inRange = manager || visibleOwners(user, gateway.users).has(ownerUserId);
    return {
      administrator,
      canEdit: manager || sharedAccess === 'EDIT',
      canRead: inRange || sharedAccess !== undefined,
      inRange,
      manager,
      owner,
      sharedAccess,
    };
  }

  function ofTenant(tenantId: null | string): T[] {
    return [...records.values()].filter((stored) => stored.tenantId === tenantId);
  }

  function inTenant(id: string | undefined, user: GatewayUser): T {
    const stored = records.get(id ?? '');
    if (stored?.tenantId !== user.tenantId) throw notFound();
    return stored;
  }

  /** A record that the user may read; any other does not exist for the call. */
  function readable(id: string | undefined, user: GatewayUser): T {
    const stored = inTenant(id, user);
    if (!canRead(stored, user)) throw notFound();
    return stored;
  }

  /** The same for a write, which also needs the right to it. */
  function allowed(id: string | undefined, user: GatewayUser, action: Action): T {
    const stored = readable(id, user);
    if (!actionsOf(stored, user)[action]) throw forbidden(refusal);
    return stored;
  }

  /**
   * The same for a record that was seen before. Its version is asked before the right: what was
   * settled meanwhile says more than that nothing may be done.
   */
  function unchanged(
    id: string | undefined,
    user: GatewayUser,
    action: Action,
    version: unknown,
  ): T {
    expectVersion(recordOf(readable(id, user)).updatedAt, version);
    return allowed(id, user, action);
  }

  function add(stored: T): T {
    records.set(recordOf(stored).id, stored);
    return stored;
  }

  /** Moves the version on, as every change does. */
  function touch(stored: T): void {
    moveVersion(gateway, recordOf(stored));
  }

  function changeOwner(
    stored: T,
    user: GatewayUser,
    { ownerUserId, ...change }: OwnerChange,
  ): void {
    const record = recordOf(stored);
    touch(stored);
    stored.ownerHistory?.unshift({
      ...change,
      changedAt: record.updatedAt,
      changedByUserId: user.id,
      newOwnerUserId: ownerUserId,
      previousOwnerUserId: record.ownerUserId ?? null,
    });
    record.ownerUserId = ownerUserId;
    // An owner needs no share.
    stored.shares?.delete(ownerUserId ?? '');
  }
}
