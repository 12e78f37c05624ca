/*
 * Applies an approved change of employment to the profile and the staff entry. All refusals come
 * before the first write, so a change that is too early or outdated leaves both untouched. The
 * staff entry is moved first, then the profile is changed with a reason that tells the old place
 * and the new one.
 */
import { hrCodeLabel } from '../../../src/api/hr/record-labels';
import { hrEffectFault } from '../../../src/api/hr/record-rules';
import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import type { Gateway, GatewayUser } from '../../core/types';
import { leftBehind } from '../approvals/left-behind';
import { hrBook } from './hr-book';
import { linkedRecord } from './linked-record';
import { refused } from './stored-record';
import type { StoredHrRecord } from './stored-record';

/**
 * A change that is not listed, such as TRANSFER, leaves the employment state as it is.
 */
const stateAfter: Readonly<Record<string, string>> = {
  ENTRY: 'PROBATION',
  EXIT: 'EXITED',
  REGULAR: 'REGULAR',
};

/** An approved change of employment moves profile and staff entry, never the account. */
export function employmentEffect(gateway: Gateway) {
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);
  const linked = gateway.part(linkedRecord);

  return ({ stored, user }: { stored: StoredHrRecord; user: GatewayUser }): undefined => {
    const { data } = stored;
    const profile = linked(stored, 'EMPLOYEE', data.profileId, '员工档案');
    const tooEarly = hrEffectFault(data, shanghaiToday(gateway.clock.now()));
    if (tooEarly) throw refused(tooEarly);
    // Any change to the profile since the request makes it void, as the old values it was based on
    // may be gone.
    if (profile.version !== data.expectedProfileVersion) {
      throw refused('员工档案在申请后已有变化，请取消已通过事项后重新申请。');
    }
    const change = String(data.changeType);
    // Empty fields are dropped here, so they cannot wipe out what the profile holds.
    const moved = Object.fromEntries(
      ['businessDepartment', 'departmentId', 'jobTitle', 'postId', 'workType']
        .filter((key) => data[key])
        .map((key) => [key, data[key]]),
    );
    // Later entries win: the profile first, then what is moved, then the state and the marks of
    // this kind of change.
    const next: Record<string, unknown> = {
      ...profile.data,
      ...moved,
      employmentState: stateAfter[change] ?? profile.data.employmentState,
      ...(change === 'ENTRY' && firstDay(profile.data, String(data.effectiveDate))),
      ...(['EXIT', 'TRANSFER'].includes(change) && { platformAccessHandover: 'PENDING_MANUAL' }),
    };
    // Who enters takes the place of the profile; from then on only what a change names is moved.
    const place = change === 'ENTRY' ? next : moved;
    people.changeStaff(String(profile.data.staffId), {
      left: change === 'EXIT',
      ...(place.departmentId ? { departmentId: String(place.departmentId) } : {}),
      ...(place.postId ? { postId: String(place.postId) } : {}),
    });
    // What leftBehind reports is asked for only on an exit; an empty answer is filtered out below.
    const reason = [
      `${placeText(profile.data)} → ${placeText(next)}`,
      change === 'EXIT' && gateway.part(leftBehind)(String(profile.data.staffId), user),
    ];
    book.change(
      profile,
      user,
      'EMPLOYMENT_APPLIED',
      { data: next },
      reason.filter(Boolean).join('；'),
    );
  };
}

/** Whoever comes back begins anew: the probation of the last time is over. */
function firstDay({ probationEnd }: Record<string, unknown>, entryDate: string) {
  // Dates are compared as text. A probation that ended in March is cleared for an entry in June of
  // the same year, one that ends in September is kept.
  return String(probationEnd) < entryDate ? { entryDate, probationEnd: '' } : { entryDate };
}

function placeText(data: Record<string, unknown>): string {
  const { businessDepartment, employmentState, jobTitle } = data;
  // A missing department or title leaves a gap between the dots, since join writes undefined as
  // nothing.
  return [businessDepartment, jobTitle, hrCodeLabel(employmentState)].join(' · ');
}
