/*
 * Keeps attendance as records of kind ATTENDANCE in the HR book and answers who works when. The
 * shift supplies the working days, times and grace from which appliesOn and marksOf judge a day or
 * a punch. personalState combines employment, today's record and the shifts in force into what the
 * user may do now, with a reason to show. Days are Shanghai days throughout.
 */
import type { HrPersonalState } from '../../../src/api/hr/attendance';
import { shanghaiClock, shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { holdsOn, hrAccess } from './hr-access';
import { hrBook } from './hr-book';
import type { StoredHrRecord } from './stored-record';

interface Times {
  effectiveIn?: string;
  effectiveOut?: string;
}

const MINUTE = 60_000;

/** The days that people worked: one record for each, from punches, files and corrections. */
export function attendanceBook(gateway: Gateway) {
  const access = gateway.part(hrAccess);
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);

  return { add, appliesOn, marksOf, ofDay, ofSubject, personalState, shiftsOf };

  function ofSubject(tenantId: string, subjectId: string): StoredHrRecord[] {
    return book
      .ofKind(tenantId, 'ATTENDANCE')
      .filter(({ subjectUserId }) => subjectUserId === subjectId);
  }

  // Takes the first match, so it relies on there being no second record for the same person and
  // day.
  function ofDay(tenantId: string, subjectId: string, day: string): StoredHrRecord | undefined {
    return ofSubject(tenantId, subjectId).find(({ data }) => data.day === day);
  }

  /** Late and early by the clock of the shift. */
  function marksOf({ data }: StoredHrRecord, { effectiveIn, effectiveOut }: Times) {
    // The grace is taken off the arrival before the comparison and does not apply to leaving. With
    // a start at 09:00 and 5 minutes of grace, 09:04 counts as 08:59 and is in time, 09:06 counts
    // as 09:01 and is late. A missing punch gives false.
    const grace = Number(data.graceMinutes) * MINUTE;
    const clock = (instant: number) => shanghaiClock(instant).slice(11);
    return {
      early: Boolean(effectiveOut) && clock(Date.parse(effectiveOut ?? '')) < String(data.endTime),
      late:
        Boolean(effectiveIn) &&
        clock(Date.parse(effectiveIn ?? '') - grace) > String(data.startTime),
    };
  }

  // Does not look for an existing record. Callers ask ofDay first, or the day would get two.
  function add(
    user: GatewayUser,
    entry: {
      data: Record<string, unknown>;
      day: string;
      shift: StoredHrRecord;
      subjectUserId: string;
    },
    action: string,
  ): StoredHrRecord {
    const { day, shift, subjectUserId } = entry;
    // The given data comes first, so day and shift cannot be overridden by it. The title is kept
    // along with the id, and the record still names the shift if that is renamed later.
    const data = { ...entry.data, day, shiftId: shift.id, shiftName: shift.title };
    const fresh = { data, kind: 'ATTENDANCE' as const, secret: {}, subjectUserId };
    return book.add(user, { ...fresh, title: `${day} 考勤` }, 'RECORDED', action);
  }

  /** Whether people of the shift work on that day. */
  function appliesOn({ data }: StoredHrRecord, day: string): boolean {
    // getUTCDay gives 0 for Sunday, which becomes 7, so workDays counts from Monday as 1. Reading
    // the day as UTC midnight keeps the server's time zone from shifting the weekday.
    const weekday = new Date(`${day}T00:00:00Z`).getUTCDay() || 7;
    return (
      (data.workDays as number[]).includes(weekday) &&
      !(data.excludedDates as string[]).includes(day)
    );
  }

  /** The shifts in force for an employee, by profile or by account. */
  function shiftsOf(tenantId: string, subjectId: string): StoredHrRecord[] {
    // A shift may name an employee by the staff subject or by a user account, so the accounts of
    // that staff member are gathered for the comparison.
    const accounts = people
      .accountsOf(tenantId)
      .filter(({ staffId }) => `staff:${staffId}` === subjectId)
      .map(({ userId }) => userId);
    return book.ofKind(tenantId, 'SHIFT').filter(({ data, status }) => {
      // If one of the lists is missing, flat() leaves an undefined entry, which matches no id.
      const ids = [data.userIds, data.assignedSubjectIds].flat();
      return status === 'ACTIVE' && [subjectId, ...accounts].some((id) => ids.includes(id));
    });
  }

  function personalState(user: GatewayUser): HrPersonalState {
    const tenantId = user.tenantId ?? '';
    const subjectId = access.subjectOf(user.id);
    const profile = book.profileOf(subjectId, tenantId);
    const employmentState = String(profile?.data.employmentState ?? 'NO_PROFILE');
    const works = book.isEmployed(subjectId, tenantId);
    const today = shanghaiToday(gateway.clock.now());
    const worked = ofDay(tenantId, subjectId, today);
    // Whoever came can go, also on the last day.
    const isIn = worked !== undefined && !worked.data.effectiveOut;
    // Without employment no shift counts, so someone who has left is on shift only through a
    // record of today that is still open.
    const shifts = works ? shiftsOf(tenantId, subjectId) : [];
    const onShift = isIn || shifts.some((shift) => appliesOn(shift, today));
    // Punching follows the shift or the open record, whereas requests need current employment.
    return {
      canPunch: onShift && holdsOn(user, 'ATTENDANCE', 'CRM_HR_PUNCH'),
      canRequest: works && holdsOn(user, 'ATTENDANCE', 'CRM_HR_REQUEST'),
      employmentState,
      reason: reasonFor(employmentState, onShift, shifts.length > 0),
      subjectId,
    };
  }

  // Employment is judged before shifts, because an unfit state explains more than a missing shift.
  // The text is empty when neither stands in the way.
  function reasonFor(state: string, onShift: boolean, hasShift: boolean): string {
    if (state === 'NO_PROFILE') return '尚无任职档案，请联系人事登记后再打卡或申请。';
    if (state === 'PRE_ENTRY') return '入职尚未生效，暂不能打卡或申请。';
    if (state === 'EXITED') {
      return onShift ? '已办理离职，今天仍可打下班卡。' : '已办理离职，不能再打卡或申请。';
    }
    if (onShift) return '';
    return hasShift
      ? '今天不是本人班次的工作日，不能打卡。'
      : '目前没有适用的启用班次，暂不能打卡。';
  }
}
