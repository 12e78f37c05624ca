/*
 * Runs the task routes against opened services with seeded tasks, as members of staff who are
 * given the pages they need. The first test follows one task from its creation through delegation
 * to the list, count and reminders of its new owner. The second works on a parent and its subtask,
 * and also reaches into the book itself, which is the same one that the routes use. Within a test
 * each step builds on the state that the earlier ones left.
 */
import { expect, it } from 'vitest';

import type { OfficeTask, OfficeTaskPage } from '../../../src/api/office/office-tasks';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import { openServices } from '../../testing';
import { registerReminders } from '../reminders';
import { registerOfficeTasks } from './index';
import { taskBook } from './task-book';

const path = '/crm-office/v1/office-tasks';
const pages = grant(['/office/reminders', '/office/tasks']);
const sales = { ...staff.sales, pages };
const colleague = { ...staff.colleague, pages };

/**
 * Gives a body a fresh request id. Calling it again makes a new request, while sending the same
 * result twice makes a repetition.
 */
const once = (body: object) => ({ ...body, requestId: crypto.randomUUID() });

it('hands a task on with its reminder, and closes it to its former owner', async () => {
  const { as, gateway } = openServices(
    [registerOfficeTasks, registerReminders],
    [sales, colleague, staff.newcomer],
  );
  const [former, next] = [as(sales), as(colleague)];
  const dueToday = async (by = next) =>
    ((await by('GET', `${path}/due-today-count`)).answer as { count: number }).count;
  // The seeds may already hold tasks due today, so the count is compared with this one and not
  // with a fixed number.
  const before = await dueToday();
  const dueAt = new Date(gateway.clock.now() + 60 * 60 * 1000).toISOString();
  const created = await former('POST', path, once({ dueAt, title: ' 回访云杉精密 ' }));
  const { id, revision, title } = created.answer as OfficeTask;
  expect(title).toBe('回访云杉精密');

  const handOn = { expectedRevision: revision, targetUserId: colleague.id };
  // Of another department, and without a page of tasks
  for (const { id: targetUserId } of [staff.tenantAdmin, staff.newcomer]) {
    // Each refusal has its own request id, so the second target is judged for itself and not
    // answered as a repetition of the first.
    const refused = once({ ...handOn, targetUserId });
    expect((await former('POST', `${path}/${id}/delegate`, refused)).status).toBe(400);
  }
  // Kept in a variable because the very same body, request id included, is sent twice.
  const written = once(handOn);
  expect((await former('POST', `${path}/${id}/delegate`, written)).status).toBe(204);
  // Its repetition finds the receipt, though the task is no longer there for the sender.
  expect((await former('POST', `${path}/${id}/delegate`, written)).status).toBe(204);
  expect((await former('GET', `${path}/${id}`)).status).toBe(404);

  const { items } = (await next('GET', path)).answer as OfficeTaskPage;
  const isLate = items.map(
    ({ dueAt, status }) => status === 'OPEN' && Date.parse(dueAt ?? '') < gateway.clock.now(),
  );
  // What is overdue comes first, then the newest.
  expect(isLate.lastIndexOf(true)).toBeLessThan(isLate.indexOf(false));
  // The first task that is not late must be the one handed over: it was added after the seeds, and
  // the book lists the newest first.
  expect(items[isLate.indexOf(false)]).toMatchObject({
    id,
    ownerUserId: colleague.id,
    status: 'OPEN',
  });
  expect(await dueToday()).toBe(before + 1);
  const reminders = await next('GET', '/crm-office/v1/office-reminders?size=50');
  expect(JSON.stringify(reminders.answer)).toContain(id);
});

it('keeps a task open until its subtasks are closed, and then for good', async () => {
  const { as, gateway } = openServices([registerOfficeTasks], [sales]);
  const call = as(sales);
  const book = gateway.part(taskBook);
  // Put straight into the book, because the route passes on no `subject`. The returned object is
  // the stored one, so `parent.revision` stays current throughout the test.
  const parent = book.add({ ownerUserId: sales.id, subject: 'customer 1', title: '准备投标' });
  const close = (task: OfficeTask, how = 'complete', body = {}) =>
    call('POST', `${path}/${task.id}/${how}`, once({ expectedRevision: task.revision, ...body }));

  const added = await call(
    'POST',
    `${path}/${parent.id}/subtasks`,
    once({ expectedParentRevision: parent.revision, title: '盖章' }),
  );
  const subtask = added.answer as OfficeTask;
  const below = once({ expectedParentRevision: subtask.revision, title: '再分' });
  // Subtasks go one level deep only.
  expect((await call('POST', `${path}/${subtask.id}/subtasks`, below)).status).toBe(409);
  expect((await close(parent)).status).toBe(409);
  expect((await close(subtask, 'cancel', { reason: ' ' })).status).toBe(400);
  // The refused cancellation changed nothing, so the revision in `subtask` still fits.
  expect((await close(subtask, 'cancel', { reason: '改用电子章' })).status).toBe(200);
  expect(book.openAbout('customer 1')).toBe(parent);
  expect((await close(parent)).status).toBe(200);
  expect(book.openAbout('customer 1')).toBeUndefined();
  // Built after the completion and therefore with the current revision, so the 409 comes from the
  // task being closed and not from an outdated number.
  const late = once({ expectedRevision: parent.revision, title: '改名' });
  expect((await call('PUT', `${path}/${parent.id}`, late)).status).toBe(409);
});
