/*
 * Completes and checks profiles, changes of employment and performance reviews before they are
 * stored. Each rule resolves the ids in the input and overwrites sent values with those the
 * gateway holds, so names, numbers and versions do not depend on the form. Profiles and changes of
 * employment share one lookup for the names of department and post.
 */
import { hrLinkFaults } from '../../../src/api/hr/related-rules';
import { directory } from '../../core/directory';
import type { Gateway } from '../../core/types';
import { hrBook } from './hr-book';
import type { KindInput, KindRule } from './hr-kinds';
import { linkedRecord } from './linked-record';
import { checkMetrics, valuesOf } from './performance-score';
import { refused, refuseFaults } from './stored-record';

/** Profiles, changes of employment, and reviews of performance. */
export function staffKinds(gateway: Gateway) {
  const book = gateway.part(hrBook);
  const people = gateway.part(directory);
  const linked = gateway.part(linkedRecord);

  const EMPLOYEE: KindRule = (input) => {
    const { before, data, tenantId } = input;
    const person = people.staffMember(String(data.staffId));
    // Somebody unknown has no tenant either, so this one comparison refuses both a missing person
    // and one from elsewhere.
    if (person?.tenantId !== tenantId) throw refused('请选择用户中心的有效员工。');
    input.subjectUserId = `staff:${person.id}`;
    if (before && before.data.employmentState !== 'PRE_ENTRY') {
      // From here on only an approved change of employment moves these.
      const { departmentId, entryDate, postId, workType } = before.data;
      Object.assign(data, { departmentId, entryDate, postId, workType });
    }
    // The place is looked up after the stored ids were put back; the other way round, the names
    // could belong to ids that were only sent. The number is renewed at each save, while state,
    // handover and department snapshot are kept once stored.
    Object.assign(data, placeOf(input), {
      employeeNo: person.staffNo,
      employmentState: before?.data.employmentState ?? 'PRE_ENTRY',
      platformAccessHandover: before?.data.platformAccessHandover ?? 'NOT_REQUESTED',
      platformDepartmentSnapshot:
        before?.data.platformDepartmentSnapshot ?? people.departmentName(person.departmentId),
    });
  };

  const EMPLOYMENT: KindRule = (input) => {
    const { before, data, form, sent } = input;
    const profile = linked(input, 'EMPLOYEE', data.profileId, '员工档案');
    // The profile of a stored draft stays; saving it again accepts the profile as it is now.
    if (!before && sent.expectedProfileVersion !== profile.version) {
      // A form filled in from version 4 of a profile that is now at 5 ends here.
      throw refused('员工档案已有变化，请重新选择后再保存。');
    }
    refuseFaults(hrLinkFaults('EMPLOYMENT', form, { profileId: profile }));
    input.subjectUserId = profile.subjectUserId;
    Object.assign(data, placeOf(input), { expectedProfileVersion: profile.version });
  };

  const PERFORMANCE: KindRule = (input) => {
    const { data, secret, subjectUserId, tenantId } = input;
    if (!book.profileOf(subjectUserId, tenantId)) throw refused('请选择已有任职档案的员工。');
    // The metrics come first, because the actual values are checked against the result.
    data.metrics = checkMetrics(data.metrics, data.method);
    if (secret.actualValues) {
      secret.actualValues = valuesOf(data.metrics, secret.actualValues);
    }
  };

  return { EMPLOYEE, EMPLOYMENT, PERFORMANCE };

  /** Department and post with their names, as far as they are given. */
  function placeOf({ data, tenantId }: KindInput) {
    const { departmentId, postId } = data;
    const department = people.departmentsOf(tenantId).find(({ id }) => id === departmentId);
    const post = people.postsOf(tenantId).find(({ id }) => id === postId);
    // An id left empty gives an empty name; one that is given has to exist at each save, even if
    // it was stored before.
    if (departmentId && !department) throw refused('任职部门已不存在，请重新选择。');
    if (postId && !post) throw refused('岗位已不存在，请重新选择。');
    return { businessDepartment: department?.name ?? '', jobTitle: post?.name ?? '' };
  }
}
