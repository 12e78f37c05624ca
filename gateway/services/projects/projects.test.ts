/*
 * Drives the project routes as signed-in staff and checks the statuses, answers and notifications
 * that come back. Each test opens its services with open(), signs somebody in with as() and then
 * works through a chain of requests in which later ones rely on the versions that earlier ones
 * left behind. Where a route alone can't bring a situation about, such as a colleague leaving,
 * hours passing or a newer analysis, the test reaches into the gateway's parts or its clock.
 * Several tests begin with sample records and find them by name, owner or status, so changes to
 * that sample data can break them.
 */
import { expect, it } from 'vitest';

import type {
  ProjectTaskReminder,
  ProjectTaskRow,
  ProjectTaskWrite,
} from '../../../src/api/projects/project-tasks';
import type { Page, ProjectRecord } from '../../../src/api/projects/projects';
import type { SalesOriginProgressItem } from '../../../src/api/projects/sales-origin';
import { directory } from '../../core/directory';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { customerBook } from '../customers/customer-book';
import { followUpBook } from '../follow-ups';
import { leadBook } from '../leads/lead-book';
import { registerLeads } from '../leads';
import { notificationBook } from '../notifications';
import { registerProjects } from './index';
import { originAnalyses } from './origin-analyses';
import { projectBook } from './project-book';

const root = '/crm-project/v1/projects';
/**
 * All three people get the same pages, so a difference between their answers comes from something
 * else, such as their role in the project.
 */
const pages = grant(['/projects/list', '/projects/tasks', '/sales/leads']);
const sales = { ...staff.sales, pages };
const colleague = { ...staff.colleague, pages };
const manager = { ...staff.manager, pages };

const open = () => openServices([registerLeads, registerProjects], [sales, colleague, manager]);

const words = { description: '', endDate: null, name: '展厅布置', startDate: null };
/**
 * The overrides are spread last and win over the defaults. The task goes to the sales user unless
 * a test says otherwise, and expectedProjectVersion has no default, so each caller passes the
 * version that it counts on.
 */
const task = (write: Partial<ProjectTaskWrite>) => ({
  assigneeUserId: sales.id,
  dependencies: [],
  description: '',
  dueAt: null,
  priority: 'NORMAL',
  reminderHours: 0,
  startAt: null,
  title: '选址',
  ...write,
});

// Versions through this test: the project is created at 1, the joining member moves it to 2, and
// adding or cancelling a task leaves it at 2. That is why expectedVersion 2 still holds for the
// removal near the end.
it('keeps a project among its members, whose version moves without its tasks', async () => {
  const { as, gateway } = open();
  const [own, other] = [as(sales), as(colleague)];
  const write = { ...words, members: [], requestId: crypto.randomUUID() };
  const created = (await own('POST', root, write)).answer as ProjectRecord;
  const path = `${root}/${created.project.id}`;
  // The same request again is the same project.
  expect((await own('POST', root, write)).answer).toEqual(created);
  // Somebody outside the project gets 404 rather than 403, so the answer doesn't tell that the
  // project exists.
  expect((await other('GET', path)).status).toBe(404);

  const joining = { expectedVersion: 1, role: 'MEMBER', userId: colleague.id };
  expect((await own('PUT', `${path}/members`, joining)).status).toBe(204);
  const [news] = gateway.part(notificationBook).of(colleague.id);
  expect(news?.title).toBe('林若溪将您加入项目“展厅布置”');
  expect((await other('GET', path)).answer).toMatchObject({
    project: { version: 2 },
    role: 'MEMBER',
  });
  // The answer must still carry project version 2: work on tasks doesn't make the project's own
  // version stale for others.
  const given = task({ assigneeUserId: colleague.id, expectedProjectVersion: 2 });
  const { answer } = await own('POST', `${path}/tasks`, given);
  expect(answer).toMatchObject({ projectVersion: 2 });
  // The colleague is a plain member here, and task() names the sales user as assignee. The project
  // version is right, so the 400 is about giving work to somebody else and not about a stale
  // version.
  expect((await other('POST', `${path}/tasks`, task({ expectedProjectVersion: 2 }))).status).toBe(
    400,
  );

  const leaving = { ...joining, expectedVersion: 2 };
  // This 409 comes from the open task that the colleague still has. The same body with the same
  // version goes through below once that task is cancelled.
  expect((await own('POST', `${path}/members/remove`, leaving)).status).toBe(409);
  const { task: stored } = answer as ProjectTaskRow;
  // Two versions go along with a step on a task: 2 is the project's, 1 is that of the task, which
  // nobody has changed since it was added.
  const cancelled = { expectedProjectVersion: 2, expectedVersion: 1, reason: '改用线上展厅' };
  await other('POST', `${root}/tasks/${stored.id}/actions/CANCEL`, cancelled);
  expect((await own('POST', `${path}/members/remove`, leaving)).status).toBe(204);
  // The removal moved the project past version 2, so the body that has just worked is stale now
  // and gets 409.
  expect((await own('PUT', `${path}/members`, leaving)).status).toBe(409);
});

it('offers the steps of a project once nothing is in their way', async () => {
  const call = open().as(sales);
  const write = { ...words, members: [], requestId: crypto.randomUUID() };
  const { project } = (await call('POST', root, write)).answer as ProjectRecord;
  const path = `${root}/${project.id}`;
  // Reads the project again on each call, because the offered actions change with its members,
  // status and tasks.
  const offered = async () => ((await call('GET', path)).answer as ProjectRecord).actions;
  const act = async (action: string, expectedVersion: number) =>
    (await call('POST', `${path}/actions/${action}`, { expectedVersion, reason: '' })).status;
  // The owner is still the only member, so there is nobody to hand the project to.
  expect(await offered()).not.toContain('TRANSFER');
  const joining = { expectedVersion: 1, role: 'MEMBER', userId: colleague.id };
  await call('PUT', `${path}/members`, joining);
  // Joining moved the version from 1 to 2 and START moves it to 3, the number that the calls below
  // expect.
  await act('START', 2);
  expect(await offered()).toEqual(expect.arrayContaining(['COMPLETE', 'TRANSFER']));
  await call('POST', `${path}/tasks`, task({ expectedProjectVersion: 3 }));
  expect(await offered()).not.toContain('COMPLETE');
  // Version 3 is current, as adding the task didn't move it. The 409 therefore shows that the open
  // task itself stands in the way of COMPLETE, in line with the action no longer being offered.
  expect(await act('COMPLETE', 3)).toBe(409);
});

it('holds a task back until those before it are done, and keeps these in place', async () => {
  const { as } = open();
  const call = as(manager);
  const { items } = (await call('GET', `${root}?scope=ACTIVE&keyword=南沙港`))
    .answer as Page<ProjectRecord>;
  const path = `${root}/${items[0]?.project.id}`;
  // Fetches the row anew each time, so that its version, actions and blocked flag are those after
  // the latest step.
  const find = async (title: string) => {
    const page = (await call('GET', `${path}/tasks?keyword=${title}`))
      .answer as Page<ProjectTaskRow>;
    return page.items[0] as ProjectTaskRow;
  };
  // Sends the versions found in the given row, so a row read before a successful step can't be
  // used for the next one. A refused step changes nothing, which is why the same row serves for
  // CANCEL and then COMPLETE below.
  const act = async (row: ProjectTaskRow, action: string) => {
    const seen = { expectedProjectVersion: row.projectVersion, expectedVersion: row.task.version };
    const step = { ...seen, reason: '按计划推进' };
    return (await call('POST', `${root}/tasks/${row.task.id}/actions/${action}`, step)).status;
  };

  const waiting = await find('温控改型');
  expect(waiting).toMatchObject({ actions: expect.not.arrayContaining(['START']), blocked: true });
  // A blocked task isn't offered START, and asking for it all the same gives 403. Calling off a
  // task that another waits for gives 409 instead, as the next steps show.
  expect(await act(waiting, 'START')).toBe(403);
  const before = await find('到货验收');
  expect(before.actions).not.toContain('CANCEL');
  expect(await act(before, 'CANCEL')).toBe(409);
  expect(await act(before, 'COMPLETE')).toBe(204);
  expect(await find('温控改型')).toMatchObject({ blocked: false });
  // Asks 到货验收 to wait for 温控改型, which already waits for it, so the two would form a circle. The
  // row was read before COMPLETE, hence the written-out task version 2 in place of the row's own.
  const looped = {
    ...before.task,
    dependencies: [waiting.task.id],
    expectedProjectVersion: 1,
    expectedVersion: 2,
  };
  expect((await call('PUT', `${root}/tasks/${before.task.id}`, looped)).status).toBe(403);
  // What was called off waits for nothing.
  expect(await act(await find('温控改型'), 'CANCEL')).toBe(204);
  // The finished task has to be reopened before it can be cancelled. With 温控改型 called off nothing
  // relies on it any more, so the CANCEL that gave 409 above gives 204 now.
  expect(await act(await find('到货验收'), 'REOPEN')).toBe(204);
  expect(await act(await find('到货验收'), 'CANCEL')).toBe(204);
});

it('reminds anew of a task that is late or has passed on, also when its reminder was read', async () => {
  const { as, gateway } = open();
  // Signed in anew each time: hours pass.
  const call: ReturnType<typeof as> = (...asked) => as(sales)(...asked);
  const write = { ...words, members: [], requestId: crypto.randomUUID() };
  const { project } = (await call('POST', root, write)).answer as ProjectRecord;
  const path = `${root}/${project.id}`;
  const joining = { expectedVersion: 1, role: 'MEMBER', userId: colleague.id };
  await call('PUT', `${path}/members`, joining);
  const hour = 60 * 60 * 1000;
  // Due in 3 hours with a reminder 5 hours ahead: the reminder's time began 2 hours ago, so the
  // task counts as DUE_SOON at once.
  const dueAt = new Date(gateway.clock.now() + 3 * hour).toISOString();
  const planned = task({ dueAt, expectedProjectVersion: 2, reminderHours: 5 });
  const { answer } = await call('POST', `${path}/tasks`, planned);
  const own = `${root}/tasks/${(answer as ProjectTaskRow).task.id}`;
  // Lists only the levels, for the sales user unless another is given, since reminders are those
  // of the person who asks.
  const levels = async (user = sales) => {
    const { items } = (await as(user)('GET', `${path}/reminders`))
      .answer as Page<ProjectTaskReminder>;
    return items.map(({ level }) => level);
  };
  // Used twice with task version 1, and the later PUT also expects 1: reading a reminder doesn't
  // move the task's version.
  const read = { acknowledged: true, expectedTaskVersion: 1, snoozeUntil: null };
  expect(await levels()).toEqual(['DUE_SOON']);
  await call('POST', `${own}/reminder`, read);
  expect(await levels()).toEqual([]);
  // Four hours on, the task is 1 hour past its due time. The reminder that was read as DUE_SOON
  // has to come back as OVERDUE.
  gateway.clock.advance(4 * hour);
  expect(await levels()).toEqual(['OVERDUE']);
  await call('POST', `${own}/reminder`, read);
  expect(await levels()).toEqual([]);
  // The due time stays the same and only the assignee changes. The sales user had read the overdue
  // reminder, but that must not silence it for the colleague who takes over.
  await call('PUT', own, { ...planned, assigneeUserId: colleague.id, expectedVersion: 1 });
  expect(await levels(colleague)).toEqual(['OVERDUE']);
});

it('gives nothing more to a member who has left', async () => {
  const { as, gateway } = open();
  const people = gateway.part(directory);
  // Marks the colleague as having left in the directory only. The project's member list isn't
  // touched, and the checks below show that they stay listed there, as inactive.
  people.changeStaff(people.member(colleague.id)?.staffId ?? '', { left: true });
  const call = as(manager);
  const { items } = (await call('GET', `${root}?scope=ACTIVE`)).answer as Page<ProjectRecord>;
  const shared = items.find(
    ({ members, role }) =>
      role === 'OWNER' && members.some(({ userId }) => userId === colleague.id),
  );
  // The fallbacks let a missing sample project fail at the expectation below, with a readable
  // difference, instead of throwing while it is taken apart.
  const { members = [], project } = shared ?? {};
  const left = members.filter(({ active }) => !active).map(({ userId }) => userId);
  expect(left).toEqual([colleague.id]);
  const path = `${root}/${project?.id}`;
  // Both names carry the project's version: adding a task asks for expectedProjectVersion, a step
  // on the project for expectedVersion. As both are current, the two 400 answers are about the
  // person who left.
  const seen = { expectedProjectVersion: project?.version, expectedVersion: project?.version };
  const given = { ...task({ assigneeUserId: colleague.id }), ...seen };
  expect((await call('POST', `${path}/tasks`, given)).status).toBe(400);
  const handed = { ...seen, reason: '交接', targetUserId: colleague.id };
  expect((await call('POST', `${path}/actions/TRANSFER`, handed)).status).toBe(400);
});

it('goes to another owner through its managers once its own has left', async () => {
  const { as, gateway } = open();
  const people = gateway.part(directory);
  const call = as(sales);
  // Finds the same sample project by its name in the given scope. A trashed project is listed
  // under TRASHED and no longer under ACTIVE, so the loop below has to pass the scope along.
  const managed = async (scope = 'ACTIVE') => {
    const { items } = (await call('GET', `${root}?scope=${scope}`)).answer as Page<ProjectRecord>;
    return items.find(({ project }) => project.name === '明年上半年展会筹备');
  };
  const before = await managed();
  expect(before).toMatchObject({ role: 'MANAGER' });
  // While the owner is still there, a manager can't give the project away.
  expect(before?.actions).not.toContain('TRANSFER');
  people.changeStaff(people.member(manager.id)?.staffId ?? '', { left: true });
  const book = gateway.part(projectBook);
  // The owner is told of last and the news is listed newest first, so the request for a new owner
  // comes before the one about the colleague's open task.
  for (const { id } of [colleague, manager]) book.tellOfLeaver(id, staff.hrManager);
  const news = gateway
    .part(notificationBook)
    .of(sales.id)
    .map(({ title }) => title);
  expect(news.slice(0, 2)).toEqual([
    '何静怡已离职，请为项目“明年上半年展会筹备”转交负责人',
    '陈思远已离职，请转交项目“明年上半年展会筹备”的1项任务',
  ]);
  expect((await managed())?.actions).toContain('TRANSFER');
  // Without a manager, whoever works in it finds the next owner.
  const { id, version: expectedVersion } = before?.project ?? {};
  // This is the book's own object, not an answer, so the changes to roles and status below take
  // effect at once. They leave the version alone, so the one read at the start still fits the
  // TRANSFER.
  const stored = book.all().find((project) => project.id === id);
  for (const member of stored?.members ?? []) {
    if (member.role === 'MANAGER') member.role = 'MEMBER';
  }
  // Also once it is over or in the recycle bin: somebody may have to open it again.
  for (const [status, scope] of [
    ['TRASHED', 'TRASHED'],
    ['COMPLETED', 'ACTIVE'],
    ['PLANNING', 'ACTIVE'],
  ] as const) {
    // PLANNING comes last on purpose: the project is left in it, and the final check expects
    // START, which the new owner is then offered.
    if (stored) stored.status = status;
    expect((await managed(scope))?.actions).toContain('TRANSFER');
  }
  const step = { expectedVersion, reason: '', targetUserId: sales.id };
  expect((await call('POST', `${root}/${id}/actions/TRANSFER`, step)).status).toBe(204);
  expect((await managed())?.actions).toContain('START');
});

it('starts one project from a lead, whose starter stays in it, and tells how far it is', async () => {
  const { as, gateway } = open();
  const call = as(manager);
  const leads = [...gateway.part(leadBook).leads.values()].map(({ lead }) => lead);
  const lead = leads.find(
    ({ ownerUserId, status }) => ownerUserId === manager.id && status === 'QUALIFIED',
  );
  const source = { id: lead?.id, type: 'LEAD' };
  const asked = `?type=LEAD&id=${lead?.id}`;
  // With no analysis for this lead, the preview has an empty analysisId and a single default task
  // title.
  expect((await call('GET', `${root}/sales-origin/preview${asked}`)).answer).toMatchObject({
    analysisId: '',
    taskTitles: [expect.any(String)],
  });
  // Adds a source of analyses that answers for whatever record is asked about. The preview above
  // came back without an analysis, so the sources before it have nothing for this lead and this
  // one is used.
  gateway.part(originAnalyses).push(() => ({
    goal: '尽快定型',
    id: 'newest',
    steps: [{ goal: '参数确认', title: '约技术交流' }],
  }));
  const start = {
    analysisId: '',
    confirmed: true,
    ownerUserId: colleague.id,
    project: { description: '', name: '选型跟进', requestId: crypto.randomUUID() },
    source,
    taskDetails: [{ dueAt: null, goal: '参数确认' }],
    taskTitles: ['约技术交流'],
  };
  // There is a newer analysis than the one that was looked at.
  expect((await call('POST', `${root}/sales-origin`, start)).status).toBe(409);
  const current = { ...start, analysisId: 'newest' };
  expect((await call('POST', `${root}/sales-origin`, current)).status).toBe(204);
  // The same requestId again also gives 204, but starts nothing: the list below must hold exactly
  // one project.
  expect((await call('POST', `${root}/sales-origin`, current)).status).toBe(204);

  const { items } = (await call('GET', `${root}?keyword=选型跟进`)).answer as Page<ProjectRecord>;
  // The colleague owns the project, while the manager who started it stays in it as MANAGER and so
  // can still find it.
  expect(items).toMatchObject([{ project: { ownerName: colleague.name }, role: 'MANAGER' }]);
  const progress = (await call('GET', `${root}/sales-origin/progress${asked}`))
    .answer as SalesOriginProgressItem[];
  expect(progress).toContainEqual(
    expect.objectContaining({ assignee: colleague.name, goal: '参数确认', status: 'TODO' }),
  );

  gateway.part(followUpBook);
  const { customers } = gateway.part(customerBook);
  const customer = [...customers.values()].find(({ ownerUserId }) => ownerUserId === manager.id);
  // Makes the customer one that came from this lead. No project names the customer as its origin,
  // so the equal progress below can only be reached through its sources.
  customer?.sources.push({ leadId: lead?.id ?? '', name: lead?.name ?? '' });
  const became = `${root}/sales-origin/progress?type=CUSTOMER&id=${customer?.id}`;
  expect((await call('GET', became)).answer).toEqual(progress);
});
