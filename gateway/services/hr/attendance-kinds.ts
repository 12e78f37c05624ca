/*
 * Checks what is sent for shifts, leaves and corrections, and fills in the values that follow from
 * it. A rule either throws a refusal or writes its results straight into the data of the input it
 * was given; nothing is returned. Leave and correction both go through ownSubject first, which
 * refuses anyone who is not employed and ties the request to the sender's own staff entry.
 */
import { hrLinkFaults } from '../../../src/api/hr/related-rules';
import { directory } from '../../core/directory';
import type { Gateway } from '../../core/types';
import { hrAccess } from './hr-access';
import { hrBook } from './hr-book';
import type { KindInput, KindRule } from './hr-kinds';
import { linkedRecord } from './linked-record';
import { refused, refuseFaults } from './stored-record';

const HOUR = 60 * 60 * 1000;

/** Shifts, and what employees ask for themselves. */
export function attendanceKinds(gateway: Gateway) {
  const { subjectOf } = gateway.part(hrAccess);
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);
  const linked = gateway.part(linkedRecord);

  const SHIFT: KindRule = ({ data, tenantId }) => {
    const accounts = new Set(people.membersOf(tenantId).map(({ userId }) => userId));
    // An empty list passes, because every holds when there is nothing to test; the same goes for
    // the employees below.
    if (!(data.userIds as string[]).every((id) => accounts.has(id))) {
      throw refused('有适用账号已停用，请重新选择。');
    }
    if (!(data.assignedSubjectIds as string[]).every((id) => book.profileOf(id, tenantId))) {
      throw refused('有适用任职档案已不存在，请重新选择。');
    }
  };

  const LEAVE: KindRule = (input) => {
    const { data } = input;
    ownSubject(input);
    const lasts = Date.parse(String(data.endsAt)) - Date.parse(String(data.startsAt));
    // Only the two instants are compared, so nights and breaks count too. From 09:00 to 17:20 is
    // 8.333 hours, kept as 8.33.
    data.naturalHours = Math.round((lasts / HOUR) * 100) / 100;
  };

  const CORRECTION: KindRule = (input) => {
    const { data, form, sent } = input;
    const subject = ownSubject(input);
    const attendance = data.attendanceId
      ? linked(input, 'ATTENDANCE', data.attendanceId, '考勤记录')
      : undefined;
    // A day is judged by the shift that it was worked in, also when another one holds by now.
    const worked = attendance?.data.shiftId === data.shiftId;
    const shift = linked(input, 'SHIFT', data.shiftId, '班次', worked ? undefined : ['ACTIVE']);
    if (attendance && attendance.subjectUserId !== subject) throw refused('只能为本人申请补卡。');
    refuseFaults(hrLinkFaults('CORRECTION', form, { attendanceId: attendance }));
    // The sent version is compared, since data gets the current one only in the step below.
    if (attendance && attendance.version !== sent.expectedAttendanceVersion) {
      throw refused('考勤记录已有变化，请重新选择后再保存。');
    }
    // correctionEffect compares this version again on applying. It is undefined for a day without
    // a record, which there means that the day must still be empty.
    Object.assign(data, {
      expectedAttendanceVersion: attendance?.version,
      shiftSnapshot: { shiftName: shift.title },
    });
  };

  return { CORRECTION, LEAVE, SHIFT };

  /** Requests are made for oneself. */
  function ownSubject(input: KindInput): string {
    const own = subjectOf(input.user.id);
    if (!book.isEmployed(own, input.tenantId)) {
      throw refused('在职员工才能申请，请先由人事办理入职。');
    }
    input.subjectUserId = own;
    return own;
  }
}
