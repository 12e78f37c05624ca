/*
 * Answers the routes for looking up and maintaining work contacts and office sites. A route for
 * one contact first finds the person behind the id in its path, then leaves it to the contact book
 * what is shown or saved. The same person lookups serve reading and writing: by user id for
 * colleagues, by staff id for staff without an account, and through the staff archive for the
 * rest. Data goes out in an envelope with code 0, while refusals are thrown as errors.
 */
import type {
  ColleagueContact,
  DirectoryStaff,
  WorkContact,
  WorkSite,
} from '../../../src/api/hr/work-contacts';
import { directory } from '../../core/directory';
import type { StaffMember } from '../../core/directory';
import { forbidden, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { staffArchive } from './staff-archive';
import { contactBook } from './contact-book';

const root = '/foundation-api/admin/hr-master/work-contacts';
const readers = { pages: ['/office/directory'] };
const keepers = { pages: ['/hr/employees'] };
const either = { pages: [...readers.pages, ...keepers.pages] };
const editors = { ...either, buttons: ['CRM_HR_EMPLOYEE_MANAGE'] };

interface Envelope<T> {
  code: number;
  data: T;
}
/**
 * The staffId in the body must name the person that the path leads to, even where the path carries
 * a user id.
 */
interface Write {
  fields: Record<string, unknown>;
  scope: string;
  staffId: string;
  version: number;
}

/** Work contacts and office sites, which the user centre keeps. */
export function registerWorkContacts(gateway: Gateway): void {
  const archive = gateway.part(staffArchive);
  const book = gateway.part(contactBook);
  const people = gateway.part(directory);
  const enveloped = <T>(data: T): Envelope<T> => ({ code: 0, data });

  gateway.get<never, Envelope<DirectoryStaff[]>>(
    `${root}/directory/staffs`,
    ({ tenantId }) =>
      enveloped(
        withoutAccount(tenantId).map(({ departmentId, id, name }) => ({
          departmentId,
          departmentName: people.departmentName(departmentId) ?? '',
          displayName: name,
          staffId: id,
        })),
      ),
    readers,
  );

  gateway.get<never, Envelope<ColleagueContact>>(
    `${root}/directory/staffs/:id`,
    ({ params, user }) => {
      const person = listed(params.id, user);
      return enveloped(book.seenBy(user, person, person.departmentId));
    },
    readers,
  );

  gateway.get<never, Envelope<ColleagueContact>>(
    `${root}/colleagues/:id`,
    ({ params, user }) => {
      // A member without a staff record gives no person here; the answer then rests on the
      // department of the membership.
      const { departmentId, person } = colleague(params.id, user);
      return enveloped(book.seenBy(user, person, departmentId));
    },
    readers,
  );

  gateway.get<never, Envelope<WorkContact>>(
    `${root}/staffs/:id`,
    ({ params, user }) => enveloped(book.answerOf(archive.readable(params.id, user))),
    keepers,
  );

  // The keys are path segments too: the loop below builds one put route from each, so renaming a
  // key moves its route.
  const whose: Record<string, (id: string | undefined, user: GatewayUser) => StaffMember> = {
    colleagues(id, user) {
      const { person } = colleague(id, user);
      if (!person) throw notFound();
      return person;
    },
    'directory/staffs': listed,
    staffs: archive.readable,
  };
  for (const [kind, personOf] of Object.entries(whose)) {
    gateway.put<Write, Envelope<WorkContact>>(
      `${root}/${kind}/:id`,
      ({ body, params, user }) => {
        const person = personOf(params.id, user);
        // If the path leads to staff s1 and the body names s2, nothing is saved. This comes before
        // the check of rights.
        if (person.id !== body.staffId) throw notFound();
        if (!book.mayEdit(user, person)) throw forbidden();
        return enveloped(book.save(person, { ...body }));
      },
      editors,
    );
  }

  gateway.get<never, Envelope<WorkSite[]>>(
    `${root}/sites`,
    ({ tenantId }) => enveloped(book.sitesOf(tenantId)),
    editors,
  );

  gateway.post<Record<string, unknown>, Envelope<WorkSite>>(
    `${root}/sites`,
    ({ body, tenantId }) => enveloped(book.saveSite(tenantId, body)),
    editors,
  );

  // The id from the path goes along to saveSite; the post above passes none.
  gateway.put<Record<string, unknown>, Envelope<WorkSite>>(
    `${root}/sites/:id`,
    ({ body, params, tenantId }) => enveloped(book.saveSite(tenantId, body, params.id)),
    editors,
  );

  // Staff who have not left and to whom no account points. Of a, b who left, and c with an
  // account, only a remains.
  function withoutAccount(tenantId: string): StaffMember[] {
    const known = new Set(people.accountsOf(tenantId).map(({ staffId }) => staffId));
    return people.staffOf(tenantId).filter(({ id, left }) => !left && !known.has(id));
  }

  // Searches the same list that the directory shows, so whoever leaves or gets an account is no
  // longer found here.
  function listed(id: string | undefined, { tenantId }: GatewayUser): StaffMember {
    const person = withoutAccount(tenantId ?? '').find((known) => known.id === id);
    if (!person) throw notFound();
    return person;
  }

  function colleague(userId: string | undefined, { tenantId }: GatewayUser) {
    const member = people.membersOf(tenantId ?? '').find((known) => known.userId === userId);
    if (!member) throw notFound();
    return { ...member, person: people.staffMember(member.staffId ?? '') };
  }
}
