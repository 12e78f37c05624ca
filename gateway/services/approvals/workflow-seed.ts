/*
 * Builds the stored approval workflows of the first tenant. The approver nodes are constants
 * shared by several workflows, except the seal check, whose approver is picked from the tenant's
 * members at call time. An inner helper turns each row into a full record and derives revision and
 * age from code and version.
 */
import type { WorkflowDefinitionStatus, WorkflowNode } from '../../../src/api/workflow/definitions';
import { directory } from '../../core/directory';
import { staff, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import type { StoredWorkflow } from './workflow-book';

const day = 24 * 60 * 60 * 1000;

const manager = { approverUserId: staff.manager.id, nodeName: '部门负责人审批' };
const finance = { approverUserId: staff.tenantAdmin.id, nodeName: '财务复核' };
const director = { approverUserId: staff.everything.id, nodeName: '总经理终审' };

export function seedWorkflows(gateway: Gateway): StoredWorkflow[] {
  const { departmentsOf, membersOf } = gateway.part(directory);
  const [{ id: tenantId }] = tenants;
  const rootDepartmentId = departmentsOf(tenantId)[0]?.id ?? '';
  const colleagues = membersOf(tenantId);
  // The last member whose id contains a hyphen checks the seals. With no such member the approver
  // id is an empty string.
  const keeper = colleagues.filter(({ userId }) => userId.includes('-')).at(-1)?.userId ?? '';
  const keepsSeals = { approverUserId: keeper, nodeName: '印章管理员核对' };

  return [
    workflow('CONTRACT-REVIEW', '合同审批', [manager, finance, director], 3),
    workflow('SALES-RECEIPT', '回款与开票审批', [finance], 1),
    workflow('DIRECTOR-REVIEW', '总经理审批', [director], 1),
    workflow('OFFICE-GENERAL', '办公申请', [manager], 2),
    workflow('OFFICE-SEAL', '用印与外借审批', [manager, keepsSeals, director], 1),
    workflow(
      'SALES-DISCOUNT',
      '特价与折扣审批',
      [manager, finance, keepsSeals, director],
      3,
      'DRAFT',
    ),
    workflow('TRAVEL', '差旅申请', [manager, finance], 1, 'RETIRED'),
    workflow('SAMPLE-LOAN', '样机外借申请', [manager], 0, 'DRAFT'),
  ];

  function workflow(
    definitionCode: string,
    name: string,
    nodes: WorkflowNode[],
    currentVersion: number,
    status: WorkflowDefinitionStatus = 'ACTIVE',
  ): StoredWorkflow {
    // Length of the code plus version, in days: CONTRACT-REVIEW has 15 characters and version 3,
    // so it was updated 18 days before the gateway's clock.
    const age = (definitionCode.length + currentVersion) * day;
    // Version 0 is stored as null with revision 1; version 3 gives revision 7. Each node is copied
    // because the constants above are shared: an edit to one stored node would otherwise show in
    // other workflows.
    return {
      currentVersion: currentVersion || null,
      definitionCode,
      id: seedId(`workflow ${definitionCode}`, 0),
      name,
      nodes: nodes.map((node) => ({ ...node })),
      revision: currentVersion * 2 + 1,
      rootDepartmentId,
      status,
      tenantId,
      updatedAt: new Date(gateway.clock.now() - age).toISOString(),
    };
  }
}
