/*
 * Carries an approved correction over into attendance. It loads the shift, makes sure that the day
 * is as it was when the request was made, judges the corrected times anew, and then changes the
 * day's record or adds one.
 */
import type { Gateway, GatewayUser } from '../../core/types';
import { attendanceBook } from './attendance-book';
import { hrBook } from './hr-book';
import { linkedRecord } from './linked-record';
import { refused } from './stored-record';
import type { StoredHrRecord } from './stored-record';

/** An approved correction mends the punches of its day, or makes them. */
export function correctionEffect(gateway: Gateway) {
  const attendance = gateway.part(attendanceBook);
  const book = gateway.part(hrBook);
  const linked = gateway.part(linkedRecord);

  return ({ stored, user }: { stored: StoredHrRecord; user: GatewayUser }): undefined => {
    const { data, subjectUserId } = stored;
    const { actualIn, actualOut, attendanceId, day, shiftId } = data;
    const shift = linked(stored, 'SHIFT', shiftId, '班次');
    const times = { effectiveIn: String(actualIn), effectiveOut: String(actualOut) };
    const ofDay = attendance.ofDay(stored.tenantId, subjectUserId, String(day));
    // A request without an attendanceId expects no record at all, so one that has been made
    // meanwhile is refused as well.
    if (ofDay?.version !== (attendanceId ? data.expectedAttendanceVersion : undefined)) {
      throw refused('考勤记录在申请后已有变化，请取消已通过事项后重新申请。');
    }
    const facts = { ...attendance.marksOf(shift, times), ...times, corrected: true };
    if (ofDay) {
      // The corrected times replace the effective ones, while originalIn and originalOut keep what
      // was punched.
      const changed = { data: { ...ofDay.data, ...facts } };
      return void book.change(ofDay, user, 'CORRECTION_APPLIED', changed);
    }
    attendance.add(
      user,
      { data: facts, day: String(day), shift, subjectUserId },
      'CORRECTION_CREATED',
    );
  };
}
