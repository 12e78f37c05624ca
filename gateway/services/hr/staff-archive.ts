/*
 * Joins two stores into one staff entry: the directory keeps name, number and department, and a
 * map in memory keeps the other master fields. Reading merges both, and writing splits what was
 * sent along the same line. The rights of the user decide which archive fields are shown and which
 * are written. Building an answer does not check who may see the person, so callers have to get
 * the person from the functions that do.
 */
import type { HrStaff } from '../../../src/api/hr/master';
import { masterKeys, STAFF_MASTER_FIELDS, staffSections } from '../../../src/api/hr/master-fields';
import { directory } from '../../core/directory';
import type { StaffMember } from '../../core/directory';
import { expectVersion, forbidden, notFound } from '../../core/error';
import { holdsButton } from '../../core/rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { sampleArchive } from './staff-archive-seed';
import { refused } from './stored-record';

type Sent = Readonly<Record<string, unknown>>;

/** These are kept by the directory itself. */
const ownKeys = ['deptId', 'staffName', 'staffNo'];
const labels = new Map(
  STAFF_MASTER_FIELDS.flatMap(({ fields }) => fields.map(({ key, label }) => [key, label])),
);

/** What the user centre keeps of those who work here, beyond name and place. */
export function staffArchive(gateway: Gateway) {
  const people = gateway.part(directory);
  // Holds an entry only for staff added or changed here; for others the archive is worked out anew
  // at each reading.
  const archives = new Map<string, Sent>();

  return { add, answerOf, change, entryOf, readable, seenBy };

  /** Everybody for those who keep the entries, to others only their own. */
  function seenBy(user: GatewayUser): StaffMember[] {
    const all = people.staffReadBy(user.tenantId ?? '');
    if (holdsButton(user, 'CRM_HR_EMPLOYEE_MANAGE')) return all;
    // A user without a linked staff entry has no id to match and gets an empty list.
    return all.filter(({ id }) => id === people.member(user.id)?.staffId);
  }

  function readable(id: string | undefined, user: GatewayUser): StaffMember {
    const person = seenBy(user).find((known) => known.id === id);
    // An id that does not exist and one the user may not see end in the same answer.
    if (!person) throw notFound();
    return person;
  }

  function archiveOf(person: StaffMember): Sent {
    return archives.get(person.id) ?? sampleArchive(person);
  }

  /** As the entry is chosen from others */
  function entryOf(person: StaffMember, user: GatewayUser): HrStaff {
    const { departmentId, id, name, postId, staffNo, tenantId, version } = person;
    return {
      // Whoever left keeps the account until somebody ends it.
      accounts: people
        .accountsOf(user.tenantId ?? '')
        .filter(({ staffId }) => staffId === id)
        .map(({ displayName }) => ({ displayName })),
      fields: {
        departmentName: people.departmentName(departmentId),
        deptId: departmentId,
        postId,
        sharedMasterEditable: tenantId === user.tenantId,
        staffName: name,
        staffNo,
      },
      id,
      version,
    };
  }

  function answerOf(person: StaffMember, user: GatewayUser): HrStaff {
    const entry = entryOf(person, user);
    const archive = archiveOf(person);
    // A key stored as null is still shown; only a key the archive lacks is left out.
    const shown = keysFor(user).filter((key) => key in archive);
    const facts = Object.fromEntries(shown.map((key) => [key, archive[key]]));
    // The fields of the entry come last, so the directory wins where the archive has the same key.
    return { ...entry, fields: { ...facts, ...entry.fields } };
  }

  function add(user: GatewayUser, sent: Sent): StaffMember {
    const tenantId = user.tenantId ?? '';
    const person = people.addStaff(tenantId, placeIn(sent, tenantId));
    archives.set(person.id, archived(sent, user));
    return person;
  }

  /** What the user may not see stays as it was. */
  function change(id: string | undefined, user: GatewayUser, version: unknown, sent: Sent) {
    const person = readable(id, user);
    // Staff of another tenant can be readable here, but only their own tenant may change them.
    if (person.tenantId !== user.tenantId) {
      throw forbidden('该员工资料由首选部门所属企业维护。');
    }
    expectVersion(person.version, version);
    const place = placeIn(sent, person.tenantId, person);
    // Both the place and the archive values are checked before anything is stored. Keys the user
    // may not write are missing from the second part, so their old values come through from the
    // first.
    archives.set(person.id, { ...archiveOf(person), ...archived(sent, user) });
    return people.changeStaff(person.id, place);
  }

  function archived(sent: Sent, user: GatewayUser): Sent {
    const keys = keysFor(user).filter((key) => key in sent);
    const tooLong = keys.find((key) => textOf(sent[key]).length > 6000);
    if (tooLong) throw refused(`${labels.get(tooLong)}过长。`);
    // Only keys that were sent are returned, so a partial save leaves the others alone; an empty
    // text is stored as null and clears the field.
    return Object.fromEntries(keys.map((key) => [key, textOf(sent[key]) || null]));
  }

  function placeIn(sent: Sent, tenantId: string, person?: StaffMember) {
    // The names on the left follow the order of ownKeys, so the two have to be changed together.
    const [departmentId = '', name = '', staffNo = ''] = ownKeys.map((key) => textOf(sent[key]));
    if (!staffNo || !name) throw refused('请填写工号和姓名。');
    if (!people.departmentsOf(tenantId).some(({ id }) => id === departmentId)) {
      throw refused('请选择本企业的首选部门。');
    }
    const taken = people.staffOf(tenantId).find((known) => known.staffNo === staffNo);
    // Compares the objects themselves, so that staff may keep their own number; it relies on the
    // directory handing out the same object in both lookups.
    if (taken && taken !== person) throw refused('工号已被其他员工使用。');
    return { departmentId, name, staffNo };
  }
}

function keysFor(user: GatewayUser): string[] {
  const sections = staffSections(holdsButton(user, 'CRM_HR_EMPLOYEE_SENSITIVE'));
  // The directory's own keys are taken out, so the archive never holds a second copy of name,
  // number or department.
  return masterKeys(sections).filter((key) => !ownKeys.includes(key));
}
