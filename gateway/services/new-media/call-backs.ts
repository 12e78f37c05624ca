import { directory } from '../../core/directory';
import { reaches } from '../../core/page-rights';
import { worksHere } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import type { StoredTask } from '../office-tasks/stored-task';
import { taskBook } from '../office-tasks/task-book';
import { successions } from '../successions';
import { mediaBook } from './media-book';
import type { StoredMediaLead } from './media-book';

const day = 24 * 60 * 60 * 1000;

/** The outcomes after which nobody has to call any more */
export const reached: readonly unknown[] = ['BOOKED_NEXT', 'CONTACTED', 'NOT_NEEDED_NOW'];

/** The tasks to call visitors back, one for each person */
export function callBacks(gateway: Gateway) {
  const book = gateway.part(mediaBook);
  const tasks = gateway.part(taskBook);
  const visitorsOf = ({ tenantId }: GatewayUser) => book.deskOf(tenantId ?? '').leads;
  tasks.completions.push(noteCall);
  tasks.followers.push(goAlong);
  gateway.part(successions).push(passOn);

  return { ask, isDone };

  /** The open task about this person, brought up to date, or a new one */
  function ask(
    user: GatewayUser,
    lead: StoredMediaLead,
    { ownerUserId, record, subject }: { ownerUserId: string; record?: string; subject: string },
  ): StoredTask {
    const who = [lead.commenterDisplayName, lead.companyName].filter(Boolean).join(' · ');
    const description = [
      lead.intentSummary,
      `方便联系时段：${lead.preferredContactWindow ?? '尽快联系'}`,
      ...(record ? [`联系方式见${record}`] : []),
    ].join('\n');
    // A lead may have become a customer since, or a customer another one.
    const open =
      tasks.openAbout(subject) ??
      visitorsOf(user)
        .filter(({ contact }) => contact === lead.contact)
        .map(({ officeTaskId }) => tasks.find(officeTaskId ?? ''))
        .find((task) => task?.status === 'OPEN');
    if (!open) {
      const task = tasks.add({
        description,
        dueAt: new Date(lead.at + day).toISOString(),
        ownerUserId: user.id,
        priority: 'HIGH',
        subject,
        title: `联系新媒体预约客户：${who}`,
      });
      if (ownerUserId !== user.id) tasks.handOver(task, user, ownerUserId);
      return task;
    }
    // What an earlier visitor wanted stays, and so does what its owner has noted.
    const whole = `${who}：${description}\n\n${open.description}`;
    tasks.change(open, { ...open, description: whole.slice(0, 4000) });
    if (worksHere(gateway, { id: open.ownerUserId })) {
      gateway.part(notificationBook).tell(user.id, [open.ownerUserId], {
        category: 'TASK',
        targetPath: `/office/tasks?taskId=${open.id}`,
        title: `${who}又有新媒体预约，请按任务中的时段联系`,
      });
    } else tasks.handOver(open, user, ownerUserId);
    return open;
  }

  /** Everybody whom it asks to call was reached. */
  function isDone(task: StoredTask, user: GatewayUser): boolean {
    return (
      tasks.subtasksOf(task).every(({ status }) => status !== 'OPEN') &&
      visitorsOf(user)
        .filter(({ officeTaskId }) => officeTaskId === task.id)
        .every(({ followupOutcome }) => reached.includes(followupOutcome))
    );
  }

  /** Whoever has done the task has called, and may not be able to say so in the workbench. */
  function noteCall({ id }: StoredTask, user: GatewayUser): void {
    for (const visitor of visitorsOf(user)) {
      const waits = ['PENDING', 'REASSIGNED'].includes(visitor.followupOutcome);
      if (visitor.officeTaskId === id && waits) visitor.followupOutcome = 'CONTACTED';
    }
  }

  /** Whoever has the record by now calls: nobody else can look up the number. */
  function passOn(recordId: string, from: string, to: string): void {
    const former = gateway.users.find(({ id }) => id === from);
    if (!former || !reaches(gateway, to, '/office/tasks')) return;
    const leads = gateway.part(customerBook).customers.get(recordId)?.sources ?? [];
    const subjects = [
      ...[`media-customer ${recordId}`, `media-lead ${recordId}`],
      ...leads.map(({ leadId }) => `media-lead ${leadId}`),
    ];
    for (const task of subjects.map(tasks.openAbout)) {
      if (task?.ownerUserId === from) tasks.handOver(task, former, to);
    }
  }

  /** With the call goes the caller's lead: only there stands the number. */
  function goAlong(task: StoredTask, user: GatewayUser, ownerUserId: string): void {
    const { id, ownerUserId: from, subject = '' } = task;
    if (!subject.startsWith('media-')) return;
    const leads = gateway.part(leadBook);
    const stored = leads.leads.get(subject.replace('media-lead ', ''));
    const isOwn = stored?.lead.ownerUserId === from;
    const isReadable = reaches(gateway, ownerUserId, '/sales/leads');
    if (stored && isOwn && isReadable && leads.actionsOf(stored, user).transfer) {
      const reason = '随新媒体预约转交';
      leads.handOver(stored, user, { action: 'TRANSFERRED', ownerUserId, reason, requestId: '' });
    }
    for (const visitor of visitorsOf(user).filter(({ officeTaskId }) => officeTaskId === id)) {
      visitor.assigneeUserId = ownerUserId;
      visitor.assigneeName = gateway.part(directory).nameOf(ownerUserId);
    }
  }
}
