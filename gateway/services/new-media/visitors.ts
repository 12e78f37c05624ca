import type { CommentLeadCapture } from '../../../src/api/agent/new-media/distribution';
import type {
  CommentLeadFollowup,
  CommentLeadWrite,
} from '../../../src/api/agent/new-media/comment-leads';
import { directory } from '../../core/directory';
import { invalid } from '../../core/error';
import { reaches } from '../../core/page-rights';
import { answerableFor, worksHere } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { digitsOf } from '../acquisition/intake-fields';
import { createIntakeLead } from '../acquisition/new-lead';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import type { StoredTask } from '../office-tasks/stored-task';
import { taskBook } from '../office-tasks/task-book';
import { mediaRoot, mediaWriters } from './media-access';
import { leadAnswer, planAnswer } from './media-answers';
import { entryOf, expectReachable, mediaBook } from './media-book';
import type { MediaDesk, StoredMediaLead } from './media-book';

const leads = `${mediaRoot}/comment-leads`;
const day = 24 * 60 * 60 * 1000;
const reached: unknown[] = ['BOOKED_NEXT', 'CONTACTED', 'NOT_NEEDED_NOW'];

/** People who asked below a work: who they are to the company, and who calls them */
export function registerMediaVisitors(gateway: Gateway): void {
  const book = gateway.part(mediaBook);
  gateway.part(taskBook).followers.push((...given) => goAlong(gateway, ...given));

  gateway.post<CommentLeadWrite, CommentLeadCapture>(
    leads,
    ({ body, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, body.planId);
      const { commenterDisplayName, intentLevel, plainEmail = '', plainMobile = '' } = body;
      expectBookable(body);
      const lead: StoredMediaLead = {
        ...assignedTo(gateway, user, body.assigneeName),
        at: gateway.clock.now(),
        commenterDisplayName,
        companyName: body.companyName ?? null,
        contact: plainMobile || plainEmail,
        followupNote: null,
        followupOutcome: 'PENDING',
        id: crypto.randomUUID(),
        intentLevel,
        intentSummary: body.commentText,
        officeTaskId: null,
        planId: plan.id,
        preferredContactWindow: body.preferredContactWindow ?? null,
        routingStatus: 'KEPT_IN_LEDGER',
      };
      // Noise and people without a number or address stay where they are.
      if (lead.contact && intentLevel !== 'INVALID_NOISE') {
        const { keeper, matter, routingStatus } = route(gateway, desk, user, { ...body, lead });
        lead.routingStatus = routingStatus;
        if (intentLevel === 'EXPLICIT_INTENT') {
          // Whoever has the known customer or lead calls: there stands the number.
          const keepers = keeper ? answerableFor(gateway, keeper, tenantId) : [];
          const ownerUserId =
            keepers.find((id) => reaches(gateway, id, '/office/tasks')) ??
            lead.assigneeUserId ??
            user.id;
          const task = callBack(gateway, user, { desk, lead, ownerUserId, subject: matter });
          lead.officeTaskId = task.id;
          // Whoever has it by now calls.
          lead.assigneeUserId = task.ownerUserId;
          lead.assigneeName = gateway.part(directory).nameOf(task.ownerUserId);
        }
      }
      desk.leads.unshift(lead);
      return leadAnswer(desk, lead);
    },
    mediaWriters,
  );

  gateway.post<CommentLeadFollowup, CommentLeadCapture>(
    `${leads}/:id/followup`,
    ({ body, params, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const lead = entryOf(desk.leads, params.id);
      const { assigneeName, followupNote = null, followupOutcome } = body;
      const { preferredContactWindow = null } = body;
      const tasks = gateway.part(taskBook);
      const task = tasks.find(lead.officeTaskId ?? '');
      const isOpen = task?.status === 'OPEN';
      const next =
        assigneeName && assigneeName !== lead.assigneeName
          ? assignedTo(gateway, user, assigneeName)
          : undefined;
      if (isOpen && next && !next.assigneeUserId && !reached.includes(followupOutcome)) {
        const text = `没有找到能接手任务的同事“${next.assigneeName}”，请核对姓名。`;
        throw invalid({ assigneeName: text }, text);
      }
      Object.assign(lead, { ...next, followupNote, followupOutcome, preferredContactWindow });
      // The form says “contacted” beforehand: whoever names a colleague has that one call.
      const caller = next?.assigneeUserId;
      const isPassedOn = caller && caller !== user.id;
      if (isOpen && !isPassedOn && isDone(gateway, desk, task)) tasks.complete(task);
      else if (isOpen && caller) tasks.handOver(task, user, caller);
      return leadAnswer(desk, lead);
    },
    mediaWriters,
  );
}

/** With the call goes the caller's lead: only there stands the number. */
function goAlong(
  gateway: Gateway,
  { id: taskId, ownerUserId: from, subject = '' }: StoredTask,
  user: GatewayUser,
  ownerUserId: string,
): void {
  if (!subject.startsWith('media-')) return;
  const book = gateway.part(leadBook);
  const stored = book.leads.get(subject.replace('media-lead ', ''));
  const isOwn = stored?.lead.ownerUserId === from;
  const isReadable = reaches(gateway, ownerUserId, '/sales/leads');
  if (stored && isOwn && isReadable && book.actionsOf(stored, user).transfer) {
    const reason = '随新媒体预约转交';
    book.handOver(stored, user, { action: 'TRANSFERRED', ownerUserId, reason, requestId: '' });
  }
  const { leads: visitors } = gateway.part(mediaBook).deskOf(user.tenantId ?? '');
  for (const visitor of visitors.filter(({ officeTaskId }) => officeTaskId === taskId)) {
    visitor.assigneeUserId = ownerUserId;
    visitor.assigneeName = gateway.part(directory).nameOf(ownerUserId);
  }
}

/** Everybody whom it asks to call was reached. */
function isDone(gateway: Gateway, { leads: visitors }: MediaDesk, task: StoredTask): boolean {
  const subtasks = gateway.part(taskBook).subtasksOf(task);
  return (
    subtasks.every(({ status }) => status !== 'OPEN') &&
    visitors
      .filter(({ officeTaskId }) => officeTaskId === task.id)
      .every(({ followupOutcome }) => reached.includes(followupOutcome))
  );
}

function expectBookable(body: CommentLeadWrite): void {
  const { contactPurposeConfirmed, intentLevel, plainEmail, plainMobile } = body;
  expectReachable(body);
  const reachable = Boolean(plainEmail || plainMobile);
  if (intentLevel === 'EXPLICIT_INTENT' && !reachable) {
    throw invalid({ plainMobile: '请填写联系方式。' }, '明确预约须留下手机号或电子邮箱。');
  }
  if (reachable && !contactPurposeConfirmed) {
    throw invalid(
      { contactPurposeConfirmed: '请先向客户确认。' },
      '请先向客户确认联系方式的用途，再登记手机号或邮箱。',
    );
  }
}

/** The colleague of this name who can open tasks, of several the user; others are only named. */
function assignedTo(gateway: Gateway, user: GatewayUser, name = user.name) {
  const members = gateway.part(directory).membersOf(user.tenantId ?? '');
  const named = members.filter(
    ({ displayName, userId }) => displayName === name && reaches(gateway, userId, '/office/tasks'),
  );
  const member = named.find(({ userId }) => userId === user.id) ?? named[0];
  return { assigneeName: name, assigneeUserId: member?.userId ?? null };
}

/** A known customer, a known lead, else a new one */
function route(
  gateway: Gateway,
  desk: MediaDesk,
  user: GatewayUser,
  visitor: CommentLeadWrite & { lead: StoredMediaLead },
): { keeper?: null | string; matter: string; routingStatus: string } {
  const { lead, plainEmail = '', plainMobile = '' } = visitor;
  const isTheirs = (value: string) =>
    (plainEmail !== '' && value === plainEmail) ||
    (plainMobile !== '' && digitsOf(value) === digitsOf(plainMobile));
  const { contacts, points } = gateway.part(contactBook);
  const customers = gateway.part(customerBook);
  for (const { contactId, value } of points.values()) {
    const customer = customers.customers.get(contacts.get(contactId)?.customerId ?? '');
    if (isTheirs(value) && customer?.tenantId === desk.tenantId) {
      return {
        keeper: customer.ownerUserId,
        matter: `media-customer ${customer.id}`,
        routingStatus: 'MATCHED_EXISTING_CUSTOMER',
      };
    }
  }
  const known = gateway
    .part(leadBook)
    .ofTenant(desk.tenantId)
    .find(
      ({ contactValues: { email, mobile }, control, lead: { status } }) =>
        !control.deleted && status !== 'DISQUALIFIED' && (isTheirs(email) || isTheirs(mobile)),
    );
  if (known) {
    return {
      keeper: known.lead.ownerUserId,
      matter: `media-lead ${known.lead.id}`,
      routingStatus: 'MATCHED_EXISTING_LEAD',
    };
  }
  const { accountName, platformName } = planAnswer(desk, entryOf(desk.plans, lead.planId));
  const name = lead.companyName || lead.commenterDisplayName;
  const made = createIntakeLead(gateway, user, {
    companyName: lead.companyName ?? '',
    contactName: lead.commenterDisplayName,
    email: plainEmail,
    intention: lead.intentSummary,
    mobile: plainMobile,
    name: `${name} · 新媒体咨询`,
    origin: {
      formCode: 'new-media',
      receivedAt: new Date(lead.at).toISOString(),
      sourceName: `${platformName} · ${accountName}`,
      submissionId: lead.id,
    },
    ownerUserId: lead.assigneeUserId ?? user.id,
    sourceNote: `${platformName} · ${accountName}`,
    sourceType: 'INBOUND_SUBMISSION',
  });
  return { matter: `media-lead ${made.lead.id}`, routingStatus: 'ROUTED_NEW_LEAD' };
}

/** The one open task about this person, brought up to date, or a new one */
function callBack(
  gateway: Gateway,
  user: GatewayUser,
  {
    desk,
    lead,
    ownerUserId,
    subject,
  }: { desk: MediaDesk; lead: StoredMediaLead; ownerUserId: string; subject: string },
): StoredTask {
  const tasks = gateway.part(taskBook);
  const who = [lead.commenterDisplayName, lead.companyName].filter(Boolean).join(' · ');
  const description = [
    lead.intentSummary,
    `方便联系时段：${lead.preferredContactWindow ?? '尽快联系'}`,
  ].join('\n');
  // A lead may have become a customer since, or a customer another one.
  const open =
    tasks.openAbout(subject) ??
    desk.leads
      .filter(({ contact }) => contact === lead.contact)
      .map(({ officeTaskId }) => tasks.find(officeTaskId ?? ''))
      .find((task) => task?.status === 'OPEN');
  if (open) {
    // What an earlier visitor wanted stays, and so does what its owner has noted.
    const whole = `${who}：${description}\n\n${open.description}`;
    tasks.change(open, { ...open, description: whole.slice(0, 4000) });
    if (!worksHere(gateway, { id: open.ownerUserId })) {
      tasks.handOver(open, user, ownerUserId);
      return open;
    }
    gateway.part(notificationBook).tell(user.id, [open.ownerUserId], {
      category: 'TASK',
      targetPath: `/office/tasks?taskId=${open.id}`,
      title: `${who}又有新媒体预约，请按任务中的时段联系`,
    });
    return open;
  }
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
