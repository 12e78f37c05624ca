/*
 * Answers three read-only requests of the HR forms: which records another record may link to,
 * which people can be picked, and who may review a given record. Linkable records are first
 * narrowed by rights and status, then searched, sorted and paged, so the total counts just what is
 * offered. Reviewers come from the same function that checks the choice on submit, which keeps
 * list and check in agreement.
 */
import { HR_FIELD_SCHEMAS } from '../../../src/api/hr/record-fields';
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import { hrManageCode, hrSensitiveCode } from '../../../src/api/hr/record-rights';
import type { HrDirectoryEntry, HrRecordPage } from '../../../src/api/hr/records';
import { shanghaiToday } from '../../../src/shared/date-range';
import { asked } from '../../core/asked';
import { directory } from '../../core/directory';
import { forbidden } from '../../core/error';
import { moneyText, sumOf } from '../../core/money';
import { pageOf } from '../../core/paging';
import type { Gateway } from '../../core/types';
import { attendanceBook } from './attendance-book';
import { holdsOn, hrAccess } from './hr-access';
import { hrActions } from './hr-actions';
import { hrBook } from './hr-book';
import { kindFor } from './hr-records';
import { inOrder } from './stored-record';

const root = '/crm-hr/v1/hr';

/** What a linked record must be like before another one may name it. */
const linkable: Partial<Record<HrRecordKind, readonly string[]>> = {
  CANDIDATE: ['SCREENING', 'INTERVIEW'],
  POSITION: ['OPEN'],
  SOCIAL_ENROLLMENT: ['ACTIVE'],
  SOCIAL_POLICY: ['ACTIVE'],
  SOCIAL_STATEMENT: ['CONFIRMED'],
};

/** Employees are named by records without a field for them, too. */
const mayName = (base: HrRecordKind, target: HrRecordKind): boolean =>
  target === 'EMPLOYEE' || HR_FIELD_SCHEMAS[base].some((field) => field.target === target);

/** Records and people that the forms offer. */
export function registerHrChoices(gateway: Gateway): void {
  const access = gateway.part(hrAccess);
  const actions = gateway.part(hrActions);
  const attendance = gateway.part(attendanceBook);
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);

  gateway.get<never, HrRecordPage>(`${root}/choices`, ({ query, tenantId, user }) => {
    const base = kindFor(user, query.get('base'));
    const target = query.get('target') as HrRecordKind;
    if (target === 'CANDIDATE' && !holdsOn(user, target, 'CRM_HR_CANDIDATE_SENSITIVE')) {
      throw forbidden('候选人资料单独授权。');
    }
    // Shifts and attendance are looked up for the caller's own subject, which is why they are
    // returned before the test for the right to manage.
    const own = access.subjectOf(user.id);
    const offered = () => {
      if (target === 'SHIFT') {
        const shifts = attendance.shiftsOf(tenantId, own);
        const today = shanghaiToday(gateway.clock.now());
        // Who comes now comes in a shift of today.
        return base === 'ATTENDANCE'
          ? shifts.filter((shift) => attendance.appliesOn(shift, today))
          : shifts;
      }
      if (target === 'ATTENDANCE') return attendance.ofSubject(tenantId, own);
      if (!holdsOn(user, base, hrManageCode(base)) || !mayName(base, target)) throw forbidden();
      // A target kind without an entry is offered in every status: a statement must be CONFIRMED,
      // but an employee profile is not filtered by status.
      const statuses = linkable[target];
      return book
        .ofKind(tenantId, target)
        .filter(({ status }) => !statuses || statuses.includes(status));
    };
    // Who left is neither put on a shift nor paid by a new policy.
    const working = ['SHIFT', 'SOCIAL_ENROLLMENT'].includes(base);
    const { names } = asked(query);
    // The search covers title, name of the person and employee number; a record without a number
    // counts as having an empty one.
    const found = offered()
      .filter(
        ({ data, subjectUserId, title }) =>
          names(title, book.nameOfSubject(subjectUserId), String(data.employeeNo ?? '')) &&
          !(working && data.employmentState === 'EXITED'),
      )
      .sort(inOrder(target));
    const { items, total } = pageOf(found, query);
    const code = hrSensitiveCode(base);
    // The right is tested on the record being written, not on the statement, and a base kind
    // without a sensitive code gets no amounts.
    const tellsAmounts = target === 'SOCIAL_STATEMENT' && code && holdsOn(user, base, code);
    return {
      items: items.map((stored) => {
        const answer = book.answerOf(stored, user);
        if (!tellsAmounts) return answer;
        const { employeeHousing, employeeSocial } = stored.secret;
        // Adds the two shares of the employee: 120 for housing and 80.5 for social insurance give
        // 200.5. The sum goes into a copy of the answer, so the stored record keeps its data.
        const personalAmount = moneyText(sumOf([employeeHousing, employeeSocial].map(String)));
        return { ...answer, data: { ...answer.data, personalAmount } };
      }),
      total,
    };
  });

  gateway.get<never, HrDirectoryEntry[]>(`${root}/directory`, ({ query, tenantId, user }) => {
    const kind = kindFor(user, query.get('kind'));
    // The days of those who left are still summed up.
    const sumsUp = ['ATTENDANCE', 'CORRECTION', 'LEAVE'].includes(kind);
    // For interviews the list shrinks to those who may hold one; other kinds skip this test.
    const offered = (sumsUp ? people.accountsOf(tenantId) : people.membersOf(tenantId)).filter(
      ({ userId }) => kind !== 'INTERVIEW' || access.mayInterview(userId),
    );
    // The staff id is added for employee profiles alone; for other kinds the spread of false adds
    // nothing.
    return offered.map(({ departmentId, displayName, staffId, userId }) => ({
      departmentName: people.departmentName(departmentId) ?? '',
      displayName,
      ...(kind === 'EMPLOYEE' && { staffId: staffId ?? '' }),
      userId,
    }));
  });

  gateway.get<never, HrDirectoryEntry[]>(`${root}/reviewers`, ({ query, user }) => {
    // Throws notFound for a missing id or a record that the caller may not read, before any
    // reviewer is named.
    const stored = book.readable(query.get('recordId') ?? '', user);
    // The caller stands in as the applicant and so does not appear in the list.
    return actions.reviewersOf(stored, user).map(({ id: userId, name }) => {
      const member = people.member(userId);
      return {
        departmentName: people.departmentName(member?.departmentId ?? '') ?? '',
        displayName: member?.displayName ?? name,
        userId,
      };
    });
  });
}
