import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import type { Gateway } from '../../core/types';
import { hrAccess } from './hr-access';
import { hrBook } from './hr-book';
import type { KindInput, KindRule } from './hr-kinds';
import { expectFreeTime } from './leave-times';
import { linkedRecord } from './linked-record';
import { refused } from './stored-record';

const HOUR = 60 * 60 * 1000;

/** Shifts, and what employees ask for themselves. */
export function attendanceKinds(gateway: Gateway) {
  const { subjectOf } = gateway.part(hrAccess);
  const book = gateway.part(hrBook);
  const expectFree = gateway.part(expectFreeTime);
  const people = gateway.part(directory);
  const linked = gateway.part(linkedRecord);

  const SHIFT: KindRule = ({ data, tenantId }) => {
    if (String(data.endTime) <= String(data.startTime)) throw refused('下班时刻须晚于上班时刻。');
    const days = data.workDays as unknown[];
    if (!Array.isArray(days) || days.length === 0) throw refused('请选择至少一个工作日。');
    const accounts = new Set(people.membersOf(tenantId).map(({ userId }) => userId));
    if (!(data.userIds as string[]).every((id) => accounts.has(id))) {
      throw refused('有适用账号已停用，请重新选择。');
    }
    if (!(data.assignedSubjectIds as string[]).every((id) => book.profileOf(id, tenantId))) {
      throw refused('有适用任职档案已不存在，请重新选择。');
    }
  };

  const LEAVE: KindRule = (input) => {
    const { before, data, tenantId } = input;
    const subjectUserId = ownSubject(input);
    const lasts = Date.parse(String(data.endsAt)) - Date.parse(String(data.startsAt));
    if (!(lasts > 0 && lasts <= 366 * 24 * HOUR)) throw refused('请假结束须晚于请假开始。');
    expectFree({ data, id: before?.id, subjectUserId, tenantId });
    data.naturalHours = Math.round((lasts / HOUR) * 100) / 100;
  };

  const CORRECTION: KindRule = (input) => {
    const { data, sent, tenantId } = input;
    const subject = ownSubject(input);
    const attendance = data.attendanceId
      ? linked(input, 'ATTENDANCE', data.attendanceId, '考勤记录')
      : undefined;
    // A day is judged by the shift that it was worked in, also when another one holds by now.
    const worked = attendance?.data.shiftId === data.shiftId;
    const shift = linked(input, 'SHIFT', data.shiftId, '班次', worked ? undefined : ['ACTIVE']);
    const day = String(data.day);
    if (attendance && attendance.subjectUserId !== subject) throw refused('只能为本人申请补卡。');
    if (attendance && attendance.data.day !== day) {
      throw refused('所选考勤记录不是该考勤日期的，请重新选择。');
    }
    if (attendance && attendance.version !== sent.expectedAttendanceVersion) {
      throw refused('考勤记录已有变化，请重新选择后再保存。');
    }
    const ofDay = book
      .ofKind(tenantId, 'ATTENDANCE')
      .find((other) => other.subjectUserId === subject && other.data.day === day);
    if (ofDay !== attendance) throw refused('当天已有考勤记录，请先选择该记录。');
    const times = [data.actualIn, data.actualOut].map((time) => Date.parse(String(time)));
    const [arrival = 0, departure = 0] = times;
    if (departure <= arrival) throw refused('实际下班须晚于实际上班。');
    if (times.some((time) => shanghaiToday(time) !== day)) {
      throw refused('实际上下班须在考勤日期当天。');
    }
    if (departure > gateway.clock.now()) throw refused('不能为还没有到的时刻申请补卡。');
    Object.assign(data, {
      expectedAttendanceVersion: attendance?.version,
      shiftSnapshot: { shiftName: shift.title },
    });
  };

  return { CORRECTION, LEAVE, SHIFT };

  /** Requests are made for oneself. */
  function ownSubject(input: KindInput): string {
    const own = subjectOf(input.user.id);
    const state = own && book.profileOf(own, input.tenantId)?.data.employmentState;
    if (state !== 'PROBATION' && state !== 'REGULAR') {
      throw refused('在职员工才能申请，请先由人事办理入职。');
    }
    input.subjectUserId = own;
    return own;
  }
}
