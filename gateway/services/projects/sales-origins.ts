/*
 * Starts projects from customers, leads and other sales records, and reports how far their tasks
 * are. A request names its record by type and id, which is first matched against the subjects that
 * the user may follow up. The preview proposes tasks from the newest analysis, and the start route
 * takes them back with that analysis's id, so that a newer one in between is noticed. Progress is
 * read from the stored projects through their origin, and for a customer also through the leads
 * that it came from.
 */
import type {
  LinkedProjectSource,
  SalesOriginPreview,
  SalesOriginProgressItem,
  SalesOriginStart,
} from '../../../src/api/projects/sales-origin';
import { directory } from '../../core/directory';
import { conflict, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { followUpSubjects } from '../follow-ups';
import { leadBook } from '../leads/lead-book';
import { originAnalyses } from './origin-analyses';
import { projectBook } from './project-book';
import { isBlocked } from './project-rules';
import { projectTasks } from './project-tasks';
import type { StoredProject, StoredTask } from './stored-project';

const path = '/crm-project/v1/projects/sales-origin';
const readers = { pages: ['/projects/tasks'] };
const starters = { buttons: ['CRM_PROJECT_CREATE'], pages: ['/projects/list'] };

/** Projects that follow up on a sales record */
export function registerSalesOrigins(gateway: Gateway): void {
  const analyses = gateway.part(originAnalyses);
  const book = gateway.part(projectBook);
  const customers = gateway.part(customerBook);
  const leads = gateway.part(leadBook);
  const people = gateway.part(directory);
  const subjects = gateway.part(followUpSubjects);
  const tasks = gateway.part(projectTasks);

  const startedFrom = ({ id, type }: LinkedProjectSource) =>
    book.all().filter(({ origin }) => origin?.id === id && origin.type === type);

  /** What was begun with a lead goes on with the customer that it became. */
  function progressingFor({ id, type }: LinkedProjectSource): StoredProject[] {
    // A customer that isn't found, or any other type, inherits nothing. For a customer with
    // sources L1 and L2 the projects come in the order customer, L1, L2.
    const leads = type === 'CUSTOMER' ? customers.customers.get(id)?.sources : [];
    const inherited = (leads ?? []).map(({ leadId }) => ({ id: leadId, type: 'LEAD' }) as const);
    return [{ id, type }, ...inherited].flatMap(startedFrom);
  }

  // Lets the customer book count a customer's projects and hand them to another customer. Only
  // projects started from the customer itself are meant; those begun with a lead keep the lead as
  // their origin and are reached through the customer's sources.
  customers.belongings.push({
    count: (id) => startedFrom({ id, type: 'CUSTOMER' }).length,
    kind: 'followUpProjects',
    move(from, to) {
      for (const project of startedFrom({ id: from, type: 'CUSTOMER' })) {
        project.origin = { id: to, type: 'CUSTOMER' };
      }
    },
  });

  // A record that doesn't exist and one that this user may not see both end in 404. The id and
  // type returned come from the subject found, so callers go on with a complete source instead of
  // the partial one from the request.
  function expectReadable({ id, type }: Partial<LinkedProjectSource>, user: GatewayUser) {
    const readable = subjects
      .flatMap((source) => source(user))
      .find(({ subjectId, subjectType }) => subjectId === id && subjectType === type);
    if (!readable) throw notFound();
    return { id: readable.subjectId, type: readable.subjectType };
  }

  // Only leads have a status to pass here; the other types count as QUALIFIED. A converted lead is
  // let through as well, while a lead in any other status, or one without a record, gives a
  // conflict.
  function expectStartable(source: Partial<LinkedProjectSource>, user: GatewayUser) {
    const found = expectReadable(source, user);
    const status = found.type === 'LEAD' ? leads.records.get(found.id)?.lead.status : 'QUALIFIED';
    if (status !== 'QUALIFIED' && status !== 'CONVERTED') {
      throw conflict('线索确认有效后才能启动跟进项目。');
    }
    return found;
  }

  // The order of the finders decides: the first one with an answer wins, even if a later one has
  // one too.
  const newestOf = (source: LinkedProjectSource, user: GatewayUser) =>
    analyses.map((find) => find(source, user)).find((found) => found !== undefined);

  gateway.get<never, SalesOriginPreview>(
    `${path}/preview`,
    ({ query, user }) => {
      // The defaults stand in when there is no analysis. The empty id is then what the start
      // request has to send back.
      const {
        goal = '',
        id = '',
        steps = [{ goal: '', title: '跟进客户需求并记录结果' }],
      } = newestOf(expectStartable(sourceIn(query), user), user) ?? {};
      return {
        analysisId: id,
        projectDescription: goal,
        taskTitles: steps.map(({ title }) => title),
        tasks: steps.map((step) => ({ goal: step.goal })),
      };
    },
    starters,
  );

  gateway.post<SalesOriginStart>(
    path,
    ({ body, user }) => {
      const origin = expectStartable(body.source, user);
      const { analysisId, ownerUserId = user.id, taskDetails, taskTitles } = body;
      if (!body.confirmed) throw invalid({ confirmed: '请先核对项目与任务。' });
      // With no analysis both sides are empty and match. If one has turned up since the preview,
      // '' no longer equals its id and the user has to look at the tasks again.
      if (analysisId !== (newestOf(origin, user)?.id ?? '')) {
        throw conflict('这条记录已有新的分析，请核对任务后再次确认。');
      }
      // The owner must belong to the user's own tenant according to the directory, which keeps a
      // project from going to an unknown id.
      const known = people
        .membersOf(user.tenantId ?? '')
        .some(({ userId }) => userId === ownerUserId);
      if (!known) throw invalid({ ownerUserId: '请选择在职的同事。' });
      if (taskTitles.length < 1 || taskTitles.length > 5) {
        throw invalid({ taskTitles: '请填写一至五项初始任务。' });
      }
      const owner = { role: 'OWNER', userId: ownerUserId } as const;
      const starter = { role: 'MANAGER', userId: user.id } as const;
      // Whoever starts a project for somebody else joins it as MANAGER; if both are the same
      // person there is just the one OWNER entry, so nobody is listed twice.
      const project = book.draft(user, body.project, {
        members: ownerUserId === user.id ? [owner] : [owner, starter],
        origin,
        status: 'ACTIVE',
      });
      taskTitles.forEach((title, index) => {
        // Details belong to titles by position. A title without details still becomes a task, with
        // no due time and an empty goal.
        const { dueAt = null, goal = '' } = taskDetails[index] ?? {};
        tasks.add(project, user, { assigneeUserId: ownerUserId, description: goal, dueAt, title });
      });
      // Comes after the tasks, so that an error while adding one ends the request before this line
      // is reached.
      book.add(project);
    },
    {
      ...starters,
      // The request id sits inside the project part of the body, so the gateway is told where to
      // find it.
      requestId: ({ project }) => (project as SalesOriginStart['project'] | undefined)?.requestId,
    },
  );

  gateway.get<never, SalesOriginProgressItem[]>(
    `${path}/progress`,
    ({ query, user }) =>
      progressingFor(expectReadable(sourceIn(query), user))
        .filter(({ status }) => status !== 'TRASHED')
        .flatMap((project) =>
          project.tasks
            .filter(({ status }) => status !== 'TRASHED')
            .map((task) => progressOf(project, task)),
        ),
    readers,
  );

  function progressOf(project: StoredProject, task: StoredTask): SalesOriginProgressItem {
    const { assigneeUserId, description, dueAt, id, status, title } = task;
    // The history is newest first, so a task that was completed, reopened and completed again
    // shows its latest completion. The entry outlives a reopening, hence the check for DONE before
    // it is used.
    const end = task.history.find(({ action }) => action === 'TASK_COMPLETE');
    return {
      assignee: book.nameOf(assigneeUserId),
      dueAt,
      goal: description,
      projectName: project.name,
      status: progressStatus(status, isBlocked(project, task)),
      taskId: id,
      title,
      ...(status === 'DONE' &&
        end && {
          completedAt: end.createdAt,
          completedBy: book.nameOf(end.actorUserId),
          completionNote: end.reason,
        }),
    };
  }
}

function progressStatus(
  status: StoredTask['status'],
  blocked: boolean,
): SalesOriginProgressItem['status'] {
  // The progress type has no status for the recycle bin. Being blocked only shows on tasks not yet
  // begun: a DOING task stays DOING even if one before it is open.
  if (status === 'TRASHED') return 'CANCELLED';
  return status === 'TODO' && blocked ? 'BLOCKED' : status;
}

/**
 * A missing or unknown type isn't refused here; it matches no subject in expectReadable and so
 * ends in 404.
 */
const sourceIn = (query: URLSearchParams): Partial<LinkedProjectSource> => ({
  id: query.get('id') ?? '',
  type: (query.get('type') ?? undefined) as LinkedProjectSource['type'] | undefined,
});
