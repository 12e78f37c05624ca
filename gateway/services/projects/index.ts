import type {
  Page,
  ProjectDirectoryEntry,
  ProjectHistoryEntry,
  ProjectMember,
  ProjectRecord,
  ProjectStatistics,
  ProjectStatus,
  ProjectWrite,
} from '../../../src/api/projects/projects';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import { expectVersion } from '../../core/error';
import { reaches } from '../../core/page-rights';
import { pageOf } from '../../core/paging';
import type { Gateway, GatewayUser } from '../../core/types';
import { projectBook } from './project-book';
import { projectStatistics } from './project-statistics';
import { registerSalesOrigins } from './sales-origins';
import type { StoredProject } from './stored-project';
import { registerProjectTasks } from './task-routes';

const root = '/crm-project/v1/projects';
const readers = { pages: ['/projects/list'] };
const taskReaders = { pages: ['/projects/tasks'] };
const creators = { ...readers, buttons: ['CRM_PROJECT_CREATE'] };
const managers = { ...readers, buttons: ['CRM_PROJECT_MANAGE'] };
const owners = { ...readers, buttons: ['CRM_PROJECT_LIFECYCLE'] };

type MemberWrite = Pick<ProjectMember, 'role' | 'userId'> & { expectedVersion: number };
interface Step {
  expectedVersion: number;
  reason: string;
  targetUserId?: string;
}

/** Projects with their members and tasks, some of them started from a sales record. */
export function registerProjects(gateway: Gateway): void {
  const book = gateway.part(projectBook);
  const people = gateway.part(directory);

  function listed(user: GatewayUser, query: URLSearchParams): Page<ProjectRecord> {
    const { names } = asked(query);
    const owned = query.get('owned') === 'true';
    const found = book
      .of(user)
      .filter(
        (project) =>
          scopeOf(project.status) === (query.get('scope') ?? 'ACTIVE') &&
          names(project.name, project.description) &&
          (!owned || book.memberOf(project, user)?.role === 'OWNER'),
      );
    const page = pageOf(found, query);
    return { ...page, items: page.items.map((project) => book.answerOf(project, user)) };
  }

  function written(
    id: string | undefined,
    user: GatewayUser,
    expectedVersion: unknown,
  ): StoredProject {
    const { project } = book.own(id, user);
    expectVersion(project.version, expectedVersion);
    return project;
  }

  gateway.get<never, Page<ProjectRecord>>(root, ({ query, user }) => listed(user, query), readers);

  gateway.get<never, Page<ProjectRecord>>(
    `${root}/choices`,
    ({ query, user }) => listed(user, query),
    taskReaders,
  );

  gateway.get<never, ProjectDirectoryEntry[]>(
    `${root}/directory`,
    ({ tenantId }) =>
      people
        .membersOf(tenantId)
        .filter(({ userId }) => reaches(gateway, userId, '/projects/tasks'))
        .map(({ departmentId, displayName, userId }) => ({
          departmentName: people.departmentName(departmentId) ?? '',
          displayName,
          userId,
        })),
    readers,
  );

  registerSalesOrigins(gateway);
  registerProjectTasks(gateway);

  gateway.post<ProjectWrite, ProjectRecord>(
    root,
    ({ body, user }) => book.answerOf(book.add(book.draft(user, body)), user),
    creators,
  );

  gateway.get<never, ProjectRecord>(
    `${root}/:id`,
    ({ params, user }) => book.answerOf(book.own(params.id, user).project, user),
    readers,
  );

  gateway.get<never, ProjectRecord>(
    `${root}/:id/context`,
    ({ params, user }) => book.answerOf(book.own(params.id, user).project, user),
    taskReaders,
  );

  gateway.put<ProjectWrite, ProjectRecord>(
    `${root}/:id`,
    ({ body, params, user }) => {
      const project = written(params.id, user, body.expectedVersion);
      book.change(project, user, body);
      return book.answerOf(project, user);
    },
    managers,
  );

  gateway.put<MemberWrite>(
    `${root}/:id/members`,
    ({ body, params, user }) =>
      book.setMember(written(params.id, user, body.expectedVersion), user, body),
    managers,
  );

  gateway.post<MemberWrite>(
    `${root}/:id/members/remove`,
    ({ body, params, user }) =>
      book.removeMember(written(params.id, user, body.expectedVersion), user, body.userId),
    managers,
  );

  gateway.post<Step>(
    `${root}/:id/actions/:action`,
    ({ body, params, user }) =>
      book.step(written(params.id, user, body.expectedVersion), user, params.action ?? '', body),
    owners,
  );

  const statistics = (id: string | undefined, user: GatewayUser): ProjectStatistics =>
    projectStatistics(book.own(id, user).project, gateway.clock.now(), book.nameOf);

  gateway.get<never, ProjectStatistics>(
    `${root}/:id/statistics`,
    ({ params, user }) => statistics(params.id, user),
    readers,
  );

  gateway.get<never, ProjectStatistics>(
    `${root}/:id/task-statistics`,
    ({ params, user }) => statistics(params.id, user),
    taskReaders,
  );

  gateway.get<never, ProjectHistoryEntry[]>(
    `${root}/:id/history`,
    ({ params, user }) => book.historyOf(book.own(params.id, user).project),
    readers,
  );
}

const scopeOf = (status: ProjectStatus) =>
  status === 'ARCHIVED' || status === 'TRASHED' ? status : 'ACTIVE';
