/*
 * Lets employees punch in and out, sums up attendance over a period and passes device files on to
 * the import. Punching in creates the one record of the day and punching out completes it, with
 * times taken from the gateway's clock and not from the request. The summary reads the same
 * records, adds approved leave cut to the period, and needs a further right when it is about
 * somebody else.
 */
import type {
  AttendanceImportPreview,
  AttendanceSummary,
  HrPersonalState,
  Punch,
} from '../../../src/api/hr/attendance';
import { daysBetween, isDateText, shanghaiToday } from '../../../src/shared/date-range';
import { expectVersion, forbidden } from '../../core/error';
import type { Gateway } from '../../core/types';
import { attendanceBook } from './attendance-book';
import { attendanceImport } from './attendance-import';
import { holdsOn, hrAccess } from './hr-access';
import { hrBook } from './hr-book';
import { linkedRecord } from './linked-record';
import { refused } from './stored-record';

const root = '/crm-hr/v1/hr';
const pages = ['/hr/attendance'];
const HOUR = 60 * 60 * 1000;

/** What employees do about their own working days, and the files of punching devices. */
export function registerAttendance(gateway: Gateway): void {
  const access = gateway.part(hrAccess);
  const attendance = gateway.part(attendanceBook);
  const book = gateway.part(hrBook);
  const files = gateway.part(attendanceImport);
  const linked = gateway.part(linkedRecord);

  gateway.get<never, HrPersonalState>(
    `${root}/personal-state`,
    ({ user }) => attendance.personalState(user),
    { pages },
  );

  gateway.post<Partial<Punch>, undefined>(
    `${root}/punch`,
    ({ body, tenantId, user }) => {
      const subjectUserId = access.subjectOf(user.id);
      const now = gateway.clock.iso();
      const day = shanghaiToday(gateway.clock.now());
      const ofDay = attendance.ofDay(tenantId, subjectUserId, day);
      // Any other action, or none, is handled as punching in.
      if (body.action === 'OUT') {
        if (!ofDay || ofDay.data.effectiveOut) throw refused('今天没有可办理的下班卡。');
        // The record must still be the one that the employee was looking at.
        expectVersion(ofDay.version, body.expectedVersion);
        const data = { ...ofDay.data, effectiveOut: now, originalOut: now };
        // Whoever came can go, also when the shift has been replaced meanwhile.
        const { early } = attendance.marksOf(
          linked(ofDay, 'SHIFT', ofDay.data.shiftId, '班次'),
          data,
        );
        // Only the early mark is taken from the new judgement. What the record says about the
        // arrival stays as it was, even if the shift has other hours by now.
        book.change(ofDay, user, 'PUNCH_OUT', { data: { ...data, early } });
        return undefined;
      }
      const shift = attendance
        .shiftsOf(tenantId, subjectUserId)
        .find(({ id }) => id === body.shiftId);
      // The shift is looked up before this, but a general bar on punching is reported first, as
      // choosing another shift would not help then.
      if (!attendance.personalState(user).canPunch) throw refused('目前不能打卡，请联系人事核对。');
      if (!shift) throw refused('请选择本人适用的启用班次。');
      if (!attendance.appliesOn(shift, day)) throw refused('所选班次今天不上班。');
      // ofDay finds a single record for a day, so a second arrival must not add another one beside
      // it.
      if (ofDay) throw refused('今天已有上班记录。');
      const times = { effectiveIn: now, originalIn: now };
      const data = { ...times, ...attendance.marksOf(shift, times) };
      attendance.add(user, { data, day, shift, subjectUserId }, 'PUNCH_IN');
      return undefined;
    },
    { buttons: ['CRM_HR_PUNCH'], pages },
  );

  gateway.get<never, AttendanceSummary>(
    `${root}/attendance-summary`,
    ({ query, tenantId, user }) => {
      // An empty userId counts like a missing one and means the caller.
      const wanted = query.get('userId') || user.id;
      if (wanted !== user.id && !holdsOn(user, 'ATTENDANCE', 'CRM_HR_ATTENDANCE_MANAGE')) {
        throw forbidden();
      }
      const [start, end] = [query.get('start') ?? '', query.get('end') ?? ''];
      const days = isDateText(start) && isDateText(end) ? daysBetween(start, end) : null;
      // Null stands for a text that is no date, a negative number for an end before the start.
      // Dates 365 days apart are the widest period, which makes 366 days with both ends counted.
      if (days === null || days < 0 || days >= 366) throw refused('期间须有效且不超过366天。');
      // Dates written year first sort as text in the order of the calendar, so no parsing is
      // needed; both ends belong to the period.
      const within = (day: unknown) => String(day) >= start && String(day) <= end;
      const subjectId = access.subjectOf(wanted);
      const worked = attendance
        .ofSubject(tenantId, subjectId)
        .map(({ data }) => data)
        .filter(({ day }) => within(day));
      const count = (test: (data: Record<string, unknown>) => unknown) =>
        worked.filter(test).length;
      return {
        approvedLeaveHours: leaveHours(tenantId, subjectId, start, end),
        attendanceDays: worked.length,
        correctedDays: count(({ corrected }) => corrected),
        earlyDays: count(({ early }) => early),
        lateDays: count(({ late }) => late),
        missingCheckoutDays: count(
          ({ day, effectiveOut, shiftId }) => !effectiveOut && isOver(tenantId, day, shiftId),
        ),
      };
    },
    { pages },
  );

  const importers = { buttons: ['CRM_HR_ATTENDANCE_IMPORT'], pages };

  gateway.post<Record<string, string>, AttendanceImportPreview>(
    `${root}/attendance-import/preview`,
    (call) => files.preview(call),
    importers,
  );

  gateway.post<Record<string, string>, undefined>(
    `${root}/attendance-import/confirm`,
    (call) => files.confirm(call),
    importers,
  );

  /** The shift of that day has ended. */
  function isOver(tenantId: string, day: unknown, shiftId: unknown): boolean {
    const shift = book.ofKind(tenantId, 'SHIFT').find(({ id }) => id === shiftId);
    // A day without a leaving punch is not missing one while the shift still runs: with an end at
    // 18:00 it counts from just after 18:00 in Shanghai. If the shift is not found, the day lasts
    // until 23:59.
    const end = `${String(day)}T${String(shift?.data.endTime ?? '23:59')}:00+08:00`;
    return Date.parse(end) < gateway.clock.now();
  }

  /** Only what falls into the period counts. */
  function leaveHours(tenantId: string, subjectId: string, start: string, end: string): number {
    const from = Date.parse(`${start}T00:00:00+08:00`);
    // The period ends at the midnight after its last day, so that this day counts in full.
    const to = Date.parse(`${end}T00:00:00+08:00`) + 24 * HOUR;
    const lasts = book
      .ofKind(tenantId, 'LEAVE')
      .filter(({ status, subjectUserId }) => status === 'APPROVED' && subjectUserId === subjectId)
      .map(({ data }) => {
        // A leave is cut at both ends of the period. One from 09:00 on the day before the start
        // until 18:00 on the first day counts 18 hours; one wholly outside would come out negative
        // and is raised to zero.
        const begins = Math.max(from, Date.parse(String(data.startsAt)));
        return Math.max(0, Math.min(to, Date.parse(String(data.endsAt))) - begins);
      });
    const total = lasts.reduce((sum, length) => sum + length, 0);
    // Rounded once after adding up, so that small remainders of single leaves do not pile up.
    return Math.round((total / HOUR) * 100) / 100;
  }
}
