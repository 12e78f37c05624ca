import type { AssignCommand, AssignmentEntityType } from '@/api/sales/assignment-suggestions';

/** An assignment with what is needed to find out about it later. */
export interface PendingAssignment {
  command: AssignCommand;
  entity: AssignmentEntityType;
  id: string;
  label: string;
  ownerName: string;
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

export function parsePendingAssignment(stored: unknown): PendingAssignment | undefined {
  const { command, entity, id, label, ownerName } = (stored ?? {}) as Partial<PendingAssignment>;
  if (!command?.requestId || !id || (entity !== 'LEAD' && entity !== 'CUSTOMER')) return undefined;
  return { command, entity, id, label: textOf(label), ownerName: textOf(ownerName) };
}

/** For the question whether to send it again. */
export function describeAssignment(pending: PendingAssignment | undefined): string[] {
  const { command, entity, label, ownerName } = pending ?? {};
  return [
    `${entity === 'LEAD' ? '线索' : '客户'}：${label || '上次选择的记录'}`,
    `接收人：${ownerName || '上次选择的成员'}`,
    `分配理由：${command?.reason ?? ''}`,
  ];
}
