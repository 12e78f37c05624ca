/*
 * Builds a list of departments and staff for the tenants: a company for each, its departments
 * below, and the people in them, partly from the gateway's user accounts and partly made up.
 * Members are derived from the finished departments, and both are built once per call of
 * memberDirectory, so users added to the gateway later don't appear. The lookups it returns read
 * these two collections.
 */
import type {
  WorkflowDirectoryDepartment,
  WorkflowDirectoryMember,
} from '../../../src/api/workflow/definitions';
import { tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';

export interface Member extends WorkflowDirectoryMember {
  /** Still works here. */
  active: boolean;
}

interface Department extends WorkflowDirectoryDepartment {
  /** None on the company itself */
  parentId?: string;
  tenantId: string;
}

/** Colleagues without an account for this application, by department. */
const others = { 生产制造部: 118, 客户服务部: 62, 财务部: 14, 人力资源部: 9 };
const surnames = [...'王李张刘陈杨黄赵吴周徐孙马朱胡郭何高罗郑梁谢宋唐许韩冯邓曹彭'];
const givenNames = [
  ...['建国', '秀兰', '志强', '晓燕', '海涛', '丽娟', '文博', '雨桐', '俊杰', '思琪', '立新'],
  ...['春梅', '永康', '佳宁', '振华', '若彤', '国栋', '静雯', '少华'],
];

/** Departments and members from whom approvers are chosen. */
export function memberDirectory(gateway: Gateway) {
  const departments = tenants.flatMap(departmentsOf);
  // Insertion order is kept: department by department, accounts before made-up people. The order
  // that under promises rests on it.
  const members = new Map(departments.flatMap(membersOf).map((member) => [member.userId, member]));

  return { departmentName, departments, find, members, nameOf, under };

  function departmentsOf({ id: tenantId, name }: (typeof tenants)[number]): Department[] {
    const company = { departmentId: seedId(`company ${tenantId}`, 0), name, tenantId };
    const staffed = gateway.users
      .filter((user) => user.tenantId === tenantId && user.department)
      .map(({ department }) => department);
    // The Set drops repeated names but keeps the order of first appearance among the users.
    const [sales = '', ...offices] = new Set(staffed);
    // The offices come last, so that some accounts stand behind everybody else.
    const names = [sales, ...(tenantId === tenants[0].id ? Object.keys(others) : []), ...offices];
    return [
      company,
      ...names.map((own) => ({
        departmentId: seedId(`department ${tenantId} ${own}`, 0),
        name: own,
        parentId: company.departmentId,
        tenantId,
      })),
    ];
  }

  // The company has no parentId and so takes no accounts itself.
  function membersOf({ departmentId, name, parentId, tenantId }: Department): Member[] {
    const accounts = gateway.users
      .filter((user) => parentId && user.tenantId === tenantId && user.department === name)
      .map((user) => ({ active: true, departmentId, displayName: user.name, userId: user.id }));
    const count = Object.entries(others).find(([own]) => own === name)?.[1] ?? 0;
    // Surnames step by 7 through 30 and given names by 1 through 19, so a pair repeats only after
    // 570 people. For nth 20, 140 % 30 = 20 and 20 % 19 = 1 give 梁秀兰.
    const rest = Array.from({ length: count }, (_, nth) => ({
      active: true,
      departmentId,
      displayName: `${surnames[(nth * 7) % surnames.length]}${givenNames[nth % givenNames.length]}`,
      userId: seedId(`member ${departmentId}`, nth),
    }));
    return [...accounts, ...rest];
  }

  /** The active members of a department and of those below it, always in the same order. */
  function under(departmentId: string): Member[] {
    // One level down is enough, as departmentsOf puts each department directly below its company.
    const own = departments
      .filter((department) => [department.departmentId, department.parentId].includes(departmentId))
      .map((department) => department.departmentId);
    return [...members.values()].filter(
      (member) => member.active && own.includes(member.departmentId),
    );
  }

  function find({ id }: Pick<GatewayUser, 'id'>): Member | undefined {
    return members.get(id);
  }

  function nameOf(userId: string): string | undefined {
    return members.get(userId)?.displayName;
  }

  function departmentName(departmentId: string): string | undefined {
    return departments.find((department) => department.departmentId === departmentId)?.name;
  }
}
