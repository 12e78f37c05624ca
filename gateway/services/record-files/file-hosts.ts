import { RECORD_FILE_MENU_PATHS } from '../../../src/api/record-file-pages';
import type { RecordEntity } from '../../../src/api/record-files';
import { notFound } from '../../core/error';
import { expectPage } from '../../core/page-rights';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { followedUpPages, followUpBook, followUpSubjects } from '../follow-ups';
import { leadBook } from '../leads/lead-book';

/** Whether the user may write attachments and custom data of a record; throws for one that the user may not read. */
type RecordFileHost = (recordId: string, user: GatewayUser) => boolean;

/** Whether the user may write what a record carries, who has a page that shows it. */
export function openHost(
  gateway: Gateway,
  entity: RecordEntity,
  recordId: string,
  user: GatewayUser,
  further: readonly string[] = [],
): boolean {
  const host = gateway.part(recordFileHosts).get(entity);
  if (!host) throw notFound();
  const followedUp = entity === 'FOLLOWUP' ? followedUpPages : [];
  expectPage(user, [RECORD_FILE_MENU_PATHS[entity], ...followedUp, ...further]);
  return host(recordId, user);
}

/** The records that carry attachments or custom data; each service adds its own kind. */
export function recordFileHosts(gateway: Gateway): Map<RecordEntity, RecordFileHost> {
  const customers = gateway.part(customerBook);
  const contacts = gateway.part(contactBook);
  const leads = gateway.part(leadBook);
  const followUps = gateway.part(followUpBook);
  const subjects = gateway.part(followUpSubjects);

  return new Map<RecordEntity, RecordFileHost>([
    ['CONTACT', (id, user) => contacts.recordOf(contacts.readable(id, user), user).canEdit],
    ['CUSTOMER', (id, user) => customers.recordOf(customers.readable(id, user), user).actions.edit],
    ['LEAD', (id, user) => leads.recordOf(leads.readable(id, user), user).actions.edit === true],
    [
      'FOLLOWUP',
      (id, user) => {
        const record = followUps.records.get(id);
        if (!record || record.deletedAt) throw notFound();
        const readable = subjects
          .flatMap((source) => source(user))
          .some((subject) => followUps.timelineOf(subject).includes(record));
        const own = record.ownerUserId === user.id;
        if (!readable || !(own || record.visibility === 'TEAM' || isAdministrator(user)))
          throw notFound();
        return own;
      },
    ],
  ]);
}
