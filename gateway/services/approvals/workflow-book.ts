/*
 * Holds the workflows of the tenants in memory and guards how they change. A workflow starts as a
 * draft, is activated, then retired, and has to be edited back into a draft before it can be
 * activated again. Saving and activating both go through checked, which refuses approvers who
 * can't decide under the root department. The methods hand out the stored objects themselves,
 * except answerOf, which makes the copy for clients.
 */
import type {
  WorkflowDefinition,
  WorkflowDefinitionCreate,
  WorkflowNode,
} from '../../../src/api/workflow/definitions';
import { directory } from '../../core/directory';
import { conflict, forbidden, GatewayError, invalid, notFound } from '../../core/error';
import { isAdministrator } from '../../core/rights';
import { textOf } from '../../core/text-of';
import type { Gateway, GatewayUser } from '../../core/types';
import { moveVersion } from '../../core/version';
import { approvers } from './approvers';
import { seedWorkflows } from './workflow-seed';

export interface StoredWorkflow extends WorkflowDefinition {
  tenantId: string;
}

/** The workflows that applications run through. */
export function workflowBook(gateway: Gateway) {
  const colleagues = gateway.part(directory);
  const people = gateway.part(approvers);
  const workflows = new Map(
    seedWorkflows(gateway).map((workflow) => [workflow.id, workflow] as const),
  );

  return { add, answerOf, change, managed, ofTenant, published, run };

  // The array is new on each call, so callers may sort it, but the workflows in it are the stored
  // ones.
  function ofTenant(tenantId: string): StoredWorkflow[] {
    return [...workflows.values()].filter((workflow) => workflow.tenantId === tenantId);
  }

  /** The one that new applications with this code run on. */
  function published(tenantId: string, code: unknown): StoredWorkflow {
    const found = ofTenant(tenantId).find(
      ({ definitionCode, status }) => status === 'ACTIVE' && definitionCode === code,
    );
    if (!found) throw invalid({ definitionCode: '该流程已停用或不存在，请重新选择。' });
    return found;
  }

  // A workflow of another tenant is answered like an unknown id, so its existence isn't given
  // away.
  function managed(id: string | undefined, user: GatewayUser): StoredWorkflow {
    if (!isAdministrator(user)) throw forbidden();
    const workflow = workflows.get(id ?? '');
    if (workflow?.tenantId !== user.tenantId) throw notFound();
    return workflow;
  }

  function add(tenantId: string, sent: WorkflowDefinitionCreate): StoredWorkflow {
    const code = textOf(sent.definitionCode);
    // One letter or digit and 1 to 63 further characters: 2 to 64 in all.
    if (!/^[A-Za-z0-9][\w.-]{1,63}$/.test(code)) {
      throw invalid({ definitionCode: '流程编码不符合要求。' });
    }
    // Drafts and retired workflows hold on to their code too. So published can't meet two active
    // ones with the same code among those added here.
    if (ofTenant(tenantId).some(({ definitionCode }) => definitionCode === code)) {
      const message = '流程编码已被使用。';
      throw new GatewayError(409, { code: 'WORKFLOW_CODE_TAKEN', message });
    }
    const workflow: StoredWorkflow = {
      ...checked(tenantId, sent),
      definitionCode: code,
      id: crypto.randomUUID(),
      revision: 1,
      status: 'DRAFT',
      tenantId,
      updatedAt: gateway.clock.iso(),
    };
    workflows.set(workflow.id, workflow);
    return workflow;
  }

  /** What is edited becomes a draft; running applications keep the nodes that they began with. */
  function change(
    workflow: StoredWorkflow,
    sent: Omit<WorkflowDefinitionCreate, 'definitionCode'>,
  ): StoredWorkflow {
    if (workflow.status === 'ACTIVE') throw conflict('请先停用流程，再编辑。');
    // checked runs before anything is assigned, so a refused edit leaves the workflow as it was.
    // It returns only name, nodes and root department; nothing else that was sent gets stored.
    Object.assign(workflow, checked(workflow.tenantId, sent), { status: 'DRAFT' });
    return touch(workflow);
  }

  function run(workflow: StoredWorkflow, action: 'activate' | 'retire'): StoredWorkflow {
    // A retired workflow can't be activated directly; change has to make it a draft first.
    if (workflow.status !== (action === 'activate' ? 'DRAFT' : 'ACTIVE')) {
      throw conflict('流程状态已变化，请刷新后重试。');
    }
    if (action === 'activate') {
      // Somebody may have left since the draft was saved.
      checked(workflow.tenantId, workflow);
      // Counts activations, not edits: the first gives 1, and after retiring, editing and
      // activating again it is 2. Applications record it as their definitionVersion.
      workflow.currentVersion = (workflow.currentVersion ?? 0) + 1;
    }
    workflow.status = action === 'activate' ? 'ACTIVE' : 'RETIRED';
    return touch(workflow);
  }

  // revision rises with each edit, activation and retirement. Callers compare it with the one the
  // client last saw, so every change to a stored workflow has to end here.
  function touch(workflow: StoredWorkflow): StoredWorkflow {
    workflow.revision += 1;
    moveVersion(gateway, workflow);
    return workflow;
  }

  function checked(tenantId: string, sent: Omit<WorkflowDefinitionCreate, 'definitionCode'>) {
    const name = textOf(sent.name);
    // Anything but an array counts as no nodes and is refused below by the minimum of one.
    const nodes: WorkflowNode[] = (Array.isArray(sent.nodes) ? sent.nodes : []).map((node) => ({
      approverUserId: textOf(node.approverUserId),
      nodeName: textOf(node.nodeName),
    }));
    // Searching only the tenant's own departments keeps foreign ids out, before under is asked for
    // the members of the root.
    const root = colleagues.departmentsOf(tenantId).find(({ id }) => id === sent.rootDepartmentId);
    if (!name || name.length > 120) throw invalid({ name: '请填写不超过120字的流程名称。' });
    if (!root) throw invalid({ rootDepartmentId: '请选择本租户有效部门。' });
    const names = new Set(nodes.map(({ nodeName }) => nodeName));
    const named = nodes.every(({ nodeName }) => nodeName && nodeName.length <= 100);
    // Two nodes with one name leave a Set of 1 for 2 nodes and are refused. The same approver at
    // several nodes is allowed.
    if (nodes.length < 1 || nodes.length > 20 || !named || names.size < nodes.length) {
      throw invalid({ nodes: '节点须为1至20个，名称必填且不重复。' });
    }
    const able = new Set(people.under(root.id).map(({ userId }) => userId));
    if (nodes.some(({ approverUserId }) => !able.has(approverUserId))) {
      throw invalid({ nodes: '有审批人已不在根部门、已离职或不能办理审批，请重新指定。' });
    }
    return { name, nodes, rootDepartmentId: root.id };
  }

  // Drops the tenantId and, unless the workflow is retired, names the approvers who stand in the
  // way. Somebody who moved to a department outside the root is named on a draft, which could not
  // be activated with them, but not on an active workflow as long as they can still decide.
  function answerOf({ tenantId: _, ...workflow }: StoredWorkflow): WorkflowDefinition {
    const { nodes, rootDepartmentId, status } = workflow;
    if (status === 'RETIRED') return workflow;
    // A draft is only published with members of its department.
    const members = status === 'DRAFT' ? people.under(rootDepartmentId) : undefined;
    const gone = nodes.filter(({ approverUserId: id }) =>
      members ? !members.some(({ userId }) => userId === id) : !people.decides(id),
    );
    // Somebody who approves at several nodes is named once.
    const unavailableApprovers = [...new Set(gone.map((node) => node.approverUserId))].map(
      (userId) => ({ displayName: colleagues.nameOf(userId) ?? '', userId }),
    );
    return { ...workflow, unavailableApprovers };
  }
}
