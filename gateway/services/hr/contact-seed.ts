/*
 * Supplies the sites and contacts that the contact book starts from. A contact is worked out from
 * the staff number alone, so asking again gives the same values without storing them.
 */
import type { StaffMember } from '../../core/directory';
import { staff as accountHolders, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { StoredContact, StoredSite } from './contact-book';

const sampleSites = [
  ['杭州总部', '杭州市滨江区江汉路1785号3号楼', '0571-5550 1200'],
  ['临平制造基地', '杭州市临平区兴元路580号', '0571-5550 1600'],
  ['上海展厅', '上海市闵行区申长路988弄6号', ''],
] as const;

/**
 * Sites and contacts both take their ids from here, which is what makes a sample contact point to
 * a seeded site.
 */
const siteId = (nth: number) => seedId('work site', nth);

export function seedSites(): StoredSite[] {
  return sampleSites.map(([name, address, switchboard], nth) => ({
    address,
    id: siteId(nth),
    name,
    switchboard,
    tenantId: tenants[0].id,
    version: 1,
  }));
}

const emptyContact = (): StoredContact => ({
  email: '',
  extension: '',
  phone: '',
  siteId: null,
  version: 1,
});

/** What is known of the sample staff; nobody has entered anything for the newcomer. */
export function sampleContact(person: StaffMember): StoredContact {
  const { name, staffNo, tenantId } = person;
  // A number of another form gives 0, which counts as unknown below.
  const nth = Number(/^CH(\d{5})$/.exec(staffNo)?.[1] ?? 0);
  const known = nth && tenantId === tenants[0].id && name !== accountHolders.newcomer.name;
  if (!known) return emptyContact();
  // CH00014 gets extension 8014, a phone ending in 1014 because 14 % 6 is 2, and the second site.
  // CH00013 has no phone and is still pending.
  return {
    email: `${staffNo.toLowerCase()}@example.com`,
    extension: String(8000 + nth),
    // Some have a number of their own.
    phone: nth % 6 === 2 ? `0571-5550 ${1000 + nth}` : '',
    siteId: siteId(nth > 12 && nth < 140 ? 1 : 0),
    ...(nth % 50 === 13 && { pendingPublication: true }),
    scope: 'TENANT',
    version: 1,
  };
}
