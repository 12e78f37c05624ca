/*
 * Holds the leads of all tenants on a shelf and decides what each user may do to them. actionsOf
 * derives flags from access, button rights and the state of the lead; the shelf receives it as a
 * callback, and recordOf sends the same flags to clients. Deletion only marks a lead and sets the
 * end of its retention, after which restoring is no longer allowed. remove, restore and handOver
 * check no rights themselves, so callers must ask for the flag first.
 */
import type { ShareAccess } from '../../../src/api/sales/customer-access';
import type { OwnerHistoryEntry } from '../../../src/api/sales/customer-operations';
import type {
  Lead,
  LeadActionFlag,
  LeadControl,
  LeadFields,
  LeadReadOnlyReason,
  LeadRecord,
  LeadSource,
} from '../../../src/api/sales/leads';
import { keeperOn, reaches } from '../../core/page-rights';
import { holdsButton, isAdministrator, worksHere } from '../../core/rights';
import { shelf } from '../../core/shelf';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { tellOfChange, tellOwners } from '../owner-news';
import { successions } from '../successions';
import { seedLeads } from './lead-seed';

export interface StoredLead {
  /** Protected, with a version of their own; they leave only through a reveal. */
  contactValues: { email: string; mobile: string; updatedAt: string };
  control: LeadControl;
  lead: Lead;
  ownerHistory: OwnerHistoryEntry[];
  shares: Map<string, ShareAccess>;
  tenantId: string;
}

const retentionDays = 30;
const day = 24 * 60 * 60 * 1000;
const terminal = ['CONVERTED', 'DISQUALIFIED'];

export const leadKeeper = keeperOn(['/sales/leads'], '线索');

/** Still to be worked on */
export const isOpenLead = ({ control, lead }: StoredLead): boolean =>
  control.enabled && !control.deleted && !terminal.includes(lead.status);

/** All leads of all tenants with the rules of what may be done to them. */
export function leadBook(gateway: Gateway) {
  // actionsOf can be passed here because function declarations are hoisted, but it reads accessOf,
  // which is assigned after this call returns. It must therefore not run while the shelf is being
  // built.
  const leads = shelf<StoredLead, LeadActionFlag>(gateway, {
    actionsOf,
    recordOf: ({ lead }) => lead,
    refusal: '当前账号不能对该线索执行此操作。',
    seeds: seedLeads(gateway),
  });
  const { accessOf, changeOwner, records, touch } = leads;
  const becameOf = (customerId: string) =>
    [...records.values()].filter(({ lead }) => lead.convertedCustomerId === customerId);
  // Lets the customer book count the leads that became a customer and point them at another one,
  // so that convertedCustomerId follows when belongings move.
  gateway.part(customerBook).belongings.push({
    count: (customerId) => becameOf(customerId).length,
    kind: 'convertedLeads',
    move(from, to) {
      // becameOf has built its array before the loop starts, so changing the ids does not disturb
      // the iteration.
      for (const { lead } of becameOf(from)) lead.convertedCustomerId = to;
    },
  });

  // Retention is over at the very moment of retainUntil, not after it.
  const isExpired = ({ deleted, retainUntil }: LeadControl) =>
    deleted && Date.parse(retainUntil ?? '') <= gateway.clock.now();

  function actionsOf(stored: StoredLead, user: GatewayUser): Record<LeadActionFlag, boolean> {
    const { control, lead } = stored;
    const { canEdit, manager } = accessOf(stored, user);
    const writes = holdsButton(user, 'CRM_LEAD_WRITE');
    // present still holds for disabled and closed leads, which is how a disabled one can be
    // enabled again; open excludes both.
    const present = writes && !control.deleted;
    const open = writes && isOpenLead(stored);
    // Separates assign from transfer: a lead without an owner can only be assigned, by an
    // administrator, and one with an owner only transferred.
    const owned = lead.ownerUserId !== null;
    // A new lead can be qualified or disqualified by its editors, a qualified one converted or
    // disqualified. A converted lead cannot be deleted. restore is built on writes because both
    // present and open are false for a deleted lead.
    return {
      assign: open && isAdministrator(user) && !owned,
      convert: open && canEdit && lead.status === 'QUALIFIED',
      delete: present && manager && lead.status !== 'CONVERTED',
      disable: present && manager && control.enabled,
      disqualify: open && canEdit,
      edit: open && canEdit,
      enable: present && manager && !control.enabled,
      qualify: open && canEdit && lead.status === 'NEW',
      restore: writes && manager && control.deleted && !isExpired(control),
      share: open && manager,
      transfer: open && manager && owned,
    };
  }

  function readOnlyReason(stored: StoredLead, editable: boolean): LeadReadOnlyReason | undefined {
    // The first reason that applies wins: a lead that is both deleted and disabled reports
    // DELETED.
    if (stored.control.deleted) return 'DELETED';
    if (!stored.control.enabled) return 'DISABLED';
    if (terminal.includes(stored.lead.status)) return 'TERMINAL';
    return editable ? undefined : 'READ_ONLY';
  }

  function recordOf(stored: StoredLead, user: GatewayUser): LeadRecord {
    const actions = actionsOf(stored, user);
    return {
      actions,
      control: stored.control,
      lead: stored.lead,
      readOnlyReason: readOnlyReason(stored, actions.edit),
      restoreExpired: isExpired(stored.control),
    };
  }

  /** To a colleague, by hand */
  function handOver(
    stored: StoredLead,
    user: GatewayUser,
    change: Parameters<typeof changeOwner>[2],
  ) {
    // Read before changeOwner runs, since the former owner is needed afterwards for the
    // successions and the news.
    const from = stored.lead.ownerUserId;
    if (from === change.ownerUserId) {
      // Handing a lead to the owner it already has goes through as UNCHANGED and tells nobody.
      return changeOwner(stored, user, { ...change, action: 'UNCHANGED' });
    }
    changeOwner(stored, user, change);
    passOn(stored, from, change.ownerUserId);
    announce(stored, user, from);
  }

  /** Somebody else goes on with it, or with the customer that it becomes. */
  function passOn({ lead }: StoredLead, from: null | string, to?: null | string) {
    // Without a former or a new owner there is nothing to pass on, so assigning a lead that had no
    // owner stops here.
    if (!from || !to || from === to) return;
    for (const tell of gateway.part(successions)) tell(lead.id, from, to);
  }

  /** To whom it belongs by somebody else's doing, and to the former owner */
  function announce(stored: StoredLead, user: GatewayUser, from: null | string = null) {
    const { id, name, ownerUserId: to } = stored.lead;
    // Passed on as a test per reader, because the former and the new owner may differ in what they
    // can still read.
    const canRead = (reader: GatewayUser) => accessOf(stored, reader).canRead;
    const record = { canRead, id, name, noun: '线索', path: '/sales/leads' };
    tellOwners(gateway, user, { ...record, from, to });
  }

  /** What somebody else has done with it */
  function tellOwner({ lead }: StoredLead, user: GatewayUser, done: string) {
    const { id, name, ownerUserId } = lead;
    const targetPath = `/sales/leads?entityId=${id}`;
    tellOfChange(gateway, user, { done, name, noun: '线索', ownerUserId, targetPath });
  }

  function create(
    user: GatewayUser,
    { name, ...fields }: LeadFields,
    rest: { ownerUserId: null | string; requestId?: string; sourceType?: LeadSource },
  ): StoredLead {
    const now = gateway.clock.iso();
    // The lead starts without an owner even if one was asked for; the owner is then set through
    // changeOwner, like later changes.
    const stored: StoredLead = {
      contactValues: { email: '', mobile: '', updatedAt: now },
      control: { ...fields, deleted: false, enabled: true },
      lead: {
        createdAt: now,
        id: crypto.randomUUID(),
        name,
        ownerUserId: null,
        sourceType: rest.sourceType ?? 'MANUAL',
        status: 'NEW',
        updatedAt: now,
      },
      ownerHistory: [],
      shares: new Map(),
      tenantId: user.tenantId ?? '',
    };
    // Whoever keeps a source or a campaign may have left meanwhile, or does not work with leads, nor
    // does everybody who handles what arrives there. Administrators hear of what is nobody's.
    const owner = [rest.ownerUserId, user.id].find(
      (id) => id && worksHere(gateway, { id }) && reaches(gateway, id, '/sales/leads'),
    );
    // The acting user stands in only when an owner was asked for. If that owner has left and the
    // user works with leads, the user gets the lead; if no owner was asked for, or neither of them
    // qualifies, it stays without one.
    if (rest.ownerUserId && owner) {
      changeOwner(stored, user, {
        action: 'INITIAL_ASSIGNMENT',
        ownerUserId: owner,
        reason: 'initial owner',
        requestId: rest.requestId ?? '',
      });
    }
    return leads.add(stored);
  }

  function remove(stored: StoredLead, user: GatewayUser) {
    touch(stored);
    const now = gateway.clock.now();
    // Retention runs for 30 days from the deletion: a lead deleted on 1 March can be restored
    // until 31 March, at the same time of day.
    Object.assign(stored.control, {
      deleted: true,
      deletedAt: new Date(now).toISOString(),
      deletedBy: user.id,
      retainUntil: new Date(now + retentionDays * day).toISOString(),
    });
  }

  function restore({ control }: StoredLead) {
    // enabled is left alone, so a lead that was disabled before its deletion comes back disabled.
    // Touching the lead is up to the caller.
    control.deleted = false;
    delete control.deletedAt;
    delete control.deletedBy;
    delete control.retainUntil;
  }

  // The shelf is spread first so that the recordOf of this book, with actions and read-only
  // reason, replaces the shelf's plain one.
  return {
    ...leads,
    actionsOf,
    announce,
    create,
    handOver,
    isExpired,
    leads: records,
    passOn,
    recordOf,
    remove,
    restore,
    tellOwner,
  };
}
