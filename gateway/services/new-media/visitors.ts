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
import { createIntakeLead } from '../acquisition/new-lead';
import { contactBook } from '../customers/contact-book';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { taskBook } from '../office-tasks/task-book';
import { callBacks, reached } from './call-backs';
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
        const { keeper, matter, record, routingStatus } = route(gateway, desk, user, {
          ...body,
          lead,
        });
        lead.routingStatus = routingStatus;
        if (intentLevel === 'EXPLICIT_INTENT') {
          // Whoever has the known customer or lead calls: there stands the number.
          const keepers = keeper ? answerableFor(gateway, keeper, tenantId) : [];
          const caller = keepers.find((id) => reaches(gateway, id, '/office/tasks'));
          const task = calls.ask(user, lead, {
            ownerUserId: caller ?? lead.assigneeUserId ?? user.id,
            // Whoever else has to call may not open it.
            record: caller || !keeper ? record : undefined,
            subject: matter,
          });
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
      if (isOpen && !isPassedOn && calls.isDone(task, user)) tasks.complete(task, user);
      else if (isOpen && caller) tasks.handOver(task, user, caller);
      return leadAnswer(desk, lead);
    },
    mediaWriters,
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
): { keeper?: null | string; matter: string; record: string; routingStatus: string } {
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
        record: `客户“${customer.name}”`,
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
      record: `线索“${known.lead.name}”`,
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
  return {
    matter: `media-lead ${made.lead.id}`,
    record: `线索“${made.lead.name}”`,
    routingStatus: 'ROUTED_NEW_LEAD',
  };
}
