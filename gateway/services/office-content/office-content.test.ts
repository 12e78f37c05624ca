/*
 * Tests the office content through its routes, sending requests as different users and checking
 * status, answer and notifications. Each test opens its own services, so what one changes does not
 * reach the next. Within a test the steps build on each other: the expected versions follow from
 * the changes made before, and the samples of the seed serve as existing documents.
 */
import { describe, expect, it } from 'vitest';

import type {
  ContentDraft,
  ContentRecord,
  ContentRecordPage,
} from '../../../src/api/office/office-content';
import { directory } from '../../core/directory';
import { grant } from '../../core/pages';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { leftBehind } from '../approvals/left-behind';
import { notificationBook } from '../notifications';
import { contentSample } from './content-seed';
import { registerOfficeContent } from './index';

const root = '/crm-office/v1/office-content';
const pages = grant(['/office/logs', '/office/reports', '/office/directory']);
const author: GatewayUser = { ...staff.sales, pages };
const reviewer: GatewayUser = { ...staff.manager, pages };
/**
 * Holds the pages without any button: this user can receive and read, but neither write nor
 * review.
 */
const reader: GatewayUser = {
  ...staff.colleague,
  pages: { '/office/logs': [], '/office/reports': [] },
};
/**
 * Has no pages at all, and so cannot be a recipient.
 */
const outsider: GatewayUser = { ...staff.newcomer, pages: {} };

const open = () => openServices([registerOfficeContent], [author, reader, reviewer]);

/**
 * The date is a Wednesday, so the weekly report runs from Monday the 14th to Sunday the 20th.
 */
const draft: ContentDraft = {
  businessDate: '2026-12-16',
  content: '完成回访',
  nextPlan: '',
  periodType: 'WEEKLY',
  recipients: [reader.id, reviewer.id],
  references: [],
  title: '本周工作',
};

describe('a report', () => {
  it('reaches its recipients once it is submitted, and is reviewed by one of them', async () => {
    const { as, gateway } = open();
    const [own, read, review] = [as(author), as(reader), as(reviewer)];
    const { answer } = await own('POST', `${root}/documents/REPORT`, draft);
    const { id, ...created } = answer as ContentRecord;
    expect(created).toMatchObject({ businessDate: '2026-12-14', periodEnd: '2026-12-20' });
    const path = `${root}/documents/${id}`;
    // A draft is hidden even from the recipients it names, hence 404 and not 403.
    expect((await read('GET', path)).status).toBe(404);

    const submitted = await own('POST', `${path}/submit`, { expectedVersion: 1 });
    expect(submitted.answer).toMatchObject({ canEdit: false, status: 'SUBMITTED', version: 2 });
    // Both recipients are told, but only the one who can review is asked to do so.
    const told = [reader, reviewer].map(
      ({ id }) => gateway.part(notificationBook).of(id)[0]?.title,
    );
    expect(told).toEqual([
      `${author.name}提交了员工报告：本周工作`,
      `${author.name}提交了员工报告，等待您批阅：本周工作`,
    ]);

    // What readers say leaves the version as it is: nobody refuses anybody else.
    const seen = { expectedVersion: 2 };
    expect((await read('POST', `${path}/read`, seen)).answer).toMatchObject({ version: 2 });
    const words = { comment: '同意', ...seen };
    // The version is the current one, so the refusal comes from the missing right to review.
    expect((await read('POST', `${path}/review`, words)).status).toBe(403);
    // Version 2 is still accepted although the other recipient has marked the report as read in
    // between.
    expect((await review('POST', `${path}/review`, words)).answer).toMatchObject({
      recipients: [{ reviewedAt: null }, { name: reviewer.name, reviewComment: '同意' }],
      status: 'REVIEWED',
    });
    // The review moved the version to 3, so the conflict is due to the status: a reviewed report
    // can no longer be withdrawn.
    expect(
      (await own('POST', `${path}/withdraw`, { comment: '有误', expectedVersion: 3 })).status,
    ).toBe(409);
  });

  it('goes to those who can read it, one of whom can review it', async () => {
    // The outsider is a user of this gateway, so it is the missing page that keeps them off the
    // list.
    const { as } = openServices([registerOfficeContent], [author, reader, reviewer, outsider]);
    const own = as(author);
    const { answer } = await own('GET', `${root}/recipients?kind=REPORT`);
    const offered = (answer as { members: { userId: string }[] }).members.map(
      ({ userId }) => userId,
    );
    expect([reader, reviewer, outsider].map(({ id }) => offered.includes(id))).toEqual([
      true,
      true,
      false,
    ]);
    const write = (recipients: string[]) =>
      own('POST', `${root}/documents/REPORT`, { ...draft, recipients });
    expect((await write([outsider.id])).status).toBe(400);
    // A draft may be saved with a recipient who cannot review; submitting it is what fails.
    const { id } = (await write([reader.id])).answer as ContentRecord;
    const submitted = await own('POST', `${root}/documents/${id}/submit`, { expectedVersion: 1 });
    expect(submitted.status).toBe(400);
  });

  it('is told to its author when the last one who could review it has left', async () => {
    const { as, gateway } = open();
    const { answer } = await as(author)('POST', `${root}/documents/REPORT`, draft);
    const { id } = answer as ContentRecord;
    await as(author)('POST', `${root}/documents/${id}/submit`, { expectedVersion: 1 });
    const { changeStaff, member } = gateway.part(directory);
    // The directory has to change first: the search for remaining reviewers reads who is still
    // active.
    const leave = ({ id: userId }: GatewayUser) => {
      const staffId = member(userId)?.staffId ?? '';
      changeStaff(staffId, { left: true });
      gateway.part(leftBehind)(staffId, staff.everything);
      return gateway.part(notificationBook).of(author.id)[0]?.title;
    };
    const news = `${reviewer.name}已离职，请撤回员工报告后另选批阅人：本周工作`;
    // When the reader leaves, the reviewer can still act, so the author is not told. The second
    // departure leaves nobody.
    expect(leave(reader)).not.toBe(news);
    expect(leave(reviewer)).toBe(news);
  });

  it('is written once for a period, unless the first one was deleted', async () => {
    const own = open().as(author);
    const create = (change: Partial<ContentDraft> = {}) =>
      own('POST', `${root}/documents/REPORT`, { ...draft, ...change });
    const { id } = (await create()).answer as ContentRecord;
    // The 20th is the Sunday of the same week, so the period is taken.
    expect((await create({ businessDate: '2026-12-20' })).status).toBe(409);
    // A month is a period of its own, even though it contains the week that was reported.
    expect((await create({ periodType: 'MONTHLY' })).answer).toMatchObject({
      businessDate: '2026-12-01',
      periodEnd: '2026-12-31',
    });
    // Deleting frees the week and raises the version to 2, which the restore below has to send.
    await own('POST', `${root}/documents/${id}/delete`, { expectedVersion: 1 });
    expect((await create({ businessDate: '2026-12-20' })).status).toBe(200);
    // The newer report holds the week by now, so the deleted one cannot come back beside it.
    const back = await own('POST', `${root}/documents/${id}/restore`, { expectedVersion: 2 });
    expect(back.status).toBe(409);
  });
});

it('lets administrators withdraw what somebody announced who has left', async () => {
  const { everything, manager, tenantAdmin } = staff;
  const { as, gateway } = openServices([registerOfficeContent], [everything, manager, tenantAdmin]);
  const announcement = { ...draft, recipients: [manager.id] };
  const { answer } = await as(everything)('POST', `${root}/documents/ANNOUNCEMENT`, announcement);
  const path = `${root}/documents/${(answer as ContentRecord).id}`;
  await as(everything)('POST', `${path}/publish`, { expectedVersion: 1 });
  // Publishing made it version 2, and a refused attempt leaves it there, so the same body serves
  // each try.
  const withdraw = async (user: GatewayUser) =>
    (await as(user)('POST', `${path}/withdraw`, { comment: '已作废', expectedVersion: 2 })).status;
  // The author still works here and the administrator is not a recipient, so for them the
  // announcement does not exist.
  expect(await withdraw(tenantAdmin)).toBe(404);

  const { changeStaff, member } = gateway.part(directory);
  changeStaff(member(everything.id)?.staffId ?? '', { left: true });
  // The manager received it and can see it, hence a conflict and not a 404; withdrawing falls to
  // administrators.
  expect(await withdraw(manager)).toBe(409);
  expect(await withdraw(tenantAdmin)).toBe(200);
  // Whoever follows the earlier notification learns why.
  expect(await as(manager)('GET', path)).toMatchObject({
    answer: { message: '内容已撤回，不能再查看。' },
    status: 404,
  });
});

it('lists what a user wrote or received, and keeps deleted drafts for a while', async () => {
  const { as } = open();
  const titles = async (user: GatewayUser, query: string) =>
    (
      (await as(user)('GET', `${root}/documents?kind=LOG&${query}`)).answer as ContentRecordPage
    ).items.map(({ title }) => title);
  expect(await titles(author, 'status=DRAFT')).toEqual(['安装常见问题整理']);
  // The visit to the workshop was sent to this reader too, but it is withdrawn and does not show.
  // Their own log is left out by the scope.
  expect(await titles(reader, 'scope=RECEIVED')).toEqual(['南沙港二号库现场复核']);
  expect(await titles(author, 'scope=RECEIVED')).toEqual(['云杉精密拜访记录']);

  // Seeded documents start at version 1. Places 3 and 4 are the two deleted drafts, one with 24
  // days left and one that expired 11 days ago.
  const restore = (index: number) =>
    as(author)('POST', `${root}/documents/${contentSample(index)}/restore`, { expectedVersion: 1 });
  expect((await restore(3)).answer).toMatchObject({ status: 'DRAFT', version: 2 });
  expect((await restore(4)).answer).toMatchObject({ reason: 'RESTORE_RETENTION_EXPIRED' });
});

it('keeps the favourites of each user', async () => {
  const { as } = open();
  // Reads the directory again through its route, so the test sees what a client would see after
  // following.
  const followed = async (user: GatewayUser) => {
    const { answer } = await as(user)('GET', `${root}/directory`);
    const { members } = answer as { members: { followed: boolean; userId: string }[] };
    return members.flatMap((member) => (member.followed ? member.userId : []));
  };
  // The reader lacks the directory page and can still be followed: the page is needed by the one
  // who follows.
  await as(reviewer)('PUT', `${root}/directory/${reader.id}/follow`, { followed: true });
  expect(await followed(reviewer)).toEqual([reader.id]);
  await as(reviewer)('PUT', `${root}/directory/${reader.id}/follow`, { followed: false });
  expect(await followed(reviewer)).toEqual([]);
});
