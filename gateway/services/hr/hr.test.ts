/*
 * Runs the HR services through their HTTP calls, as sample users with different rights, and checks
 * statuses, answers and notifications. Each test gets a fresh world whose clock stands on Friday
 * 2026-12-18 and moves only when a test advances it. The helpers list, recordOf, act and create
 * all go through call; act reads the record first, so that its version is current. The scenarios
 * run in order within a test: later steps build on versions, notifications and links that earlier
 * ones left.
 */
import { beforeEach, expect, test } from 'vitest';

import type { AttendanceImportPreview, AttendanceSummary } from '../../../src/api/hr/attendance';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import type {
  HrDirectoryEntry,
  HrHistoryEntry,
  HrRecord,
  HrRecordPage,
} from '../../../src/api/hr/records';
import { directory } from '../../core/directory';
import { staff } from '../../core/people';
import type { GatewayUser } from '../../core/types';
import { openServices } from '../../testing';
import { notificationBook } from '../notifications';
import { registerHr } from '.';

const { colleague, everything, hrClerk, hrManager, manager, newcomer, sales } = staff;
const root = '/crm-hr/v1/hr';
const day = 24 * 60 * 60 * 1000;

let world: ReturnType<typeof openServices>;
// Services and sample data are opened anew, so advancing the clock or changing staff in one test
// doesn't reach the next.
beforeEach(() => {
  world = openServices([registerHr]);
});

/**
 * The cast to T is not checked: for a refused call the answer holds an error, so look at the
 * status first.
 */
async function call<T = HrRecord>(user: GatewayUser, method: string, path: string, body?: object) {
  const { answer, status } = await world.as(user)(method, `${root}/${path}`, body);
  return { answer: answer as T, status };
}

/**
 * The size is above the number of sample profiles, so that a search by name isn't cut off by
 * paging.
 */
async function list(user: GatewayUser, kind: HrRecordKind, more = ''): Promise<HrRecord[]> {
  const { answer } = await call<HrRecordPage>(user, 'GET', `records?kind=${kind}&size=300${more}`);
  return answer.items;
}

/**
 * Gives the first match in list order. Where an employee has several records of a kind, the tests
 * filter the list themselves.
 */
async function recordOf(user: GatewayUser, kind: HrRecordKind, name: string): Promise<HrRecord> {
  const found = (await list(user, kind)).find(({ subjectName }) => subjectName === name);
  if (!found) throw new Error(`No ${kind} of ${name}`);
  return found;
}

/** Runs an action on the record as it is now. */
async function act(user: GatewayUser, id: string, action: string, extra: object = {}) {
  const { answer } = await call(user, 'GET', `records/${id}`);
  // The reason is sent by default because some actions end up with it in the history, where tests
  // look for it. Values in extra replace it.
  const body = { expectedVersion: answer.version, reason: '已核对', ...extra };
  return call(user, 'POST', `records/${id}/actions/${action}`, body);
}

/**
 * Counts on through all tests. A number used twice could pass for the same request sent again,
 * which punching below shows to be treated as one.
 */
let requests = 0;
function create(user: GatewayUser, kind: HrRecordKind, data: object, subjectUserId = '') {
  const requestId = `request-${(requests += 1)}`;
  const body = { data, kind, requestId, subjectUserId, title: '申请' };
  return call(user, 'POST', 'records', body);
}

/**
 * The titles a user has been sent, newest first: the tests take element 0 as the latest news.
 */
const newsOf = ({ id }: GatewayUser) =>
  world.gateway
    .part(notificationBook)
    .of(id)
    .map(({ title }) => title);

const message = (answer: unknown) => (answer as { message: string }).message;

test('a leave is decided by somebody else, and counts in the summary once it is approved', async () => {
  // 01:00 to 09:00 UTC is 09:00 to 17:00 in Shanghai, which gives the 8 hours expected below.
  const times = { endsAt: '2026-12-18T09:00:00.000Z', startsAt: '2026-12-18T01:00:00.000Z' };
  const data = { leaveType: 'PERSONAL', reason: '家中有事', ...times };
  const { answer: leave } = await create(sales, 'LEAVE', data);
  expect(leave).toMatchObject({ data: { naturalHours: 8 }, status: 'DRAFT' });
  // The same hours can't be asked for twice, even while the first request is only a draft.
  expect((await create(sales, 'LEAVE', data)).status).toBe(400);

  const path = `reviewers?recordId=${leave.id}`;
  const { answer: reviewers } = await call<HrDirectoryEntry[]>(sales, 'GET', path);
  // The one who asks is not offered as a reviewer, and naming them anyway is refused with 400.
  const ids = reviewers.map(({ userId }) => userId);
  expect(ids).toContain(hrManager.id);
  expect(ids).not.toContain(sales.id);
  expect((await act(sales, leave.id, 'SUBMIT', { reviewerUserId: sales.id })).status).toBe(400);
  await act(sales, leave.id, 'SUBMIT', { reviewerUserId: hrManager.id });

  // The applicant may read the leave but not decide it, hence 403 rather than a complaint about
  // the input.
  expect((await act(sales, leave.id, 'APPROVE')).status).toBe(403);
  const waiting = await list(hrManager, 'LEAVE', '&scope=REVIEW');
  expect(waiting.map(({ id }) => id)).toContain(leave.id);
  expect((await act(hrManager, leave.id, 'APPROVE')).answer.status).toBe('APPROVED');
  const summary = 'attendance-summary?start=2026-12-18&end=2026-12-18';
  const { answer } = await call<AttendanceSummary>(sales, 'GET', summary);
  // The approved hours come in without any attendance: the day counts as leave and not as worked.
  expect(answer).toMatchObject({ approvedLeaveHours: 8, attendanceDays: 0 });

  // Who has been away can't have it forgotten; one that is to come is called off, and its reviewer told.
  expect((await act(sales, leave.id, 'CANCEL_APPROVED')).status).toBe(403);
  // HR can cancel the leave of a colleague that has already begun. The applicant then has two
  // messages, the cancellation before the approval.
  await act(hrManager, leave.id, 'CANCEL_APPROVED');
  expect(newsOf(sales).slice(0, 2)).toEqual(['林若溪的请假申请已取消', '林若溪的请假申请已通过']);
  // Monday 21 December still lies ahead, so here the applicant may cancel without HR, and the
  // reviewer hears of it.
  const later = { endsAt: '2026-12-21T09:00:00.000Z', startsAt: '2026-12-21T01:00:00.000Z' };
  const { answer: planned } = await create(sales, 'LEAVE', { ...data, ...later });
  await act(sales, planned.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  await act(hrManager, planned.id, 'APPROVE');
  expect((await act(sales, planned.id, 'CANCEL_APPROVED')).answer.status).toBe('CANCELLED');
  expect(newsOf(hrManager)[0]).toBe('林若溪的请假申请已取消');

  // Nor can one of HR.
  const { answer: ofHr } = await create(hrManager, 'LEAVE', data);
  // The clerk decides for the manager, as nobody decides their own request.
  await act(hrManager, ofHr.id, 'SUBMIT', { reviewerUserId: hrClerk.id });
  await act(hrClerk, ofHr.id, 'APPROVE');
  expect((await act(hrManager, ofHr.id, 'CANCEL_APPROVED')).status).toBe(403);

  // One that was refused does not come back beside the one that took its place.
  const { answer: refused } = await create(sales, 'LEAVE', { ...data, ...later });
  await act(sales, refused.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  await act(hrManager, refused.id, 'REJECT');
  // The rejected leave doesn't block its hours, so a new one for the same time is accepted.
  // Reopening the old one would put two on the same hours.
  expect((await create(sales, 'LEAVE', { ...data, ...later })).status).toBe(200);
  expect((await act(sales, refused.id, 'REOPEN')).status).toBe(400);
});

test('a change of employment waits for its day, then moves the profile and never the account', async () => {
  const people = world.gateway.part(directory);
  const profile = await recordOf(hrClerk, 'EMPLOYEE', '陈思远');
  // The last department serves as the target of the transfer, the first one as the place moved to
  // later.
  const [office] = people.departmentsOf('1001').slice(-1);
  const propose = (changeType: string, version = profile.version) => {
    const target = changeType === 'TRANSFER' ? { departmentId: office?.id } : {};
    // The effective date is the day after the clock starts, so applying has to fail until the
    // clock is advanced.
    const facts = { effectiveDate: '2026-12-19', profileId: profile.id, reason: '按期' };
    const data = { changeType, ...facts, ...target, expectedProfileVersion: version };
    return create(hrClerk, 'EMPLOYMENT', data);
  };
  // Somebody who is employed can't enter, and a proposal must name the profile version that holds
  // now.
  expect((await propose('ENTRY')).status).toBe(400);
  expect((await propose('REGULAR', profile.version + 1)).status).toBe(400);
  // Both name the same profile version. That is accepted here; which one still fits is decided
  // when they are applied.
  const proposed = [await propose('TRANSFER'), await propose('REGULAR')];
  for (const { answer } of proposed) {
    await act(hrClerk, answer.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  }
  // Nobody reads what may become of them before it is agreed to.
  expect(await list(colleague, 'EMPLOYMENT')).toEqual([]);
  for (const { answer } of proposed) await act(hrManager, answer.id, 'APPROVE');
  // Once approved, both can be read by the employee they are about.
  expect(await list(colleague, 'EMPLOYMENT')).toHaveLength(2);
  const [transfer = '', regular = ''] = proposed.map(({ answer }) => answer.id);
  const reasonsFor = async (reader: GatewayUser) => {
    const { answer } = await call<HrHistoryEntry[]>(reader, 'GET', `records/${transfer}/history`);
    return answer.map(({ reason }) => reason);
  };
  // Newest first: approval and submission carry the reason that act sends, the creation has none.
  // The employee sees the same three entries with the reasons blanked.
  expect(await reasonsFor(hrManager)).toEqual(['已核对', '已核对', '']);
  expect(await reasonsFor(colleague)).toEqual(['', '', '']);

  const early = await act(hrClerk, transfer, 'APPLY');
  expect([early.status, message(early.answer)]).toEqual([
    400,
    '生效日期为2026-12-19，到期前不能执行生效。',
  ]);
  world.gateway.clock.advance(day);
  // On its day the transfer goes through and moves the department in profile and directory. The
  // account stays active, and the handover is marked as still to be done by hand.
  expect((await act(hrClerk, transfer, 'APPLY')).answer.status).toBe('APPLIED');
  expect((await recordOf(hrClerk, 'EMPLOYEE', '陈思远')).data).toMatchObject({
    businessDepartment: office?.name,
    platformAccessHandover: 'PENDING_MANUAL',
  });
  expect(people.member(colleague.id)).toMatchObject({ active: true, departmentId: office?.id });
  // The second one was approved for the profile as it was before.
  expect((await act(hrClerk, regular, 'APPLY')).status).toBe(400);
  // An approved change that no longer fits its profile can't be applied, but it can be cancelled.
  expect((await act(hrClerk, regular, 'CANCEL_APPROVED')).answer.status).toBe('CANCELLED');

  // Whoever only becomes a regular employee stays where the staff entry has moved to since.
  const [first] = people.departmentsOf('1001');
  people.changeStaff(people.member(colleague.id)?.staffId ?? '', { departmentId: first?.id });
  // Applying the transfer raised the profile version by one, so this proposal has to name the next
  // one.
  const { answer: again } = await propose('REGULAR', profile.version + 1);
  await act(hrClerk, again.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  await act(hrManager, again.id, 'APPROVE');
  // That the account was seen to meanwhile is no reason to ask for it once more.
  const handover = { expectedVersion: profile.version + 1, reason: '用户中心已调整' };
  await call(hrClerk, 'POST', `records/${profile.id}/handover`, handover);
  expect((await act(hrClerk, again.id, 'APPLY')).answer.status).toBe('APPLIED');
  // Still the department set through the directory, not the one the profile got from the transfer:
  // applying REGULAR has not written it back.
  expect(people.member(colleague.id)?.departmentId).toBe(first?.id);
});

test('one of HR keeps the records of colleagues; what is decided about themselves others keep', async () => {
  // The clerk's own profile, which the clerk can read but whose changes are for others to handle.
  const { id: profileId, subjectUserId, version } = await recordOf(hrClerk, 'EMPLOYEE', '唐可然');
  const proposal = { changeType: 'EXIT', effectiveDate: '2026-12-31', reason: '合同到期不续' };
  const linked = { expectedProfileVersion: version, profileId };
  await create(hrManager, 'EMPLOYMENT', { ...proposal, ...linked });
  const ofKind = async (user: GatewayUser, kind: HrRecordKind) =>
    (await list(user, kind)).filter((record) => record.subjectUserId === subjectUserId);
  // The manager sees the proposed exit, the clerk whom it concerns doesn't, though the clerk
  // otherwise handles changes of employment.
  expect(await ofKind(hrManager, 'EMPLOYMENT')).toHaveLength(1);
  expect(await ofKind(hrClerk, 'EMPLOYMENT')).toEqual([]);
  // Borrows the data of an existing appraisal, so that the input is complete without spelling out
  // the metrics.
  const [{ data } = { data: {} }] = await list(hrManager, 'PERFORMANCE');
  await create(hrManager, 'PERFORMANCE', data, subjectUserId);
  const [review] = await ofKind(hrClerk, 'PERFORMANCE');
  // On their own appraisal the clerk has what any employee has: no editing and no submitting,
  // despite the HR rights.
  expect(review?.actions).toEqual(['SELF_EVALUATE', 'UPDATE_PROGRESS']);
});

test('whoever waits for the decision of somebody who leaves is told; who left may come back', async () => {
  const people = world.gateway.part(directory);
  // Carries one change from proposal to effect and tells whether the manager's account is active
  // after it. The profile is read anew each time, because the change before has raised its
  // version. The effective date is today, so it can be applied at once.
  const change = async (changeType: string) => {
    const { id: profileId, version } = await recordOf(hrClerk, 'EMPLOYEE', '许文清');
    const facts = { changeType, effectiveDate: '2026-12-18', reason: '按期' };
    const data = { ...facts, expectedProfileVersion: version, profileId };
    const { answer } = await create(hrClerk, 'EMPLOYMENT', data);
    await act(hrClerk, answer.id, 'SUBMIT', { reviewerUserId: everything.id });
    await act(everything, answer.id, 'APPROVE');
    await act(hrClerk, answer.id, 'APPLY');
    return people.member(hrManager.id)?.active;
  };
  // Some have another account, which nothing waits for.
  people.linkAccount(newcomer.id, people.member(hrManager.id)?.staffId ?? '');
  const times = { endsAt: '2026-12-22T09:00:00.000Z', startsAt: '2026-12-22T01:00:00.000Z' };
  const data = { ...times, leaveType: 'SICK', reason: '复诊' };
  // Two matters now wait for the manager: a leave to decide and an interview to hold. A punch
  // without its end comes third.
  const { answer: leave } = await create(sales, 'LEAVE', data);
  await act(sales, leave.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  const candidate = (await list(hrManager, 'CANDIDATE')).find(({ title }) => title === '苏晓岚');
  const interview = { candidateId: candidate?.id, plannedAt: times.startsAt };
  await create(everything, 'INTERVIEW', { ...interview, interviewerUserId: hrManager.id });
  const shift = await call<HrRecordPage>(hrManager, 'GET', 'choices?base=ATTENDANCE&target=SHIFT');
  const arrival = { action: 'IN', requestId: 'last-day', shiftId: shift.answer.items[0]?.id };
  await call(hrManager, 'POST', 'punch', arrival);
  // The exit switches the account off, yet the calls below are still answered for this user.
  expect(await change('EXIT')).toBe(false);
  // The last day still ends, but nothing more is asked for.
  const [lastDay] = await list(hrManager, 'ATTENDANCE', '&scope=SELF');
  expect(lastDay?.actions).toEqual(['PUNCH_OUT']);
  const state = await call(hrManager, 'GET', 'personal-state');
  expect(state.answer).toMatchObject({ canPunch: true, canRequest: false });
  // Each message goes to the one who must act: the applicant has to choose another reviewer, and
  // whoever planned the interview has to plan anew.
  expect(newsOf(sales)[0]).toBe('林若溪的请假申请的审核人已离职，请撤回后另选审核人');
  expect(newsOf(everything)[0]).toBe('面试安排的面试员工已离职，请取消后另行安排');
  // Entering again switches the same account back on.
  expect(await change('ENTRY')).toBe(true);
  // The other account has no page on which it could be read.
  expect([hrManager, newcomer].map((user) => newsOf(user)[0] === '许文清的任职变更已生效')).toEqual(
    [true, false],
  );
  const { data: profile } = await recordOf(hrClerk, 'EMPLOYEE', '许文清');
  // The return starts a new probation, with the entry date taken from the change.
  expect(profile).toMatchObject({ employmentState: 'PROBATION', entryDate: '2026-12-18' });
});

test('somebody comes and goes once a day; a correction mends the day, a file never does', async () => {
  const { answer: shifts } = await call<HrRecordPage>(
    sales,
    'GET',
    'choices?base=ATTENDANCE&target=SHIFT',
  );
  // The first shift on offer, used for the punches, the correction and the file.
  const shiftId = shifts.items[0]?.id ?? '';
  const punch = (action: string, expectedVersion?: number, requestId = `${action}-1`) =>
    call(sales, 'POST', 'punch', { action, expectedVersion, requestId, shiftId });
  // The answer got lost, and the same request comes again.
  expect([(await punch('IN')).status, (await punch('IN')).status]).toEqual([204, 204]);
  // A second arrival under a new request id is a real second punch and is refused. The repeat
  // above had the same id and was answered as done.
  expect((await punch('IN', undefined, 'IN-2')).status).toBe(400);
  const today = async () =>
    (await list(sales, 'ATTENDANCE')).filter(({ data }) => data.day === '2026-12-18');
  // Nothing in more shows that the repeated request made no second record for the day.
  const [record, ...more] = await today();
  expect(more).toEqual([]);
  expect(record).toMatchObject({
    actions: ['PUNCH_OUT', 'REQUEST_CORRECTION'],
    data: { late: true },
  });
  // Another shift takes its place: whoever came in this one still goes, and is judged, by it.
  await act(hrManager, shiftId, 'DISABLE');
  expect((await call(sales, 'GET', 'personal-state')).answer).toMatchObject({ canPunch: true });
  // A version that isn't current ends in a conflict. The next line goes out with the right version
  // and a request id of its own.
  expect((await punch('OUT', 7, 'OUT-1')).status).toBe(409);
  expect((await punch('OUT', record?.version, 'OUT-2')).status).toBe(204);
  // What is most often put right is offered first.
  const days = await call<HrRecordPage>(sales, 'GET', 'choices?base=CORRECTION&target=ATTENDANCE');
  expect(days.answer.items[0]?.id).toBe(record?.id);

  // Read again because the departure raised the version, and the correction must name the one it
  // is meant for.
  const before = await call<HrRecord>(sales, 'GET', `records/${record?.id}`);
  world.gateway.clock.advance(day);
  // Nobody works on a Saturday: there would be no shift to choose.
  const weekend = await call(sales, 'GET', 'personal-state');
  expect(weekend.answer).toMatchObject({ canPunch: false, canRequest: true });
  // 08:55 to 18:05 in Shanghai, which the shift counts as neither late nor early.
  const times = { actualIn: '2026-12-18T00:55:00.000Z', actualOut: '2026-12-18T10:05:00.000Z' };
  const { answer: correction } = await create(sales, 'CORRECTION', {
    ...times,
    attendanceId: record?.id,
    day: '2026-12-18',
    expectedAttendanceVersion: before.answer.version,
    reason: '外出拜访，回来才打卡',
    shiftId,
  });
  await act(sales, correction.id, 'SUBMIT', { reviewerUserId: hrManager.id });
  await act(hrManager, correction.id, 'APPROVE');
  expect((await act(hrManager, correction.id, 'APPLY')).answer.status).toBe('APPLIED');
  // The corrected times decide about late and early, while the arrival first recorded stays next
  // to them.
  const mended = {
    corrected: true,
    early: false,
    effectiveIn: times.actualIn,
    late: false,
    originalIn: record?.data.originalIn,
  };
  expect((await today())[0]?.data).toMatchObject(mended);
  // Active again for the file below, whose lines name this shift.
  await act(hrManager, shiftId, 'ACTIVATE');

  // A shift is known by its name, as an employee is by a number.
  const line = (employee: string, at: string, time = '08:50') =>
    `${at} ${time},${employee},${at === '17' ? shifts.items[0]?.title : shiftId},IN,2026-12-${at}T${time}:00+08:00`;
  const { data } = await recordOf(hrManager, 'EMPLOYEE', '林若溪');
  const number = String(data.employeeNo);
  // Sends the lines as a CSV file, in the same form for preview and confirm. The hash from the
  // preview goes along with confirm; for the preview it is empty.
  const send = async (step: string, lines: string[], fileHash = '') => {
    const form = new FormData();
    const header = 'eventId,employeeIdentifier,shiftId,action,occurredAt';
    form.append('file', new File([[header, ...lines].join('\n')], 'a.csv'));
    for (const [key, value] of Object.entries({ device: 'gate', fileHash, format: 'csv' })) {
      form.append(key, value);
    }
    return call<AttendanceImportPreview>(hrManager, 'POST', `attendance-import/${step}`, form);
  };
  // The second line has a number that no employee bears. One such line is enough for confirm to
  // refuse the whole file.
  const faulty = [line(number, '17'), line('CH99999', '18')];
  const { answer: checked } = await send('preview', faulty);
  expect(checked).toMatchObject({ invalid: 1, valid: 1 });
  expect((await send('confirm', faulty, checked.fileHash)).status).toBe(400);
  // Back from lunch is not late.
  const good = [line(number, '17'), line(number, '18'), line(number, '03', '13:05')];
  // The morning arrival stands after the one at 13:05, so the result can't depend on the order of
  // the lines.
  good.push(line(number, '03'));
  const { answer: passed } = await send('preview', good);
  expect((await send('confirm', good, passed.fileHash)).status).toBe(204);
  // The file brings an arrival on the 18th as well, but the corrected day keeps its values.
  expect((await today())[0]?.data).toMatchObject(mended);
  // Days of colleagues would stand before the own one, which is left by.
  expect(await list(hrManager, 'ATTENDANCE', '&scope=SELF')).toEqual([]);
  const worked = (await list(sales, 'ATTENDANCE')).map(({ data }) => String(data.day));
  // Days written as year, month and day sort as text, so the reversed copy is the order from
  // newest to oldest.
  expect(worked).toEqual([...worked].sort().reverse());
  const ofDay = (await list(sales, 'ATTENDANCE')).find(({ data }) => data.day === '2026-12-03');
  // Of the two arrivals on the 3rd the earlier one counts: 08:50 in Shanghai is 00:50 UTC.
  expect(ofDay?.data).toMatchObject({ effectiveIn: '2026-12-03T00:50:00.000Z', late: false });

  // Who is on a shift by account is known by number, too: the one that holds today.
  const { answer: shift } = await call(hrManager, 'GET', `records/${shiftId}`);
  await act(hrManager, shift.id, 'DISABLE');
  // The shift now holds for a single account and for no one by staff entry.
  const byAccount = { ...shift.data, assignedSubjectIds: [], userIds: [sales.id] };
  // The shift was read before it was disabled, and disabling raised the version by one.
  const body = { ...shift, data: byAccount, expectedVersion: shift.version + 1 };
  await call(hrManager, 'PUT', `records/${shiftId}`, body);
  await act(hrManager, shift.id, 'ACTIVATE');
  const people = world.gateway.part(directory);
  people.changeStaff(people.member(sales.id)?.staffId ?? '', { staffNo: 'CH90001' });
  // After the change of number one line uses the old number and one the new, and just one of the
  // two is accepted.
  const numbers = [line(number, '17'), line('CH90001', '18')];
  expect((await send('preview', numbers)).answer).toMatchObject({ invalid: 1, valid: 1 });
});

test('a payslip adds up exactly, takes only its own statement, and keeps what is not sent', async () => {
  const payslip = await recordOf(hrManager, 'PAYROLL', '林若溪');
  // Fetches the version first, since each save below raises it, and gives the reason without which
  // nothing is revealed.
  const reveal = async () => {
    const { answer } = await call(hrManager, 'GET', `records/${payslip.id}`);
    const body = { expectedVersion: answer.version, reason: '核对' };
    return call<Record<string, string>>(hrManager, 'POST', `records/${payslip.id}/reveal`, body);
  };
  // 16800 under the policy: 8 %, 2 %, 0.5 % and 4 yuan; housing 12 %.
  expect((await reveal()).answer).toMatchObject({
    employeeHousing: '2016.00',
    employeeSocial: '1768.00',
    gross: '17600.00',
    net: '13529.60',
  });
  const statements = await list(hrManager, 'SOCIAL_STATEMENT', '&status=CONFIRMED');
  const statementOf = (name: string, period: unknown) =>
    statements.find(({ data, subjectName }) => subjectName === name && data.period === period);
  const amounts = ['allowance', 'basic', 'bonus', 'deduction', 'incomeTax'];
  // Without an argument the employee's own statement of the same month is used. Null is not
  // replaced by the default: it saves a payslip without a statement.
  const save = async (
    statement: HrRecord | null | undefined = statementOf('林若溪', payslip.data.period),
  ) => {
    const { answer } = await call(hrManager, 'GET', `records/${payslip.id}`);
    // Sent as 0 on purpose. The net amount below shows that they are taken from the statement and
    // not from the caller.
    const social = ['employeeHousing', 'employeeSocial', 'employerHousing', 'employerSocial'];
    const data = {
      ...Object.fromEntries(amounts.map((key) => [key, '0.10'])),
      ...Object.fromEntries(social.map((key) => [key, '0'])),
      expectedSocialVersion: statement?.version,
      socialStatementId: statement?.id,
    };
    const { kind, subjectUserId, title } = payslip;
    const body = { data, expectedVersion: answer.version, kind, subjectUserId, title };
    return call(hrManager, 'PUT', `records/${payslip.id}`, body);
  };
  // Refused for another month of the same employee, then for another employee, before the right
  // one is accepted.
  expect((await save(statementOf('林若溪', '2026-11'))).status).toBe(400);
  expect((await save(statementOf('陈思远', '2026-12'))).status).toBe(400);
  expect((await save()).status).toBe(200);
  const { answer: changed } = await reveal();
  // Three earnings of 0.10 make 0.30, where plain number arithmetic gives 0.30000000000000004.
  // Less 0.20 for deduction and tax and 3784.00 for social insurance and housing (1768.00 and
  // 2016.00), that leaves -3783.90. The note was not sent and is still there.
  expect(changed).toMatchObject({ gross: '0.30', net: '-3783.90', note: '按考勤核对无误。' });

  const { answer: history } = await call<object[]>(
    hrManager,
    'GET',
    `records/${payslip.id}/history`,
  );
  // The latest reveal stands on top of the history, with its reason.
  expect(history[0]).toMatchObject({ action: 'SENSITIVE_READ', reason: '核对' });
  // Nobody sees a payslip of their own before it is published.
  const own = await list(sales, 'PAYROLL');
  // The payslip of December exists but isn't published, so the employee's list has November alone.
  expect(own.map(({ data, status }) => [data.period, status])).toEqual([['2026-11', 'PUBLISHED']]);

  // Until then an error can still be put right, also after it was approved.
  await act(hrManager, payslip.id, 'SUBMIT', { reviewerUserId: everything.id });
  expect((await act(everything, payslip.id, 'APPROVE')).answer.status).toBe('APPROVED');
  // An approved payslip goes back in two steps, WITHDRAW and then REOPEN, before it can be
  // changed.
  await act(hrManager, payslip.id, 'WITHDRAW');
  expect((await act(hrManager, payslip.id, 'REOPEN')).answer.status).toBe('DRAFT');
  const { id: statement = '' } = statementOf('林若溪', '2026-12') ?? {};
  // The statement can't be reopened while the payslip is built on it. Saving the payslip without
  // one releases it.
  expect((await act(hrManager, statement, 'REOPEN')).status).toBe(403);
  await save(null);
  const { answer: reopened } = await act(hrManager, statement, 'REOPEN');
  expect(reopened.status).toBe('DRAFT');

  // Before it is confirmed it follows the enrolment, for whoever looks at it, too.
  const enrollment = await recordOf(hrManager, 'SOCIAL_ENROLLMENT', '林若溪');
  const { answer: disabled } = await act(hrManager, enrollment.id, 'DISABLE');
  // 12 % of the new base of 10000 gives the 1200.00 expected below. The enrolment is disabled
  // before the base is changed.
  const data = { ...disabled.data, base: '10000', employerBase: '10000' };
  const corrected = { ...disabled, data, expectedVersion: disabled.version };
  await call(hrManager, 'PUT', `records/${enrollment.id}`, corrected);
  const look = { expectedVersion: reopened.version, reason: '核对' };
  // The draft shows the new amount though nobody has saved the statement since.
  expect((await call(hrManager, 'POST', `records/${statement}/reveal`, look)).answer).toMatchObject(
    { employeeHousing: '1200.00' },
  );
});

test('candidates are for who may read them, and no longer than was agreed', async () => {
  expect((await call(hrClerk, 'GET', 'records?kind=CANDIDATE')).status).toBe(403);
  const planned = await list(hrClerk, 'INTERVIEW');
  // Without the right to candidates, the clerk sees that there are interviews but not with whom.
  expect(new Set(planned.map(({ title }) => title))).toEqual(new Set(['候选人 面试安排']));
  expect(JSON.stringify(planned)).not.toContain('苏晓岚');
  // Searching for the hidden name finds nothing either; a hit would give away who has applied.
  expect(await list(hrClerk, 'INTERVIEW', `&keyword=${encodeURIComponent('苏晓岚')}`)).toEqual([]);
  // The rights are checked for the pair as well: having the page of the base doesn't open payroll
  // as a target.
  expect((await call(hrClerk, 'GET', 'choices?base=POSITION&target=PAYROLL')).status).toBe(403);
  const candidates = await list(hrManager, 'CANDIDATE');
  const named = (title: string) => candidates.find((candidate) => candidate.title === title);
  // For this candidate nothing but anonymizing is left to do.
  expect(named('薛景川')?.actions).toEqual(['ANONYMIZE']);
  const { id = '' } = named('苏晓岚') ?? {};
  // No offer before an interview has its feedback; once that is entered below, OFFER appears.
  expect(named('苏晓岚')?.actions).not.toContain('OFFER');
  const planning = (await list(hrManager, 'INTERVIEW')).find(({ data }) => data.candidateId === id);
  const feedback = { expectedVersion: 1, notes: '可录用', score: 80 };
  await call(everything, 'POST', `records/${planning?.id}/feedback`, feedback);
  expect((await call(hrManager, 'GET', `records/${id}`)).answer.actions).toContain('OFFER');
  // Anonymizing reaches the candidate's interviews too, as their titles carry the name.
  await act(hrManager, id, 'ANONYMIZE');
  const interviews = await list(hrManager, 'INTERVIEW');
  expect(interviews.filter(({ data }) => data.candidateId === id)).toMatchObject([
    { status: 'ANONYMIZED', title: '已匿名候选人 面试安排' },
  ]);

  // Somebody who was hired is not known by the profile either; what was said ends with the data.
  const { id: hired = '' } = named('程立航') ?? {};
  const { id: targetId } = await recordOf(hrManager, 'EMPLOYEE', '陈思远');
  // After hiring, the candidate is linked to the employee's profile, and the name shown comes from
  // there.
  expect((await act(hrManager, hired, 'HIRE', { targetId })).answer.subjectName).toBe('陈思远');
  // Found in the list read before the hiring. The feedback of a finished interview can be
  // revealed, and nothing else can be done with it.
  const held = interviews.find(({ data }) => data.candidateId === hired);
  expect(held?.actions).toEqual(['REVEAL']);
  // 121 days take the clock past the time agreed for the data; the interview then has no action
  // left, not even REVEAL.
  world.gateway.clock.advance(121 * day);
  expect((await call(hrManager, 'GET', `records/${held?.id}`)).answer.actions).toEqual([]);
  expect((await act(hrManager, hired, 'ANONYMIZE')).answer.subjectName).toBe('');
});

test('interviews are held by those who can enter their results, and who are told of them', async () => {
  const { answer: offered } = await call<HrDirectoryEntry[]>(
    hrManager,
    'GET',
    'directory?kind=INTERVIEW',
  );
  const names = offered.map(({ displayName }) => displayName);
  // Only accounts that could enter the feedback are offered, and the order is checked along with
  // the names.
  expect(names).toEqual(['何静怡', '许文清', '唐可然', '韩临风']);
  const candidate = (await list(hrManager, 'CANDIDATE')).find(({ title }) => title === '苏晓岚');
  const data = { candidateId: candidate?.id, plannedAt: '2026-12-19T02:00:00.000Z' };
  const heldBy = ({ id }: GatewayUser) =>
    create(hrManager, 'INTERVIEW', { ...data, interviewerUserId: id });
  // Leaving somebody out of the list isn't all: naming them directly is refused as well.
  expect((await heldBy(sales)).status).toBe(400);
  const { answer: interview } = await heldBy(manager);
  await act(hrManager, interview.id, 'CANCEL');
  // The interviewer hears of the plan and of its cancellation, the latter first. Neither title
  // names the candidate.
  expect(newsOf(manager).slice(0, 2)).toEqual(['面试安排已取消', '面试安排待您参加']);

  // A name that is put right is right there, too.
  const corrected = { ...candidate, data: { ...candidate?.data, candidateName: '苏晓岚（Lan）' } };
  await call(hrManager, 'PUT', `records/${candidate?.id}`, {
    ...corrected,
    expectedVersion: candidate?.version,
  });
  const { answer: renamed } = await call(hrManager, 'GET', `records/${interview.id}`);
  // The title was made when the interview was planned, and it follows the correction although that
  // interview is cancelled by now.
  expect(renamed.title).toBe('苏晓岚（Lan） 面试安排');

  // Nobody prepares for a candidate who is out.
  const { answer: planned } = await heldBy(manager);
  // Withdrawing the candidate cancels the interview still ahead and tells the interviewer, with no
  // call to the interview itself.
  await act(hrManager, candidate?.id ?? '', 'WITHDRAW');
  const { answer: calledOff } = await call(hrManager, 'GET', `records/${planned.id}`);
  expect(calledOff.status).toBe('CANCELLED');
  expect(newsOf(manager)[0]).toBe('面试安排已取消');
});

test('performance is scored by the rules that were set, and only then approved', async () => {
  const review = (await list(hrManager, 'PERFORMANCE', '&status=DRAFT')).find(
    ({ subjectName }) => subjectName === '林若溪',
  );
  if (!review) throw new Error('No review to score');
  // Metrics that are put right take nothing of what was registered with them.
  const progress = { evidence: '已签三单', values: { 客户回访完成率: '90', 新签合同额: '80' } };
  // Registering progress raises the version from 1 to 2, which the edits below expect.
  await call(sales, 'POST', `records/${review.id}/progress`, { expectedVersion: 1, ...progress });
  // Values are handed back only to those who may update the metric: the employee gets both, the HR
  // manager an empty object.
  const registeredFor = async (user: GatewayUser) =>
    (await call(user, 'GET', `records/${review.id}`)).answer.data.editableMetricValues;
  expect(await registeredFor(sales)).toEqual(progress.values);
  expect(await registeredFor(hrManager)).toEqual({});
  const metrics = (review.data.metrics as object[]).map((metric) => ({ ...metric, unit: '万' }));
  const changed = { ...review, data: { ...review.data, metrics }, expectedVersion: 2 };
  // A metric without a target can't be scored. The refused edit leaves the version at 2, so the
  // next one can use the same number.
  const unmeasured = { ...changed.data, metrics: metrics.map((one) => ({ ...one, target: '' })) };
  const change = (body: object) => call(hrManager, 'PUT', `records/${review.id}`, body);
  expect((await change({ ...changed, data: unmeasured })).status).toBe(400);
  expect((await change(changed)).status).toBe(200);
  // The accepted edit made it version 3.
  const look = { expectedVersion: 3, reason: '核对' };
  expect((await call(hrManager, 'POST', `records/${review.id}/reveal`, look)).answer).toMatchObject(
    {
      actualValues: progress.values,
      progressHistory: [{ evidence: '已签三单' }],
    },
  );
  await act(hrManager, review.id, 'SUBMIT', { reviewerUserId: everything.id });
  // Submitted but not scored, so the reviewer can't approve it yet.
  expect((await act(everything, review.id, 'APPROVE')).status).toBe(403);
  const { answer } = await call(everything, 'GET', `records/${review.id}`);
  const evaluate = (scores: object, expectedVersion = answer.version) =>
    call(everything, 'POST', `records/${review.id}/evaluate`, {
      comment: '按实际签约',
      expectedVersion,
      scores,
    });
  // One of the two metrics has no value. The refusal changes nothing, so the complete call may use
  // the same version.
  expect((await evaluate({ 新签合同额: '100' })).status).toBe(400);
  // 100 of 120 is 83.33 points for 60 %, 99 of 95 is capped at 100 for 40 %.
  expect((await evaluate({ 客户回访完成率: '99', 新签合同额: '100' })).status).toBe(204);
  const { answer: scored } = await call(everything, 'GET', `records/${review.id}`);
  const { answer: values } = await call(everything, 'POST', `records/${review.id}/reveal`, {
    expectedVersion: scored.version,
    reason: '核对',
  });
  // 60 % of 83.33 comes to 50.00 and 40 % of the capped 100 to 40.00. Uncapped, 99 of 95 would
  // have pushed the score above 90.
  expect(values).toMatchObject({ score: '90.00' });

  // Sent back and submitted anew, it is scored anew; progress goes on from the employee's own values.
  await act(everything, review.id, 'REJECT');
  await act(hrManager, review.id, 'REOPEN');
  // The employee gets their own 90 and 80 back, not the 99 and 100 that the reviewer used for
  // scoring.
  expect(await registeredFor(sales)).toEqual(progress.values);
  await act(hrManager, review.id, 'SUBMIT', { reviewerUserId: everything.id });
  // The earlier score doesn't count for the new submission, or this would already be approved.
  expect((await act(everything, review.id, 'APPROVE')).status).toBe(403);
  // Rejecting, reopening and submitting each raised the version, so the default of evaluate is out
  // of date.
  const { answer: again } = await call(everything, 'GET', `records/${review.id}`);
  expect((await evaluate({ 客户回访完成率: '99', 新签合同额: '100' }, again.version)).status).toBe(
    204,
  );
  expect((await act(everything, review.id, 'APPROVE')).answer.status).toBe('APPROVED');
});

test('a metric is updated by the colleague who is named for it, who reads no more than that takes', async () => {
  const review = (await list(hrManager, 'PERFORMANCE', '&status=DRAFT')).find(
    ({ subjectName }) => subjectName === '何静怡',
  );
  if (!review) throw new Error('No review to change');
  const [own, shared] = review.data.metrics as { name: string }[];
  // Names the colleague for the second metric alone; the first stays with the employee.
  const metrics = [own, { ...shared, ownerUserId: colleague.id }];
  const changed = { ...review, data: { ...review.data, metrics }, expectedVersion: review.version };
  await call(hrManager, 'PUT', `records/${review.id}`, changed);
  const asked = await recordOf(colleague, 'PERFORMANCE', '何静怡');
  // Being named is what puts the appraisal in the colleague's list, with one action and the one
  // metric it is for.
  expect(asked).toMatchObject({
    actions: ['UPDATE_PROGRESS'],
    data: { editableMetricNames: [shared?.name] },
  });
  // Only the own metric is sent. The other needs no value here, as just the metrics a user may
  // update are checked.
  const progress = { evidence: '见回访记录', values: { [String(shared?.name)]: '91' } };
  const body = { ...progress, expectedVersion: asked.version };
  expect((await call(colleague, 'POST', `records/${review.id}/progress`, body)).status).toBe(204);
  // The submission adds an entry with a reason, so that there is something to hold back from the
  // colleague.
  await act(hrManager, review.id, 'SUBMIT', { reviewerUserId: everything.id });
  const { answer } = await call<HrHistoryEntry[]>(colleague, 'GET', `records/${review.id}/history`);
  expect(answer.filter(({ reason }) => reason)).toEqual([]);
});
