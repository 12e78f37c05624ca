/*
 * Builds sample shifts, attendance of six accounts on recent working days, three leaves and the
 * corrections for days without a leaving punch. The shifts come first because attendance and
 * corrections carry the id and title of the office shift, and the corrections are derived from the
 * finished attendance records. Variation comes from remainders of a running number, not from
 * chance, so the same day gives the same pattern again.
 */
import { addDays } from '../../../src/shared/date-range';
import { staff as accounts } from '../../core/people';
import type { HrSamples } from './hr-seed';
import type { StoredHrRecord } from './stored-record';

/**
 * The position in this list goes into the running number of each working day, so another order
 * moves the late, early and open days to other people.
 */
const whose = ['sales', 'colleague', 'manager', 'tenantAdmin', 'everything', 'hrClerk'] as const;

/** Shifts, two weeks of working days, and requests about them. */
export function seedAttendance(
  { profileOf, record, today }: HrSamples,
  profiles: readonly StoredHrRecord[],
): StoredHrRecord[] {
  const everyDay = { excludedDates: [], workDays: [1, 2, 3, 4, 5] };
  // At most the first sixty profiles of the department are put on the early shift.
  const early = profiles
    .filter(({ data }) => data.businessDepartment === '生产制造部')
    .slice(0, 60)
    .map(({ subjectUserId }) => subjectUserId);
  // The HR manager is on this shift but not in the list above, and so gets no attendance records.
  const office = record('SHIFT', 0, {
    data: {
      ...everyDay,
      assignedSubjectIds: [...whose, 'hrManager' as const].map(
        (who) => profileOf(who).subjectUserId,
      ),
      endTime: '18:00',
      graceMinutes: 10,
      startTime: '09:00',
      userIds: [],
    },
    status: 'ACTIVE',
    title: '行政标准班',
  });
  const factory = record('SHIFT', 1, {
    data: {
      ...everyDay,
      assignedSubjectIds: early,
      endTime: '17:00',
      graceMinutes: 5,
      startTime: '08:00',
      userIds: [],
    },
    status: 'ACTIVE',
    title: '生产早班',
  });
  const weekend = record('SHIFT', 2, {
    data: {
      assignedSubjectIds: [],
      endTime: '18:30',
      excludedDates: [],
      graceMinutes: 10,
      startTime: '10:00',
      userIds: [],
      workDays: [6, 7],
    },
    status: 'DRAFT',
    title: '客服周末班',
  });

  // Starts with yesterday and goes back. Sunday is 0 and Saturday 6, so both leave no remainder
  // and drop out; fourteen days in a row keep ten. Reading the day as UTC keeps the weekday
  // independent of the machine's time zone.
  const days = Array.from({ length: 14 }, (_, nth) => addDays(today, -1 - nth)).filter(
    (day) => new Date(`${day}T00:00:00Z`).getUTCDay() % 6 !== 0,
  );
  // Numbers run on from person to person without gaps: with ten days each, the second day of the
  // second person is 1 * 10 + 1 = 11.
  const worked = whose.flatMap((who, person) =>
    days.map((day, nth) => workedDay(who, day, person * days.length + nth)),
  );

  return [office, factory, weekend, ...worked, ...requests(), ...forgottenPunches()];

  function workedDay(who: (typeof whose)[number], day: string, nth: number): StoredHrRecord {
    const late = nth % 13 === 5;
    const leavesEarly = nth % 17 === 9;
    // Among the numbers 0 to 59 this holds for 11, 34 and 57. Number 57 is late as well, since 57
    // % 13 is 5.
    const open = nth % 23 === 11;
    // The minutes run from 40 to 57, and from 10 to 49 on leaving, so they have two digits without
    // padding. 09:26 lies beyond the start at 09:00 and its ten minutes of grace.
    const arrival = `${day}T${late ? '09:26' : `08:${40 + (nth % 18)}`}:00+08:00`;
    const departure = `${day}T${leavesEarly ? '17:20' : `18:${10 + (nth % 40)}`}:00+08:00`;
    // Times are kept in UTC: 08:45 in Shanghai becomes 00:45 of the same day.
    const [cameAt, leftAt] = [arrival, departure].map((time) => new Date(time).toISOString());
    return record('ATTENDANCE', nth, {
      data: {
        day,
        early: leavesEarly && !open,
        effectiveIn: cameAt,
        late,
        originalIn: cameAt,
        shiftId: office.id,
        shiftName: office.title,
        ...(!open && { effectiveOut: leftAt, originalOut: leftAt }),
      },
      ownerUserId: accounts[who].id,
      status: 'RECORDED',
      subjectUserId: profileOf(who).subjectUserId,
      title: `${day} 考勤`,
      updatedAt: open || !leftAt ? cameAt : leftAt,
    });
  }

  /** Whoever did not punch on leaving asks for it later. */
  function forgottenPunches(): StoredHrRecord[] {
    const reviewerUserId = accounts.hrManager.id;
    // An open day has no effectiveOut at all, which is what picks it here. With three such days
    // the first correction waits for its reviewer and the other two are approved but not applied,
    // so the attendance records themselves stay open.
    return worked
      .filter(({ data }) => !data.effectiveOut)
      .map(({ data, id, ownerUserId, subjectUserId, version }, nth) =>
        record('CORRECTION', nth, {
          data: {
            actualIn: data.effectiveIn,
            actualOut: new Date(`${String(data.day)}T18:20:00+08:00`).toISOString(),
            attendanceId: id,
            day: data.day,
            expectedAttendanceVersion: version,
            reason: '下班后直接去客户现场，忘记打卡。',
            shiftId: office.id,
            shiftSnapshot: { shiftName: office.title },
          },
          ownerUserId,
          reviewerUserId,
          status: nth === 0 ? 'SUBMITTED' : 'APPROVED',
          subjectUserId,
          title: '补卡申请',
        }),
      );
  }

  function requests(): StoredHrRecord[] {
    const leave = (
      nth: number,
      who: (typeof whose)[number],
      leaveType: string,
      from: number,
      rest: Partial<StoredHrRecord>,
    ) => {
      // The day is counted from today, negative for the past, and the time is meant in Shanghai.
      // 09:00 to 18:00 gives the nine hours that are written below.
      const at = (time: string) =>
        new Date(`${addDays(today, from)}T${time}:00+08:00`).toISOString();
      return record('LEAVE', nth, {
        data: {
          endsAt: at('18:00'),
          leaveType,
          naturalHours: 9,
          reason: leaveType === 'SICK' ? '发热就诊，已约门诊。' : '家中有事需要处理。',
          startsAt: at('09:00'),
        },
        ownerUserId: accounts[who].id,
        status: 'DRAFT',
        subjectUserId: profileOf(who).subjectUserId,
        title: '请假申请',
        ...rest,
      });
    };
    const reviewerUserId = accounts.hrManager.id;
    // The first leave lies ahead and the other two end before the fourteen days of attendance
    // begin, so none falls on a day that was worked.
    return [
      leave(0, 'colleague', 'ANNUAL', 6, { reviewerUserId, status: 'SUBMITTED' }),
      leave(1, 'manager', 'SICK', -24, { reviewerUserId, status: 'APPROVED' }),
      leave(2, 'tenantAdmin', 'PERSONAL', -40, { reviewerUserId, status: 'REJECTED' }),
    ];
  }
}
