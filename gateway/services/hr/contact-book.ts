/*
 * Keeps work contacts and office sites in memory and decides what of them a colleague gets to see.
 * Reading falls back to a sample contact until somebody's contact is saved, and from then on the
 * saved one replaces it whole. Saves compare versions before anything is written. Contacts and
 * sites depend on each other: an extension without a phone number needs the switchboard of its
 * site, and save and saveSite each guard one side of that.
 */
import type {
  ColleagueContact,
  WorkContact,
  WorkContactScope,
  WorkSite,
} from '../../../src/api/hr/work-contacts';
import { directory } from '../../core/directory';
import type { StaffMember } from '../../core/directory';
import { expectVersion, notFound } from '../../core/error';
import { holdsButton } from '../../core/rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { refused } from './stored-record';
import { sampleContact, seedSites } from './contact-seed';

export interface StoredContact {
  email: string;
  extension: string;
  /** The directory does not show it before it is saved once more. */
  pendingPublication?: boolean;
  phone: string;
  scope?: WorkContactScope;
  siteId: null | string;
  version: number;
}

export interface StoredSite extends WorkSite {
  switchboard: string;
  tenantId: string;
  version: number;
}

type Sent = Readonly<Record<string, unknown>>;

/**
 * An optional plus, a digit, then 4 to 38 more digits, spaces, brackets or hyphens; 0571-5550 1200
 * fits.
 */
const PHONE = /^\+?\d[\d\s()-]{4,38}$/;

/** How colleagues reach each other at work, and where they sit. */
export function contactBook(gateway: Gateway) {
  const people = gateway.part(directory);
  // Holds only contacts that have been saved; contactOf supplies the others.
  const contacts = new Map<string, StoredContact>();
  const sites = new Map(seedSites().map((site) => [site.id, site]));

  return { answerOf, mayEdit, save, saveSite, seenBy, sitesOf };

  function contactOf(person: StaffMember): StoredContact {
    return contacts.get(person.id) ?? sampleContact(person);
  }

  function mayEdit(user: GatewayUser, person: StaffMember): boolean {
    return person.tenantId === user.tenantId && holdsButton(user, 'CRM_HR_EMPLOYEE_MANAGE');
  }

  function answerOf(person: StaffMember): WorkContact {
    // Whatever is not taken out by name here lands in fields, so a new property of StoredContact
    // would appear there too.
    const { pendingPublication = false, scope, version, ...fields } = contactOf(person);
    const siteName = sites.get(fields.siteId ?? '')?.name ?? '';
    return { fields, pendingPublication, scope, siteName, staffId: person.id, version };
  }

  /** What the directory shows of somebody; colleagues without a staff entry only have a place. */
  function seenBy(
    user: GatewayUser,
    person: StaffMember | undefined,
    departmentId: string,
  ): ColleagueContact {
    const departmentPath = people.departmentPath(departmentId);
    if (!person) return { departmentPath };
    const editor = mayEdit(user, person) ? answerOf(person) : undefined;
    const contact = contactOf(person);
    // Only the very same department counts as near, not one above or below it.
    const isNear = people.member(user.id)?.departmentId === person.departmentId;
    const isShown = contact.scope !== 'DEPARTMENT' || isNear || editor;
    // Editors get no directory entry for a pending contact either, but they find its values under
    // editor.
    if (contact.pendingPublication || !isShown) return { departmentPath, editor };
    const { email, extension, phone, siteId } = contact;
    const site = sites.get(siteId ?? '');
    return {
      departmentPath,
      editor,
      email,
      extension,
      // An extension is reached by the number of the house.
      phone: phone || (extension && site?.switchboard) || '',
      siteAddress: site?.address,
      siteName: site?.name,
    };
  }

  function save(person: StaffMember, sent: Sent & { fields: Sent }): WorkContact {
    const before = contactOf(person);
    // A contact that was never saved counts as version 1 from its sample, so the first save must
    // send 1 and leaves 2.
    expectVersion(before.version, sent.version);
    // The names on the left take their values by position and must stay in the order of the keys.
    const [email = '', extension = '', phone = '', siteId = ''] = [
      'email',
      'extension',
      'phone',
      'siteId',
    ].map((key) => textOf(sent.fields[key]));
    const site = sites.get(siteId);
    // An unknown site has no tenant and is refused just like one of another tenant.
    if (siteId && site?.tenantId !== person.tenantId) throw refused('请选择本企业的办公点。');
    if (phone && !PHONE.test(phone)) throw refused('办公电话格式有误，请核对。');
    if (extension && !/^\d{1,12}$/.test(extension)) throw refused('分机只能填写数字。');
    if (email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email)) {
      throw refused('工作邮箱格式有误，请核对。');
    }
    // seenBy shows the switchboard in place of a missing phone number; without either, nobody
    // would know what to dial before the extension.
    if (extension && !phone && !site?.switchboard) {
      throw refused('只填分机时，请关联有总机的办公点，或填写办公电话。');
    }
    // Anything but DEPARTMENT opens the contact to the whole tenant.
    const scope = sent.scope === 'DEPARTMENT' ? 'DEPARTMENT' : 'TENANT';
    const version = before.version + 1;
    // pendingPublication is left out on purpose of the rule above: this save is what makes the
    // contact visible.
    contacts.set(person.id, { email, extension, phone, scope, siteId: site?.id ?? null, version });
    return answerOf(person);
  }

  function sitesOf(tenantId: string): StoredSite[] {
    return [...sites.values()].filter((site) => site.tenantId === tenantId);
  }

  function saveSite(tenantId: string, sent: Sent, id?: string): WorkSite {
    // The search covers only the tenant's own sites, so the id of a foreign one is answered as not
    // found. Without an id nothing matches and a new site is made.
    const before = sitesOf(tenantId).find((site) => site.id === id);
    if (id && !before) throw notFound();
    if (before) expectVersion(before.version, sent.version);
    const [address = '', name = '', switchboard = ''] = ['address', 'name', 'switchboard'].map(
      (key) => textOf(sent[key]),
    );
    if (!name) throw refused('请填写办公点名称。');
    if (switchboard && !PHONE.test(switchboard)) throw refused('办公点总机格式有误，请核对。');
    // sitesOf hands out the stored objects themselves, so comparing by identity lets a site keep
    // its own name.
    if (sitesOf(tenantId).some((site) => site.name === name && site !== before)) {
      throw refused('已有同名办公点，请直接选用。');
    }
    // Only taking away an existing switchboard is barred; replacing it with another number is
    // fine.
    if (before?.switchboard && !switchboard && isReachedThrough(before)) {
      throw refused('仍有员工只登记了分机，请保留该办公点的总机。');
    }
    const site = {
      ...{ address, name, switchboard, tenantId },
      id: before?.id ?? crypto.randomUUID(),
      version: (before?.version ?? 0) + 1,
    };
    sites.set(site.id, site);
    return site;
  }

  // Goes through contactOf, so sample contacts that nobody has saved yet count as well.
  function isReachedThrough({ id, tenantId }: StoredSite): boolean {
    return people
      .staffOf(tenantId)
      .map(contactOf)
      .some(({ extension, phone, siteId }) => siteId === id && extension && !phone);
  }
}
