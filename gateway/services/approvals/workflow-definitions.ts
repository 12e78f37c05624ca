/*
 * Offers the workflows and the staff directory behind them over HTTP. Each handler lets only
 * administrators through, either by expectAdministrator or, where an id is given, by managed in
 * the workflow book. Changes to an existing workflow first find it, then compare revisions, then
 * act. Answers about workflows go through answerOf, so stored objects and their tenantId don't
 * leave as they are.
 */
import type {
  WorkflowDefinition,
  WorkflowDefinitionCreate,
  WorkflowDefinitionUpdate,
  WorkflowDirectoryDepartment,
  WorkflowMemberPage,
} from '../../../src/api/workflow/definitions';
import { directory } from '../../core/directory';
import { expectVersion, forbidden, notFound } from '../../core/error';
import { cursorPageOf } from '../../core/paging';
import { isAdministrator } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { approvers } from './approvers';
import { workflowBook } from './workflow-book';

const root = '/crm-workflow/v1/workflow-definitions';
const directoryRoot = '/crm-workflow/v1/workflow-directory';
/**
 * Reading needs the page and writing the button; the check for administrators comes on top of
 * both.
 */
const readers = { pages: ['/office/definitions'] };
const managers = { buttons: ['CRM_WORKFLOW_MANAGE'] };

function expectAdministrator(user: GatewayUser) {
  if (!isAdministrator(user)) throw forbidden();
}

export function registerWorkflowDefinitions(gateway: Gateway): void {
  const workflows = gateway.part(workflowBook);
  const colleagues = gateway.part(directory);

  gateway.get<never, WorkflowDefinition[]>(
    root,
    ({ tenantId, user }) => {
      expectAdministrator(user);
      // Latest change first. Sorting in place is fine here, since ofTenant returns a new array.
      return workflows
        .ofTenant(tenantId)
        .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt))
        .map(workflows.answerOf);
    },
    readers,
  );

  gateway.get<never, WorkflowDefinition>(
    `${root}/:id`,
    ({ params, user }) => workflows.answerOf(workflows.managed(params.id, user)),
    readers,
  );

  gateway.post<WorkflowDefinitionCreate, WorkflowDefinition>(
    root,
    ({ body, tenantId, user }) => {
      expectAdministrator(user);
      return workflows.answerOf(workflows.add(tenantId, body));
    },
    managers,
  );

  gateway.put<WorkflowDefinitionUpdate, WorkflowDefinition>(
    `${root}/:id`,
    ({ body, params, user }) => {
      const workflow = workflows.managed(params.id, user);
      // Has to come before change, which raises the revision. Otherwise somebody with an outdated
      // page would overwrite what another administrator saved meanwhile.
      expectVersion(workflow.revision, body.expectedRevision);
      return workflows.answerOf(workflows.change(workflow, body));
    },
    managers,
  );

  // Both actions share one handler, as run itself decides which status each may start from.
  for (const action of ['activate', 'retire'] as const) {
    gateway.post<{ expectedRevision: number }, WorkflowDefinition>(
      `${root}/:id/${action}`,
      ({ body, params, user }) => {
        const workflow = workflows.managed(params.id, user);
        expectVersion(workflow.revision, body.expectedRevision);
        return workflows.answerOf(workflows.run(workflow, action));
      },
      managers,
    );
  }

  gateway.get<never, WorkflowDirectoryDepartment[]>(
    `${directoryRoot}/departments`,
    ({ tenantId, user }) => {
      expectAdministrator(user);
      return colleagues
        .departmentsOf(tenantId)
        .map(({ id: departmentId, name }) => ({ departmentId, name }));
    },
    readers,
  );

  gateway.get<never, WorkflowMemberPage>(
    `${directoryRoot}/members`,
    ({ query, tenantId, user }) => {
      expectAdministrator(user);
      const rootId = query.get('rootDepartmentId') ?? '';
      // under takes any department id without asking for the tenant, so this check has to come
      // first.
      if (!colleagues.departmentsOf(tenantId).some(({ id }) => id === rootId)) throw notFound();
      // The same selection that checked uses on saving, so whoever is offered here is also
      // accepted there, unless their rights or department change in between.
      const members = gateway.part(approvers).under(rootId);
      // Translates the parameters of this route into the limit and cursor that cursorPageOf reads.
      // Without a limit, 100 members are asked for.
      const asked = new URLSearchParams({ limit: query.get('limit') ?? '100' });
      asked.set('cursor', query.get('afterUserId') ?? '');
      const { items, more, nextCursor } = cursorPageOf(members, asked, ({ userId }) => userId);
      // nextCursor is left out when there is none, and complete tells the client whether to ask
      // again with it as afterUserId.
      return {
        complete: !more,
        ...(nextCursor && { nextCursor }),
        records: items.map(({ departmentId, displayName, userId }) => ({
          departmentId,
          displayName,
          userId,
        })),
        snapshotAt: gateway.clock.iso(),
      };
    },
    readers,
  );
}
