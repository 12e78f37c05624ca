/*
 * Records people who commented on a published work and connects them with the company's customers,
 * leads and tasks. A capture is checked, assigned to a colleague and, if it has contact details
 * and is not noise, matched to a customer, then to a lead, or else made into a new lead. An
 * explicit booking leads to a call-back task; weaker interest only notifies those who answer for
 * the known record. A follow-up later updates the same capture and completes its task or hands it
 * over.
 */
import type { CommentLeadCapture } from '../../../src/api/agent/new-media/distribution';
import type {
  CommentLeadFollowup,
  CommentLeadWrite,
} from '../../../src/api/agent/new-media/comment-leads';
import { directory } from '../../core/directory';
import { invalid } from '../../core/error';
import { reaches } from '../../core/page-rights';
import { answerableFor } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { digitsOf } from '../acquisition/intake-fields';
import { createIntakeLead, noteOrigin } from '../acquisition/new-lead';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { notificationBook } from '../notifications';
import { taskBook } from '../office-tasks/task-book';
import { callBacks, reached } from './call-backs';
import { reportVisitor } from './linked-campaign';
import type { KnownVisitor } from './linked-campaign';
import { mediaRoot, mediaWriters } from './media-access';
import { leadAnswer, planAnswer } from './media-answers';
import { entryOf, expectReachable, mediaBook } from './media-book';
import type { MediaDesk, StoredMediaLead } from './media-book';

const leads = `${mediaRoot}/comment-leads`;

/** People who asked below a work: who they are to the company, and what came of it */
export function registerMediaVisitors(gateway: Gateway): void {
  const book = gateway.part(mediaBook);
  const calls = gateway.part(callBacks);

  gateway.post<CommentLeadWrite, CommentLeadCapture>(
    leads,
    ({ body, tenantId, user }) => {
      const desk = book.deskOf(tenantId);
      const plan = entryOf(desk.plans, body.planId);
      const { commenterDisplayName, intentLevel, plainEmail = '', plainMobile = '' } = body;
      // Has to precede the routing below, which may create a lead, a task or a notification that a
      // later refusal would not take back.
      expectBookable(body);
      // Starts as pending and kept in the ledger; the branch below overwrites the routing. The
      // contact field holds one value, the mobile number if both were given, whereas the matching
      // still sees both.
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
        // The body goes along because the capture itself does not keep the mobile number and the
        // email apart.
        const known = route(gateway, desk, user, { ...body, lead });
        const { id, keeper, kind, name, routingStatus } = known;
        const contact = { email: plainEmail, mobile: plainMobile };
        reportVisitor(gateway, plan, { contact, lead }, known);
        const record = `${kind === 'lead' ? '线索' : '客户'}“${name}”`;
        // A lead just made by route comes without a keeper, so this list is empty for it and the
        // assigned colleague stays in charge.
        const keepers = keeper ? answerableFor(gateway, keeper, tenantId) : [];
        lead.routingStatus = routingStatus;
        if (intentLevel === 'EXPLICIT_INTENT') {
          // Whoever has the known customer or lead calls: there stands the number.
          const caller = keepers.find((userId) => reaches(gateway, userId, '/office/tasks'));
          // The first of the keepers who can open the task page gets the call. Failing that it
          // goes to the colleague named in the form, then to the user. If a keeper exists but none
          // of these people can open tasks, the task goes out without the record's name.
          const task = calls.ask(user, lead, {
            ownerUserId: caller ?? lead.assigneeUserId ?? user.id,
            // Whoever else has to call may not open it.
            record: caller || !keeper ? record : undefined,
            subject: `media-${kind} ${id}`,
          });
          lead.officeTaskId = task.id;
          // Whoever has it by now calls.
          lead.assigneeUserId = task.ownerUserId;
          // The name has to follow the task: if the form named one colleague and the task went to
          // a keeper, the capture would otherwise show a name and an id of two different people.
          lead.assigneeName = gateway.part(directory).nameOf(task.ownerUserId);
        } else {
          // No task here, and the assignee stays as entered. The kind plus an s forms the path,
          // giving /sales/leads or /sales/customers, and the summary is cut to 100 characters.
          gateway.part(notificationBook).tell(user.id, keepers, {
            category: 'TASK',
            targetPath: `/sales/${kind}s?entityId=${id}`,
            title: `${record}在新媒体上咨询：${lead.intentSummary.slice(0, 100)}`,
          });
        }
      }
      // Added last, once routing and assignee are settled, and at the front so that the newest
      // comes first.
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
      // Note and contact window fall back to null, so a form that leaves them out clears the
      // stored ones. An omitted assignee, by contrast, changes nothing.
      const { assigneeName, followupNote = null, followupOutcome } = body;
      const { preferredContactWindow = null } = body;
      const tasks = gateway.part(taskBook);
      const task = tasks.find(lead.officeTaskId ?? '');
      const isOpen = task?.status === 'OPEN';
      // Stays undefined if the name is missing or unchanged. Spreading undefined adds no fields,
      // so the stored assignee and id remain.
      const next =
        assigneeName && assigneeName !== lead.assigneeName
          ? assignedTo(gateway, user, assigneeName)
          : undefined;
      // An open task needs an owner with an account, so a name that matches nobody is refused
      // before the capture changes. With an outcome listed in reached the name is accepted, and is
      // then kept without an id.
      if (isOpen && next && !next.assigneeUserId && !reached.includes(followupOutcome)) {
        const text = `没有找到能接手任务的同事“${next.assigneeName}”，请核对姓名。`;
        throw invalid({ assigneeName: text }, text);
      }
      Object.assign(lead, { ...next, followupNote, followupOutcome, preferredContactWindow });
      // The form says “contacted” beforehand: whoever names a colleague has that one call.
      const caller = next?.assigneeUserId;
      const isPassedOn = caller && caller !== user.id;
      // A task passed to someone else is handed over and stays open, whatever the outcome says.
      // Otherwise it is completed if isDone agrees. If not, it moves only when the user has taken
      // it over by name; without a new name it stays where it is.
      if (isOpen && !isPassedOn && calls.isDone(task, user)) tasks.complete(task, user);
      else if (isOpen && caller) tasks.handOver(task, user, caller);
      return leadAnswer(desk, lead);
    },
    mediaWriters,
  );
}

/**
 * An explicit booking needs a number or an address, or nobody could call back. Other levels may
 * come without one, but once contact details are given, their purpose has to be confirmed at every
 * level, noise included.
 */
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
  // A colleague of the right name who cannot open tasks counts as not found, because a task would
  // be out of reach for them.
  const named = members.filter(
    ({ displayName, userId }) => displayName === name && reaches(gateway, userId, '/office/tasks'),
  );
  // Among namesakes the user comes first, so entering one's own name does not assign the capture
  // to another person.
  const member = named.find(({ userId }) => userId === user.id) ?? named[0];
  return { assigneeName: name, assigneeUserId: member?.userId ?? null };
}

/** A known customer, a known lead, else a new one */
function route(
  gateway: Gateway,
  desk: MediaDesk,
  user: GatewayUser,
  visitor: CommentLeadWrite & { lead: StoredMediaLead },
): KnownVisitor {
  // Runs through three steps and stops at the first hit. The order keeps a visitor who is already
  // a customer from being entered as a lead as well.
  const { lead, plainEmail = '', plainMobile = '' } = visitor;
  // An email must be identical, letter case included, while numbers are compared by what digitsOf
  // leaves of them. The checks for an empty value keep a visitor without an email from matching
  // every record whose email is blank.
  const isTheirs = (value: string) =>
    (plainEmail !== '' && value === plainEmail) ||
    (plainMobile !== '' && digitsOf(value) === digitsOf(plainMobile));
  const { contacts, points } = gateway.part(contactBook);
  const customers = gateway.part(customerBook);
  // The contact points are not split by tenant, so each one is followed through its contact to the
  // customer, whose tenant then decides. The first match ends the search.
  for (const { contactId, value } of points.values()) {
    const customer = customers.customers.get(contacts.get(contactId)?.customerId ?? '');
    if (isTheirs(value) && customer?.tenantId === desk.tenantId) {
      const { id, name, ownerUserId: keeper } = customer;
      return { id, keeper, kind: 'customer', name, routingStatus: 'MATCHED_EXISTING_CUSTOMER' };
    }
  }
  // Deleted and disqualified leads are passed over. Somebody who matches just such a lead gets a
  // new one.
  const known = gateway
    .part(leadBook)
    .ofTenant(desk.tenantId)
    .find(
      ({ contactValues: { email, mobile }, control, lead: { status } }) =>
        !control.deleted && status !== 'DISQUALIFIED' && (isTheirs(email) || isTheirs(mobile)),
    );
  const { accountName, platformName } = planAnswer(desk, entryOf(desk.plans, lead.planId));
  const sourceName = `${platformName} · ${accountName}`;
  const receivedAt = new Date(lead.at).toISOString();
  // The capture's id serves as the submission id, which ties the lead's origin back to this
  // comment.
  const origin = { formCode: 'new-media', receivedAt, sourceName, submissionId: lead.id };
  if (known) {
    const { id, name, ownerUserId: keeper } = known.lead;
    noteOrigin(gateway, id, origin);
    return { id, keeper, kind: 'lead', name, routingStatus: 'MATCHED_EXISTING_LEAD' };
  }
  // Uses || and not ??, so that an empty company name gives way to the commenter's name too.
  const name = lead.companyName || lead.commenterDisplayName;
  const made = createIntakeLead(gateway, user, {
    companyName: lead.companyName ?? '',
    contactName: lead.commenterDisplayName,
    email: plainEmail,
    intention: lead.intentSummary,
    mobile: plainMobile,
    name: `${name} · 新媒体咨询`,
    origin,
    ownerUserId: lead.assigneeUserId ?? user.id,
    sourceNote: sourceName,
    sourceType: 'INBOUND_SUBMISSION',
  });
  // No keeper is returned, which tells the caller that nobody was in charge before.
  const { id } = made.lead;
  return { id, kind: 'lead', name: made.lead.name, routingStatus: 'ROUTED_NEW_LEAD' };
}
