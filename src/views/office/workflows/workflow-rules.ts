/*
 * Holds the rules of a workflow draft as functions without shared state: how it begins, how its
 * nodes move, what is sent, and what is wrong with it first. Faults are looked for in the trimmed
 * draft, so the check sees the same text that would be sent. Node keys serve the editor alone:
 * trimming drops them, and a fault uses them to point back at a node.
 */
import type {
  WorkflowDefinition,
  WorkflowDefinitionCreate,
  WorkflowDefinitionStatus,
} from '@/api/workflow/definitions';
import { toneEntry } from '@/shared/crm-enum';
import type { CrmEnumEntry } from '@/shared/crm-enum';
import { createUuid } from '@/shared/random';

type WorkflowCommand = 'activate' | 'edit' | 'retire';

/** A node in the editor; the key tells it from the others while they move. */
export interface DraftNode {
  approverUserId: string;
  key: string;
  nodeName: string;
}

interface WorkflowDraft {
  definitionCode: string;
  name: string;
  nodes: DraftNode[];
  rootDepartmentId: string;
}

/** What is wrong with a draft, at a field or at one of a node, as `key nodeName`. */
export interface DraftFault {
  at: string;
  message: string;
}

/**
 * The messages in findDraftFault and its code pattern repeat these limits as literals, so a new
 * limit has to be entered there too.
 */
export const MOST_NODES = 20;
export const NAME_LIMIT = 120;
export const NODE_NAME_LIMIT = 100;
export const CODE_LIMIT = 64;

export const WORKFLOW_STATUSES: Readonly<Record<WorkflowDefinitionStatus, CrmEnumEntry>> = {
  ACTIVE: toneEntry('success', '已发布', '新申请按这个流程审批。'),
  DRAFT: toneEntry('neutral', '草稿', '发布后才接受申请。'),
  RETIRED: toneEntry('neutral', '已停用', '不再接受新申请。'),
};

/**
 * A published workflow has to be retired before it can be edited, and a retired one cannot be
 * activated as it is.
 */
const ALLOWED: Readonly<Record<WorkflowCommand, readonly WorkflowDefinitionStatus[]>> = {
  activate: ['DRAFT'],
  edit: ['DRAFT', 'RETIRED'],
  retire: ['ACTIVE'],
};

export const unavailableApproversText = ({
  unavailableApprovers: gone = [],
}: Pick<WorkflowDefinition, 'unavailableApprovers'>) =>
  `审批人已离职或不能审批：${gone.map(({ displayName }) => displayName || '姓名暂不可用').join('、')}`;

export const allowsCommand = (status: WorkflowDefinitionStatus, command: WorkflowCommand) =>
  ALLOWED[command].includes(status);

export const newNode = (nodeName = '', approverUserId = ''): DraftNode => ({
  approverUserId,
  key: createUuid(),
  nodeName,
});

export const approversOf = ({ nodes }: { nodes: readonly { approverUserId: string }[] }) =>
  nodes.map(({ approverUserId }) => approverUserId);

/** An empty draft, or one that begins as a workflow or as its copy. */
export function newDraft(from?: WorkflowDefinition, copy = false): WorkflowDraft {
  // A copy leaves its code empty, as the source already uses that one. Spreading the name cuts it
  // between whole characters rather than inside a surrogate pair. Nodes are built anew with their
  // own keys, so editing them leaves the source alone; without a source there is one blank node to
  // start with.
  return {
    definitionCode: copy ? '' : (from?.definitionCode ?? ''),
    name:
      from && copy ? [...`${from.name}（副本）`].slice(0, NAME_LIMIT).join('') : (from?.name ?? ''),
    nodes: from?.nodes.map((node) => newNode(node.nodeName, node.approverUserId)) ?? [newNode()],
    rootDepartmentId: from?.rootDepartmentId ?? '',
  };
}

/** The same list when the node cannot go there. */
export function moveNode(nodes: readonly DraftNode[], from: number, to: number): DraftNode[] {
  const moved = [...nodes];
  // The node is taken out only if its target lies within the list; otherwise the result is a copy
  // in the old order. The target counts in the list after removal: moving 0 to 2 in A, B, C leaves
  // B, C and then puts A at the end.
  const [node] = from >= 0 && to >= 0 && to < nodes.length ? moved.splice(from, 1) : [];
  if (node) moved.splice(to, 0, node);
  return moved;
}

/** As it is sent. */
export function trimmedDraft(draft: WorkflowDraft): WorkflowDefinitionCreate {
  return {
    definitionCode: draft.definitionCode.trim(),
    name: draft.name.trim(),
    nodes: draft.nodes.map(({ approverUserId, nodeName }) => ({
      approverUserId,
      nodeName: nodeName.trim(),
    })),
    rootDepartmentId: draft.rootDepartmentId,
  };
}

export const isSameWorkflow = (one: WorkflowDefinitionCreate, other: WorkflowDefinitionCreate) =>
  JSON.stringify(contentOf(one)) === JSON.stringify(contentOf(other));

/**
 * Arrays fix the order of the values, so the JSON texts can be compared. The code is left out,
 * while the order of nodes counts: moving one is a change.
 */
const contentOf = ({ name, nodes, rootDepartmentId }: WorkflowDefinitionCreate) => [
  name,
  rootDepartmentId,
  nodes.map((node) => [node.nodeName, node.approverUserId]),
];

/** The first thing that is wrong with a draft. Only a new one has a code to choose. */
export function findDraftFault(
  draft: WorkflowDraft,
  known: {
    /** Of the other workflows */
    codes: ReadonlySet<string>;
    departments: ReadonlySet<string>;
    isNew: boolean;
    members: ReadonlySet<string>;
  },
): DraftFault | undefined {
  const { definitionCode, name, nodes, rootDepartmentId } = trimmedDraft(draft);
  // One first character and 1 to 63 more give the 2 to 64 of the message.
  if (known.isNew && !/^[A-Za-z0-9][A-Za-z0-9._-]{1,63}$/.test(definitionCode)) {
    return {
      at: 'definitionCode',
      message: '流程编码需为2至64位字母、数字、点、下划线或短横线',
    };
  }
  if (known.isNew && known.codes.has(definitionCode)) {
    return { at: 'definitionCode', message: '流程编码已被使用，请换一个' };
  }
  if (!name || name.length > NAME_LIMIT) {
    return { at: 'name', message: '请填写不超过120字的流程名称' };
  }
  if (!known.departments.has(rootDepartmentId)) {
    return { at: 'rootDepartmentId', message: '请选择本租户有效部门' };
  }
  if (nodes.length < 1 || nodes.length > MOST_NODES) {
    return { at: 'nodes', message: '请配置1至20个顺序审批节点' };
  }
  for (const [index, { approverUserId, nodeName }] of nodes.entries()) {
    // Trimmed nodes have lost their keys, but keep their order, so the index finds the key in the
    // draft.
    const key = draft.nodes[index]?.key;
    // The first node with the name is found, so the later one is at fault: in A, B, A the node at
    // 2 finds 0, which is smaller.
    const repeated = nodes.findIndex((node) => node.nodeName === nodeName) < index;
    if (!nodeName || nodeName.length > NODE_NAME_LIMIT || repeated) {
      return { at: `${key} nodeName`, message: '节点名称必填、不重复且不超过100字' };
    }
    if (!known.members.has(approverUserId)) {
      return {
        at: `${key} approver`,
        message: '请为每个节点选择已加载的活动成员；可加载更多成员',
      };
    }
  }
  return undefined;
}
