import type { EventReminder, ReminderPage, TaskReminder } from '../../../src/api/reminder-inboxes';
import { notFound } from '../../core/error';
import { pageOf } from '../../core/paging';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import { eventBook } from '../calendar/event-book';
import { taskBook } from '../office-tasks/task-book';

const day = 24 * 60 * 60 * 1000;

/** The task and event reminders follow from tasks and calendar; only their reading is kept. */
export function registerOfficeInboxes(gateway: Gateway): void {
  const events = gateway.part(eventBook);
  const tasks = gateway.part(taskBook);
  const readAt = new Map<string, string>();
  const now = () => gateway.clock.now();
  /** Everyone who takes part in an event has a reminder of their own; moved, it reminds anew. */
  const reminderOf = (user: GatewayUser, about: string, at: string, ahead = day) => {
    const id = seedId(`reminder ${about} ${at}`, Number(user.id));
    const createdAt = new Date(Date.parse(at) - ahead).toISOString();
    return { createdAt, id, readAt: readAt.get(id) };
  };

  const taskReminders = (user: GatewayUser): TaskReminder[] =>
    tasks.of(user.id).flatMap(({ dueAt, id, status, title }) => {
      if (status !== 'OPEN' || !dueAt || Date.parse(dueAt) >= now() + day) return [];
      const isLate = Date.parse(dueAt) < now();
      const kind = isLate ? 'OVERDUE' : 'DUE_SOON';
      // Late, it reminds anew: whoever read that it falls due may have forgotten it.
      const reminder = isLate
        ? reminderOf(user, `late ${id}`, dueAt, 0)
        : reminderOf(user, id, dueAt);
      return { ...reminder, dueAt, kind, taskId: id, title };
    });

  const eventReminders = (user: GatewayUser): EventReminder[] =>
    events
      .agendaOf(user)
      .filter(
        ({ startAt, status }) =>
          status === 'SCHEDULED' &&
          Date.parse(startAt) > now() &&
          Date.parse(startAt) < now() + day,
      )
      .map(({ endAt, id, ownerUserId, startAt, title }) => ({
        ...reminderOf(user, id, startAt),
        endAt,
        eventId: id,
        ownerUserId,
        startAt,
        title,
      }));

  function registerInbox<T extends EventReminder | TaskReminder>(
    name: string,
    page: string,
    remindersOf: (user: GatewayUser) => T[],
  ) {
    const path = `/crm-office/v1/${name}`;
    const options = { pages: [page] };
    const writing = { ...options, buttons: ['CRM_REMINDER_ACK'] };
    const unreadOf = (user: GatewayUser) => remindersOf(user).filter((entry) => !entry.readAt);

    gateway.get<never, ReminderPage<T>>(
      path,
      ({ query, user }) => {
        const unread = unreadOf(user);
        const wanted = query.get('unreadOnly') === 'true' ? unread : remindersOf(user);
        return { ...pageOf(wanted, query, 0), unreadCount: unread.length };
      },
      options,
    );
    gateway.get(`${path}/unread-count`, ({ user }) => ({ count: unreadOf(user).length }), options);
    gateway.post(
      `${path}/read-all`,
      ({ user }) => {
        const unread = unreadOf(user);
        for (const { id } of unread) readAt.set(id, gateway.clock.iso());
        return { marked: unread.length };
      },
      writing,
    );
    gateway.post(
      `${path}/:id/read`,
      ({ params, user }) => {
        const reminder = remindersOf(user).find((entry) => entry.id === params.id);
        if (!reminder) throw notFound();
        readAt.set(reminder.id, reminder.readAt ?? gateway.clock.iso());
      },
      writing,
    );
  }

  registerInbox('office-reminders', '/office/reminders', taskReminders);
  registerInbox('office-event-reminders', '/office/event-reminders', eventReminders);
}
