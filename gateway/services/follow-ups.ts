/*
 * Keeps follow-ups in a map and serves their reading, writing, deletion and restoring. The book
 * adds customers to the shared list of subject sources and tells the customer book how to count
 * and move their notes. Requests for notes first look their subject up among what the user can
 * read, then readsFollowUp drops private notes of others. Deletion only marks a record, and
 * lifecycleRevision rises with each deletion or restore so that outdated requests can be told
 * apart.
 */
import type { HiddenFollowUps } from '../../src/api/sales/customer-operations';
import type {
  FollowUpDraft,
  FollowUpLifecycleEntry,
  FollowUpRecord,
  FollowUpSubject,
  FollowUpSubjectPage,
  FollowUpSubjectRef,
} from '../../src/api/sales/follow-up-operations';
import { cutText } from '../../src/shared/cut-text';
import { findFollowUpFault } from '../../src/shared/follow-up-rules';
import { asked } from '../core/asked';
import { CLOCK_SLACK } from '../core/clock';
import { conflict, expectVersion, forbidden, invalid, notFound } from '../core/error';
import { pageOf } from '../core/paging';
import { receiptAnswer } from '../core/receipt-answer';
import { forPages } from '../core/page-rights';
import { holdsButton, isAdministrator } from '../core/rights';
import type { Gateway, GatewayUser } from '../core/types';
import { customerBook, stayOf } from './customers/customer-book';
import { seedFollowUps } from './follow-up-seed';
import { tellOfChange } from './owner-news';
import { fileBook } from './record-files/file-book';

const api = '/crm-api/v1';
const writeButton = 'CRM_FOLLOWUP_WRITE';
const writers = { buttons: [writeButton] };

/** The records that have follow-ups, which are read and written there, too */
export const followedUpPages = [
  '/sales/contacts',
  '/sales/customer-operations',
  '/sales/customers',
  '/sales/leads',
  '/sales/opportunities',
];
/** Documents refer to them. */
const documentPages = ['/office/announcements', '/office/logs', '/office/reports'];
/**
 * Pages beside /sales/follow-ups, by path. The keys are spelled as the routes below are
 * registered, parameter included, so a renamed route has to be renamed here as well.
 */
const further = {
  [`${api}/follow-up-subjects`]: documentPages,
  [`${api}/follow-ups`]: [...followedUpPages, ...documentPages],
  [`${api}/follow-ups/hidden`]: followedUpPages,
  [`${api}/follow-ups/requests/:requestId`]: followedUpPages,
};

/**
 * deletedAt and deletedByUserId are set and cleared together; null in both means that the note is
 * present.
 */
interface StoredFollowUp extends FollowUpRecord {
  deletedAt: null | string;
  deletedByUserId: null | string;
  lifecycleRevision: number;
}

/** Where the records come from that can be followed up; each service adds its own kind. */
export function followUpSubjects() {
  // Serves as a registry: sources are pushed onto this array, and registerFollowUps goes through
  // it anew at each request, so the order in which services register does not matter.
  return [] as ((user: GatewayUser) => FollowUpSubject[])[];
}

export function followUpBook(gateway: Gateway) {
  // Seeded notes start like newly written ones, present and at revision 1, so that the lifecycle
  // route can treat both alike.
  const records = new Map(
    seedFollowUps(gateway).map((record): [string, StoredFollowUp] => [
      record.id,
      { ...record, deletedAt: null, deletedByUserId: null, lifecycleRevision: 1 },
    ]),
  );
  const customers = gateway.part(customerBook);

  // A customer that can be read but not edited, or that is not ACTIVE, is still listed, with
  // canWrite false. Its notes can then be read while a post gets 403; a customer that cannot be
  // read gives 404.
  gateway.part(followUpSubjects).push((user) =>
    customers
      .ofTenant(user.tenantId ?? '')
      .filter((customer) => customers.accessOf(customer, user).canRead)
      .map((customer) => ({
        canWrite:
          customers.accessOf(customer, user).canEdit &&
          !stayOf(customer) &&
          customer.status === 'ACTIVE',
        name: customer.name,
        subjectId: customer.id,
        subjectType: 'CUSTOMER',
      })),
  );
  // Both go through of(), which includes deleted notes, so these are counted and move along and
  // can still be restored afterwards.
  customers.belongings.push({
    count: (id) => of({ subjectId: id, subjectType: 'CUSTOMER' }).length,
    kind: 'customerFollowUps',
    // Changes the stored records in place. Their ids stay the same, so files shelved under a
    // note's id remain attached.
    move(from, to) {
      for (const record of of({ subjectId: from, subjectType: 'CUSTOMER' })) record.subjectId = to;
    },
  });

  // Returns deleted and private notes too; leaving them out is up to the caller. Id and type both
  // have to match, so a lead and a customer with equal ids would not mix.
  function of({ subjectId, subjectType }: FollowUpSubjectRef): StoredFollowUp[] {
    return [...records.values()].filter(
      (record) => record.subjectId === subjectId && record.subjectType === subjectType,
    );
  }

  /** Of a customer also what was noted on the leads that it came from */
  function timelineOf({ subjectId, subjectType }: FollowUpSubjectRef): StoredFollowUp[] {
    // An unknown customer and any other type of subject have no source leads, which leaves just
    // the subject's own notes.
    const leads = subjectType === 'CUSTOMER' ? customers.customers.get(subjectId)?.sources : [];
    const inherited = (leads ?? []).flatMap(({ leadId }) =>
      of({ subjectId: leadId, subjectType: 'LEAD' }),
    );
    return [...of({ subjectId, subjectType }), ...inherited];
  }

  return { of, records, timelineOf };
}

/** What was written for oneself reaches its author and administrators only. */
const readsFollowUp = (
  { ownerUserId, visibility }: Pick<FollowUpRecord, 'ownerUserId' | 'visibility'>,
  user: GatewayUser,
): boolean => visibility === 'TEAM' || ownerUserId === user.id || isAdministrator(user);

/** How many of these notes the user does not get to read */
export const countHidden = (
  notes: readonly StoredFollowUp[],
  user: GatewayUser,
): HiddenFollowUps => ({
  count: notes.filter((note) => !note.deletedAt && !readsFollowUp(note, user)).length,
});

export function registerFollowUps(whole: Gateway): void {
  const gateway = forPages(whole, ['/sales/follow-ups'], further);
  // Building the book also pushes the customer source, so customers are among the subjects before
  // the first request arrives.
  const book = gateway.part(followUpBook);
  const files = gateway.part(fileBook);
  const sources = gateway.part(followUpSubjects);

  // Worked out for each request and not kept, so a change of rights or of a customer's status
  // shows at once.
  const subjectsOf = (user: GatewayUser) => sources.flatMap((source) => source(user));

  // Searches only what the user can read. A record that does not exist and one that is out of
  // reach thus both end in notFound, and the answer does not tell which it was.
  function subject(wanted: FollowUpSubjectRef, user: GatewayUser): FollowUpSubject {
    const found = subjectsOf(user).find(
      ({ subjectId, subjectType }) =>
        subjectId === wanted.subjectId && subjectType === wanted.subjectType,
    );
    if (!found) throw notFound();
    return found;
  }

  // Drops the fields about deletion and fills attachmentKeys from the ACTIVE files on the note's
  // shelf. The array in the stored record is not what clients receive.
  const answer = ({ deletedAt, deletedByUserId, ...record }: StoredFollowUp): FollowUpRecord => ({
    ...record,
    attachmentKeys: files
      .shelf('FOLLOWUP', record.id)
      .files.filter(({ state }) => state === 'ACTIVE')
      .map(({ id }) => id),
  });

  // Newest first. The times are compared as text, which gives the order in time as long as they
  // share one format and zone. Deleted notes are still among them, because the lifecycle list
  // needs them.
  function readFrom(query: URLSearchParams, user: GatewayUser): StoredFollowUp[] {
    return notesOf(query, user)
      .filter((record) => readsFollowUp(record, user))
      .sort((a, b) => b.occurredAt.localeCompare(a.occurredAt));
  }

  // Checks access to the subject but not to the single note. The count of hidden notes starts from
  // here, since readFrom has already dropped those to be counted. A query without subjectType
  // matches no subject and gives notFound.
  function notesOf(query: URLSearchParams, user: GatewayUser): StoredFollowUp[] {
    const { subjectId, subjectType } = subject(
      {
        subjectId: query.get('subjectId') ?? '',
        subjectType: query.get('subjectType') as FollowUpSubjectRef['subjectType'],
      },
      user,
    );
    return book.timelineOf({ subjectId, subjectType });
  }

  gateway.get<never, FollowUpSubject[]>(`${api}/follow-up-subjects`, ({ user }) =>
    subjectsOf(user),
  );

  // The filters run before pageOf, so pages are cut from the matching subjects alone.
  gateway.get<never, FollowUpSubjectPage>(`${api}/follow-up-subjects/page`, ({ query, user }) => {
    const { is, names } = asked(query);
    const found = subjectsOf(user).filter(
      (entry) =>
        names(entry.name) &&
        is('subjectType', entry.subjectType) &&
        is('subjectId', entry.subjectId) &&
        is('canWrite', entry.canWrite),
    );
    return pageOf(found, query);
  });

  gateway.get<never, FollowUpRecord[]>(`${api}/follow-ups`, ({ query, user }) =>
    readFrom(query, user)
      .filter(({ deletedAt }) => !deletedAt)
      .map(answer),
  );

  /** Whoever reads none of them knows at least that there are some. */
  gateway.get<never, HiddenFollowUps>(`${api}/follow-ups/hidden`, ({ query, user }) =>
    countHidden(notesOf(query, user), user),
  );

  gateway.post<FollowUpDraft, FollowUpRecord>(
    `${api}/follow-ups`,
    ({ body, user }) => {
      // Refusals come in a fixed order: an unreachable subject first, then missing rights, then
      // faults in the content. Nobody learns about faults in a draft for a record that they cannot
      // reach.
      const { subjectId, subjectType, canWrite } = subject(body, user);
      // Nobody writes in another's name, administrators included.
      if (!canWrite || body.ownerUserId !== user.id) throw forbidden();
      const fault = findFollowUpFault(body, gateway.clock.now() + CLOCK_SLACK);
      if (fault) throw invalid({ [fault.field]: fault.message });
      // Built field by field, so nothing else from the body gets into the book. Any visibility
      // other than TEAM becomes OWNER_ONLY, which keeps an unknown value from publishing a note.
      const record: StoredFollowUp = {
        activityType: body.activityType,
        attachmentKeys: [],
        content: body.content.trim(),
        createdAt: gateway.clock.iso(),
        deletedAt: null,
        deletedByUserId: null,
        id: crypto.randomUUID(),
        lifecycleRevision: 1,
        nextContactAt: body.nextContactAt,
        occurredAt: body.occurredAt,
        ownerUserId: user.id,
        subjectId,
        subjectType,
        visibility: body.visibility === 'TEAM' ? 'TEAM' : 'OWNER_ONLY',
      };
      book.records.set(record.id, record);
      return answer(record);
    },
    writers,
  );

  gateway.get(`${api}/follow-ups/requests/:requestId`, ({ params, user }) =>
    receiptAnswer<FollowUpRecord>(gateway, user, {
      // Picks the id of the created record, which the receipt hands out as recordId.
      idOf: ({ id }) => id,
      path: `${api}/follow-ups`,
      requestId: params.requestId,
    }),
  );

  // Deleted notes are listed for the person who deleted them and nobody else. If user 3 deletes a
  // note of user 1, it stays in the list of 3 with canRestore true and vanishes from that of 1.
  gateway.get<never, FollowUpLifecycleEntry[]>(`${api}/follow-up-lifecycle`, ({ query, user }) =>
    readFrom(query, user)
      .filter(({ deletedByUserId }) => !deletedByUserId || deletedByUserId === user.id)
      .map((record) => ({
        canDelete: !record.deletedAt && mayDelete(record, user),
        canRestore: mayRestore(record, user),
        deleted: record.deletedAt !== null,
        deletedAt: record.deletedAt,
        record: answer(record),
      })),
  );

  // These constants stand below the route that uses them, which works because handlers run only
  // after registration has finished.
  const mayDelete = (record: StoredFollowUp, user: GatewayUser) =>
    holdsButton(user, writeButton) && (record.ownerUserId === user.id || isAdministrator(user));
  // While a note is present deletedByUserId is null and equals no user id, so it cannot be
  // restored.
  const mayRestore = (record: StoredFollowUp, user: GatewayUser) =>
    holdsButton(user, writeButton) && record.deletedByUserId === user.id;

  gateway.post<{ deleted: boolean; expectedRevision: number }>(
    `${api}/follow-up-lifecycle/:id`,
    ({ body, params, user }) => {
      const record = book.records.get(params.id ?? '');
      // A private note of somebody else answers like an unknown id, so its existence is not given
      // away.
      if (!record || !readsFollowUp(record, user)) throw notFound();
      // Called for its notFound alone: whoever has lost sight of the subject cannot change its
      // notes either.
      subject(record, user);
      // Two people may both have read revision 1. The first change makes it 2, and the second
      // request, still expecting 1, no longer fits.
      expectVersion(record.lifecycleRevision, body.expectedRevision);
      // True when the note is already in the wanted state, for example deleted: true for a note
      // with a deletedAt.
      if (body.deleted === (record.deletedAt !== null)) throw conflict('跟进记录的状态已变化。');
      const allowed = body.deleted ? mayDelete(record, user) : mayRestore(record, user);
      if (!allowed) throw forbidden();
      // All checks lie above this line, so a refused request leaves the record and its revision
      // untouched.
      record.deletedAt = body.deleted ? gateway.clock.iso() : null;
      record.deletedByUserId = body.deleted ? user.id : null;
      record.lifecycleRevision += 1;
      const { content, ownerUserId, subjectId, subjectType } = record;
      // Line breaks and runs of blanks in the content shrink to one blank before the cut, so the
      // 20 go to words and the news stays on one line.
      tellOfChange(gateway, user, {
        done: body.deleted ? '删除' : '恢复',
        name: cutText(content.replaceAll(/\s+/g, ' '), 20),
        noun: '跟进记录',
        ownerUserId,
        targetPath: `/sales/follow-ups?subjectType=${subjectType}&subjectId=${subjectId}`,
      });
    },
    writers,
  );
}
