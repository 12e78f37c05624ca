import type { SalesOriginTask } from '../../../src/api/projects/sales-origin';
import { notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { followUpSubjects } from '../follow-ups';
import { salesOriginTasks } from './sales-origin-tasks';

/** What became of the sales records that a project was started from. */
export function registerProjects(gateway: Gateway): void {
  const subjects = gateway.part(followUpSubjects);
  const tasks = gateway.part(salesOriginTasks);

  gateway.get<never, SalesOriginTask[]>(
    '/crm-project/v1/projects/sales-origin/progress',
    ({ query, user }) => {
      const [id, type] = [query.get('id'), query.get('type')];
      const readable = subjects
        .flatMap((source) => source(user))
        .some(({ subjectId, subjectType }) => subjectId === id && subjectType === type);
      if (!readable) throw notFound();
      return tasks.get(`${type} ${id}`) ?? [];
    },
    { pages: ['/projects/tasks'] },
  );
}
