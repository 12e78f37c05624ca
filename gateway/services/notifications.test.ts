/*
 * Checks the notifications from two sides. The first two tests run the notification routes alone:
 * a batch command must spare what arrived after its list was read, and a switched-off category
 * must stay out of the inbox. The table behind them runs on a gateway with all services. Each row
 * takes one business step as one user, then looks at the newest notification of the user who
 * should hear of it. Steps mostly go through requests, while books fetched from the gateway supply
 * the records, ids and revisions those requests need.
 */
import { describe, expect, it } from 'vitest';

import type { NotificationPreference, SiteNotificationPage } from '../../src/api/notifications';
import type { OfficeEvent } from '../../src/api/office/events';
import type { ContentRecord } from '../../src/api/office/office-content';
import { allServices } from '../all-services';
import { staff } from '../core/people';
import { seedId } from '../core/seed';
import type { GatewayUser } from '../core/types';
import { openServices } from '../testing';
import { eventBook } from './calendar/event-book';
import { campaignBook } from './campaigns/campaign-book';
import { conversationBook } from './conversations/conversation-book';
import { conversationSample } from './conversations/conversation-seed';
import { leadBook } from './leads/lead-book';
import { notificationBook, registerNotifications } from './notifications';
import { taskBook } from './office-tasks/task-book';
import { projectBook } from './projects/project-book';

const path = '/crm-office/v1/notifications';

// The cutoff comes from the first read, the new notification is added after it, and only then is
// the batch archived. With any other order the test would no longer show that a late arrival
// survives.
it('leaves what arrived after a batch was read untouched', async () => {
  const { as, gateway } = openServices([registerNotifications]);
  const call = as(staff.sales);
  const read = async () => (await call('GET', `${path}?page=0`)).answer as SiteNotificationPage;
  const batch = await read();
  // Eight samples reach this user, two from the platform and six from the enterprise. Three of
  // them start as read, which leaves 5.
  expect(batch.unreadCount).toBe(5);

  // This is the same book the routes use, so what is put in here shows up in the next GET.
  const { notify } = gateway.part(notificationBook);
  notify(staff.sales.id, { category: 'MENTION', targetPath: '/sales/follow-ups', title: '新的' });
  const { cutoff, cutoffSequence } = batch;
  await call('POST', `${path}/state`, { cutoff, cutoffSequence, state: 'ARCHIVED' });
  // The total is 1 and not 4, because the batch archives the samples that were already read as
  // well, and archived ones leave the list.
  expect(await read()).toMatchObject({ items: [{ title: '新的' }], total: 1, unreadCount: 1 });
});

it('keeps away what was switched off, save what is necessary', async () => {
  const { as, gateway } = openServices([registerNotifications]);
  const call = as(staff.sales);
  const preferences = (await call('GET', `${path}/preferences`)).answer as NotificationPreference[];
  // Sends the revision the caller believes to be current; every preference starts at 1.
  const change = (category: string, expectedRevision: number) =>
    call('PUT', `${path}/preferences/${category}`, { enabled: false, expectedRevision });
  expect(preferences).toHaveLength(5);
  // Revision 1 is current here, so the 400 comes from the category itself: necessary ones are
  // refused before the revision is compared.
  expect((await change('SECURITY', 1)).status).toBe(400);
  expect((await change('MENTION', 1)).status).toBe(200);
  // The change before raised the revision from 1 to 2, so repeating the same request is now out of
  // date.
  expect((await change('MENTION', 1)).status).toBe(409);

  const { notify } = gateway.part(notificationBook);
  const mention = { category: 'MENTION', targetPath: '/', title: '提及' } as const;
  // An undefined answer means that nothing was stored, not merely that the entry is hidden from
  // the list.
  expect(notify(staff.sales.id, mention)).toBeUndefined();
});

// All rows share one gateway, so their effects add up in the order of the table. A row should
// therefore pick records that earlier rows have not used up, and can count only on the newest
// notification being its own.
describe('whoever is concerned is told at once, with a way to the very record', () => {
  const { colleague, everything, hrManager, manager, sales, tenantAdmin } = staff;
  const { as, gateway } = openServices(allServices);

  /** The answer of a step that has to succeed */
  async function send<T>(by: GatewayUser, method: string, path: string, body: object): Promise<T> {
    // A fresh requestId goes with each call, so no two steps share one.
    const sent = { ...body, requestId: crypto.randomUUID() };
    const { answer, status } = await as(by)(method, path, sent);
    // The answer serves as the failure message, so a refused step shows its reason and not just a
    // status number.
    expect(status, JSON.stringify(answer)).toBeLessThan(300);
    return answer as T;
  }

  const events = '/crm-office/v1/office-events';
  // One hour on the given day of March 2027: '02' runs from 01:00 to 02:00 UTC. The rows use
  // different days, so no two of their events fall together.
  const times = (day: string) => ({
    endAt: `2027-03-${day}T02:00:00Z`,
    startAt: `2027-03-${day}T01:00:00Z`,
  });
  // Creates an event as the manager and invites sales in a second request. The invitation is what
  // the first row waits for, and the later ones build on it.
  async function shareEvent(day: string): Promise<OfficeEvent> {
    const event = await send<OfficeEvent>(manager, 'POST', events, {
      ...times(day),
      title: '评审',
    });
    const sharing = { expectedRevision: event.revision, participantUserIds: [sales.id] };
    await send(manager, 'PUT', `${events}/${event.id}/sharing`, sharing);
    // Sharing raises the event's revision by one, but the object at hand dates from before.
    // Without the correction the following change, cancellation or response would send an outdated
    // revision.
    return { ...event, revision: event.revision + 1 };
  }

  const documents = '/crm-office/v1/office-content/documents';
  // Creates a daily report and hands it in at once, with the manager as its only recipient. The
  // answer is that of the submission, so its version is the one a review or comment has to expect.
  // Callers pass a different businessDate each time.
  async function submitReport(businessDate: string): Promise<ContentRecord> {
    const report = await send<ContentRecord>(sales, 'POST', `${documents}/REPORT`, {
      businessDate,
      content: '完成回访',
      nextPlan: '',
      periodType: 'DAILY',
      recipients: [manager.id],
      references: [],
      title: '日报',
    });
    // A document just created stands at version 1.
    return send(sales, 'POST', `${documents}/${report.id}/submit`, { expectedVersion: 1 });
  }

  const leaves = '/crm-hr/v1/hr/records';
  // Files a leave request and submits it to the HR manager. Only the id is returned; the record is
  // at version 2 by then, as the row that rejects one shows.
  async function submitLeave(day: string): Promise<string> {
    const data = {
      endsAt: `${day}T09:00:00Z`,
      leaveType: 'PERSONAL',
      reason: '家事',
      startsAt: `${day}T01:00:00Z`,
    };
    const leave = { data, kind: 'LEAVE', title: '请假申请' };
    const { id } = await send<{ id: string }>(sales, 'POST', leaves, leave);
    const reviewer = { expectedVersion: 1, reviewerUserId: hrManager.id };
    await send(sales, 'POST', `${leaves}/${id}/actions/SUBMIT`, reviewer);
    return id;
  }

  // Looks for a lead instead of naming one: it must belong to `from`, where null stands for no
  // owner yet, and `by` must be permitted the action on it. This keeps the rows independent of
  // particular samples.
  async function giveLead(
    by: GatewayUser,
    action: 'ASSIGN' | 'TRANSFER',
    from: null | string,
    ownerUserId: string,
  ): Promise<string> {
    const leads = gateway.part(leadBook);
    const stored = leads
      .ofTenant(by.tenantId)
      .find(
        (one) =>
          one.lead.ownerUserId === from &&
          leads.actionsOf(one, by)[action === 'ASSIGN' ? 'assign' : 'transfer'],
      );
    // The time of the last change acts as the lead's version and is sent back as
    // expectedUpdatedAt.
    const { id = '', updatedAt } = stored?.lead ?? {};
    const body = { action, expectedUpdatedAt: updatedAt, ownerUserId, reason: '华东区域调整' };
    await send(by, 'POST', `/crm-api/v1/leads/${id}/workflow-action`, body);
    return id;
  }

  /** Each answers what the address has to name. */
  const news: {
    /**
     * The one who acts. The notification must not turn up as the newest in this user's own inbox.
     */
    by: GatewayUser;
    /**
     * A part of the expected title, cut short where the rest depends on which record a step finds.
     */
    says: string;
    /**
     * Carries out the deed and resolves to the id of the record, which the target path must
     * contain.
     */
    step: () => Promise<string>;
    told: GatewayUser;
    what: string;
  }[] = [
    {
      by: manager,
      says: '邀请您参加日程“评审”',
      step: async () => (await shareEvent('01')).id,
      told: sales,
      what: 'an invitation',
    },
    {
      by: manager,
      says: '请重新确认',
      async step() {
        const { id, revision } = await shareEvent('02');
        // The event shared for the 2nd moves to the 3rd. It is the changed time that makes a new
        // confirmation necessary.
        const moved = { ...times('03'), expectedRevision: revision, title: '评审' };
        await send(manager, 'PUT', `${events}/${id}`, moved);
        return id;
      },
      told: sales,
      what: 'an event that moves',
    },
    {
      by: manager,
      says: '日程“评审”已取消：改期',
      async step() {
        const { id, revision } = await shareEvent('04');
        // The reason reappears at the end of the title, after the colon.
        const reason = { expectedRevision: revision, reason: '改期' };
        await send(manager, 'POST', `${events}/${id}/cancel`, reason);
        return id;
      },
      told: sales,
      what: 'an event that is called off',
    },
    {
      by: sales,
      says: '已接受日程“评审”',
      async step() {
        const { id, revision } = await shareEvent('05');
        // A response is checked against two revisions, that of the event and that of the
        // invitation. The second one and the invitation's id are read from the event book as sales
        // sees it.
        const { participation } = gateway.part(eventBook).sharedWith(id, sales);
        await send(sales, 'POST', `${events}/shared/${id}/response`, {
          decision: 'ACCEPTED',
          expectedEventRevision: revision,
          expectedResponseRevision: participation.responseRevision,
          invitationId: participation.invitationId,
        });
        return id;
      },
      told: manager,
      what: 'the answer to an invitation',
    },
    {
      by: sales,
      says: '提交了员工报告',
      step: async () => (await submitReport('2026-12-14')).id,
      told: manager,
      what: 'a report to review',
    },
    {
      by: manager,
      says: '已批阅您的员工报告：日报',
      async step() {
        const { id, version } = await submitReport('2026-12-15');
        // The version is taken from the submission's answer, since submitting has already moved
        // the document on.
        const review = { comment: '同意', expectedVersion: version };
        await send(manager, 'POST', `${documents}/${id}/review`, review);
        return id;
      },
      told: sales,
      what: 'a report that is reviewed',
    },
    {
      by: manager,
      says: '何静怡评论了“日报”',
      async step() {
        const { id, version } = await submitReport('2026-12-16');
        // A comment leaves the status alone. The author is told because the owner is among those
        // concerned, whoever else has joined the talk.
        const comment = { comment: '附上现场照片', expectedVersion: version };
        await send(manager, 'POST', `${documents}/${id}/comment`, comment);
        return id;
      },
      told: sales,
      what: 'a report that is talked about',
    },
    {
      by: manager,
      says: '任务“整理名单”已分配给您',
      async step() {
        // The task is put straight into the book; only the delegation goes through a request.
        const { id, revision } = gateway
          .part(taskBook)
          .add({ ownerUserId: manager.id, title: '整理名单' });
        const body = { expectedRevision: revision, targetUserId: sales.id };
        await send(manager, 'POST', `/crm-office/v1/office-tasks/${id}/delegate`, body);
        return id;
      },
      told: sales,
      what: 'a task that is passed on',
    },
    {
      by: manager,
      says: '的任务“选址”已分配给您',
      async step() {
        // The project must be active and have the colleague among its members, as the task is
        // assigned to that person.
        const project = gateway
          .part(projectBook)
          .of(manager)
          .find(
            ({ members, status }) =>
              status === 'ACTIVE' && members.some(({ userId }) => userId === colleague.id),
          );
        const given = {
          assigneeUserId: colleague.id,
          dependencies: [],
          description: '',
          dueAt: null,
          expectedProjectVersion: project?.version,
          priority: 'NORMAL',
          reminderHours: 0,
          startAt: null,
          title: '选址',
        };
        const path = `/crm-project/v1/projects/${project?.id}/tasks`;
        // The answer wraps the new task, and its id is what the address has to name, not that of
        // the project.
        return (await send<{ task: { id: string } }>(manager, 'POST', path, given)).task.id;
      },
      told: colleague,
      what: 'a project task that is given',
    },
    {
      by: manager,
      says: '何静怡评论了任务“',
      async step() {
        // Projects are flattened into pairs of project and task, because the request names the
        // task but must carry the version of the project around it.
        const found = gateway
          .part(projectBook)
          .of(manager)
          .filter(({ status }) => status === 'ACTIVE')
          .flatMap((project) => project.tasks.map((task) => ({ project, task })))
          .find(({ task }) => task.assigneeUserId === colleague.id && task.status === 'TODO');
        const comment = { content: '尺寸有变', expectedProjectVersion: found?.project.version };
        const path = `/crm-project/v1/projects/tasks/${found?.task.id}/comments`;
        await send(manager, 'POST', path, comment);
        return found?.task.id ?? '';
      },
      told: colleague,
      what: 'a project task that is talked about',
    },
    {
      by: manager,
      says: '移交给您',
      async step() {
        const project = gateway
          .part(projectBook)
          .of(manager)
          .find(({ members }) => {
            // Gives undefined for someone who is not a member. The condition below thus wants the
            // manager as owner and sales as a member in whatever role, so that the project can
            // pass between them.
            const roleOf = ({ id }: GatewayUser) =>
              members.find(({ userId }) => userId === id)?.role;
            return roleOf(manager) === 'OWNER' && roleOf(sales);
          });
        const body = {
          expectedVersion: project?.version,
          reason: '交接',
          targetUserId: sales.id,
        };
        await send(
          manager,
          'POST',
          `/crm-project/v1/projects/${project?.id}/actions/TRANSFER`,
          body,
        );
        return project?.id ?? '';
      },
      told: sales,
      what: 'a project that is handed over',
    },
    {
      by: sales,
      says: '林若溪将线索“',
      // The owner hands over a lead of his own, so `by` and the previous owner are the same user.
      step: () => giveLead(sales, 'TRANSFER', sales.id, colleague.id),
      told: colleague,
      what: 'a lead that is handed over',
    },
    {
      by: tenantAdmin,
      says: '分配给您',
      // Null picks a lead nobody owns, the only difference from a transfer that the title has to
      // reflect.
      step: () => giveLead(tenantAdmin, 'ASSIGN', null, sales.id),
      told: sales,
      what: 'a lead that gets its first owner',
    },
    {
      by: tenantAdmin,
      says: '周明哲将线索“',
      async step() {
        const campaigns = gateway.part(campaignBook);
        const campaign = campaigns
          .ofTenant(sales.tenantId)
          .find((one) => one.campaign.ownerUserId === sales.id);
        // Without this check a missing campaign would surface later as a less telling error.
        if (!campaign) throw new Error('No campaign to sign up for');
        const { submission } = campaigns.signUp(campaign, {
          company: '',
          contact: { email: '', mobile: '13861204477' },
          fullName: '顾文彬',
          remark: '',
          submissionKey: 'gu',
        });
        // Read before the request, as the decision must name the state of the submission it was
        // based on.
        const { id, updatedAt: expectedUpdatedAt } = submission;
        const decision = { action: 'CREATE', expectedUpdatedAt, reason: '已核实' };
        const path = `/crm-api/v1/marketing-submission-records/${id}/resolve`;
        await send(tenantAdmin, 'POST', path, decision);
        // Filled in on the same object while the request is resolved. Should it stay empty, 'none'
        // makes the address check fail, whereas an empty string would be contained in any address.
        return submission.leadId ?? 'none';
      },
      told: sales,
      what: 'a lead that was made of a sign-up',
    },
    {
      by: everything,
      says: '分配给您',
      async step() {
        const id = conversationSample(0);
        const path = `/crm-channel/v1/conversations/${id}/communication`;
        // The revision comes from the book, because earlier steps may have changed the
        // conversation.
        const { revision: expectedRevision } =
          gateway.part(conversationBook).conversations.get(id) ?? {};
        const assignment = { action: 'ASSIGN', agentId: manager.id, expectedRevision };
        await send(everything, 'POST', path, { ...assignment, reason: '按区域接待' });
        return id;
      },
      told: manager,
      what: 'a conversation that is to be answered',
    },
    {
      by: sales,
      says: '林若溪的请假申请待您审核',
      step: () => submitLeave('2027-01-11'),
      told: hrManager,
      what: 'a leave to review',
    },
    {
      by: hrManager,
      says: '林若溪的请假申请已驳回',
      async step() {
        const id = await submitLeave('2027-01-12');
        // Creating gave version 1 and submitting made it 2, so the decision must expect 2.
        const decision = { expectedVersion: 2, reason: '当天盘点' };
        await send(hrManager, 'POST', `${leaves}/${id}/actions/REJECT`, decision);
        return id;
      },
      told: sales,
      what: 'a leave that is reviewed',
    },
    {
      by: tenantAdmin,
      says: '已撤销您的销售知识“停产检修窗口前两周锁定交期”：工期已变',
      async step() {
        const id = seedId('sales-knowledge', 1);
        const path = `/crm-agent/v1/intelligence/knowledge/${id}/review`;
        // The sample entry stands at revision 3, and the note ends up behind the colon of the
        // title.
        const review = { action: 'REVOKE', expectedRevision: 3, note: '工期已变' };
        await send(tenantAdmin, 'POST', path, review);
        return id;
      },
      told: sales,
      what: 'sales knowledge that is reviewed',
    },
  ];

  it.each(news)('$what', async ({ by, says, step, told }) => {
    const named = await step();
    // Inboxes are kept newest first, so index 0 is what the step has just caused.
    const newest = (user: GatewayUser) => gateway.part(notificationBook).of(user.id)[0];
    expect(newest(told)).toMatchObject({
      state: 'UNREAD',
      targetPath: expect.stringContaining(named),
      title: expect.stringContaining(says),
    });
    // The address without its query must be a page the reader has. A link to '/x?entityId=1' is
    // looked up as '/x', so nobody is sent to a page that is closed to them.
    expect(Object.keys(told.pages)).toContain(newest(told)?.targetPath.split('?')[0]);
    // Compares with the text of this row only, since the one who acts may hold older
    // notifications. The optional access also covers an empty inbox.
    expect(newest(by)?.title).not.toContain(says);
  });
});
