import type { AssignCommand, AssignmentEntityType } from '@/api/sales/assignment-suggestions';

/** An assignment with what is needed to find out about it later. */
export interface PendingAssignment {
  command: Omit<AssignCommand, 'requestId'>;
  entity: AssignmentEntityType;
  id: string;
  label: string;
  ownerName: string;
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
