import type { HrDepartment, HrPost, HrStaff } from '../../../src/api/hr/master';
import { directory } from '../../core/directory';
import type { Member, StaffMember } from '../../core/directory';
import type { Gateway } from '../../core/types';

const root = '/crm-hr/v1/hr/master';
const pages = ['/hr/employees'];

/** Staff, posts and departments of the user centre, as HR reads them. */
export function registerHrMaster(gateway: Gateway): void {
  const people = gateway.part(directory);

  gateway.get<never, HrStaff[]>(
    `${root}/staffs`,
    ({ tenantId }) => {
      const accounts = people.membersOf(tenantId);
      return people
        .staffOf(tenantId)
        .filter(({ left }) => !left)
        .map((person) =>
          staffAnswer(
            person,
            accounts.filter(({ staffId }) => staffId === person.id),
          ),
        );
    },
    { buttons: ['CRM_HR_EMPLOYEE_MANAGE'], pages },
  );

  gateway.get<never, HrPost[]>(
    `${root}/posts`,
    ({ tenantId }) =>
      people.postsOf(tenantId).map(({ code, id, name, remark, sort, version }) => ({
        postCode: code,
        postId: id,
        postName: name,
        postSort: sort,
        remark,
        version,
      })),
    { pages },
  );

  gateway.get<never, HrDepartment[]>(
    `${root}/departments`,
    ({ tenantId }) => people.departmentsOf(tenantId).map(({ id, name }) => ({ id, name })),
    { pages },
  );

  function staffAnswer(person: StaffMember, accounts: readonly Member[]): HrStaff {
    const { departmentId, id, name, postId, staffNo, version } = person;
    return {
      accounts: accounts.map(({ displayName }) => ({ displayName })),
      fields: {
        departmentName: people.departmentName(departmentId),
        deptId: departmentId,
        postId,
        sharedMasterEditable: true,
        staffName: name,
        staffNo,
      },
      id,
      version,
    };
  }
}
