/*
 * Registers the HTTP routes for documents, recipients and the directory, and leaves the work to
 * the book, the actions and the colleagues. A request for a stored document first finds it as this
 * user sees it, then passes the checks of rights or version, and changes it last. The document
 * routes answer through the book's `answerOf`, so the flags a client gets fit the user who asked,
 * and after a change they show the new state.
 */
import type {
  ColleagueEntry,
  ContentDraft,
  ContentRecord,
  ContentRecordAction,
  ContentRecordKind,
  ContentRecordPage,
} from '../../../src/api/office/office-content';
import {
  CONTENT_ROUTE_PATHS,
  CONTENT_WRITE_CODES,
} from '../../../src/api/office/office-content-rules';
import { asked } from '../../core/asked';
import { expectVersion, forbidden, notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { expectPage, holdsPage, reaches } from '../../core/page-rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { colleagues } from './colleagues';
import { contentActions } from './content-actions';
import { contentBook } from './content-book';
import type { StoredContent } from './stored-content';

const root = '/crm-office/v1/office-content';
const documents = `${root}/documents`;
/**
 * Holding some of these pages is enough to get in; the handlers then look at the page of the kind
 * in question.
 */
const readers = { pages: Object.values(CONTENT_ROUTE_PATHS) };
const directoryReaders = { pages: ['/office/directory'] };

/** Work logs, announcements and staff reports, and the directory of those who receive them */
export function registerOfficeContent(gateway: Gateway): void {
  const act = gateway.part(contentActions);
  const book = gateway.part(contentBook);
  const members = gateway.part(colleagues);

  gateway.get<never, ContentRecordPage>(
    documents,
    ({ query, user }) => {
      const { is, names } = asked(query);
      const scope = query.get('scope');
      const kind = query.get('kind');
      // A kind that is asked for by name is refused without its page. Without a kind, the filter
      // below silently leaves out the documents whose page the user lacks.
      if (kind) expectPage(user, [pageOfKind(kindOf(kind))]);
      // Any scope other than MINE or RECEIVED, or none, lets both through.
      const inScope = ({ ownerUserId }: StoredContent) =>
        scope === 'MINE'
          ? ownerUserId === user.id
          : scope !== 'RECEIVED' || ownerUserId !== user.id;
      const found = book
        .of(user)
        .filter(
          (document) =>
            holdsPage(user, [pageOfKind(document.kind)]) &&
            is('kind', document.kind) &&
            is('status', document.status) &&
            names(document.title) &&
            inScope(document),
        );
      // Paging comes after all the filters, so the total counts what this user can see, and
      // answers are built for one page alone.
      const { items, total } = pageOf(found, query);
      return { items: items.map((document) => book.answerOf(document, user)), total };
    },
    readers,
  );

  gateway.get<never, ContentRecord>(
    `${documents}/:id`,
    ({ params, user }) => {
      // Visibility is tested before the page, so a document hidden from this user answers as not
      // found and not as forbidden.
      const document = book.own(params.id, user);
      expectPage(user, [pageOfKind(document.kind)]);
      return book.answerOf(document, user);
    },
    readers,
  );

  gateway.post<ContentDraft, ContentRecord>(
    `${documents}/:kind`,
    ({ body, params, user }) => {
      // The kind comes from the path as free text and has to be checked before it is used as a key
      // for pages and write codes.
      const kind = kindOf(params.kind);
      expectWriter(user, kind);
      return book.answerOf(book.add(kind, user, body), user);
    },
    readers,
  );

  gateway.put<ContentDraft, ContentRecord>(
    `${documents}/:id`,
    ({ body, params, user }) => {
      const document = book.own(params.id, user);
      expectWriter(user, document.kind);
      // Must come before the change: an editor with an outdated copy would otherwise overwrite
      // newer text.
      expectVersion(document.version, body.expectedVersion);
      book.change(document, user, body);
      return book.answerOf(document, user);
    },
    readers,
  );

  gateway.post<{ comment?: string; commentId?: string; expectedVersion: number }, ContentRecord>(
    `${documents}/:id/:action`,
    ({ body, params, user }) => {
      const document = book.own(params.id, user);
      expectVersion(document.version, body.expectedVersion);
      // Which right is needed depends on the action, so `act` gets the user, and no writer check
      // stands here as it does for the other writing routes.
      act(document, user, params.action as ContentRecordAction, body);
      return book.answerOf(document, user);
    },
    readers,
  );

  gateway.get<never, { members: ColleagueEntry[] }>(
    `${root}/recipients`,
    ({ query, user }) => {
      const kind = kindOf(query.get('kind') ?? undefined);
      const page = pageOfKind(kind);
      // The same two conditions stand in `contentText`. Keep them in step, or the list offers
      // people whom saving then refuses.
      const receives = ({ userId }: ColleagueEntry) =>
        userId !== user.id && reaches(gateway, userId, page);
      const found = members.of(user).filter(receives);
      return {
        members:
          kind === 'REPORT'
            ? found.map((member) => ({ ...member, reviews: book.reviews(member) }))
            : found,
      };
    },
    readers,
  );

  gateway.get<never, { members: ColleagueEntry[] }>(
    `${root}/directory`,
    ({ user }) => ({ members: members.of(user) }),
    directoryReaders,
  );

  // Following takes the button as well as the directory page, while reading the directory takes
  // the page alone.
  gateway.put<{ followed: boolean }>(
    `${root}/directory/:userId/follow`,
    ({ body, params, user }) => members.follow(user, params.userId, body.followed),
    { ...directoryReaders, buttons: ['CRM_DIRECTORY_FOLLOW'] },
  );
}

const pageOfKind = (kind: ContentRecordKind) => CONTENT_ROUTE_PATHS[kind];

function kindOf(kind: string | undefined): ContentRecordKind {
  // `Object.hasOwn` keeps inherited names such as `constructor` from passing as a kind.
  if (!kind || !Object.hasOwn(CONTENT_ROUTE_PATHS, kind)) throw notFound();
  return kind as ContentRecordKind;
}

function expectWriter({ pages }: GatewayUser, kind: ContentRecordKind): void {
  // `pages` holds the button codes by path. A missing page gives undefined, which is refused just
  // like a missing code.
  if (!pages[CONTENT_ROUTE_PATHS[kind]]?.includes(CONTENT_WRITE_CODES[kind])) throw forbidden();
}
