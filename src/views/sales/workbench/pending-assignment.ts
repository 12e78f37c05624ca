import type { AssignCommand, AssignmentEntityType } from '@/api/sales/assignment-suggestions';

/** An assignment that was sent and whose outcome is still open. */
export interface PendingAssignment {
  command: AssignCommand;
  entity: AssignmentEntityType;
  id: string;
  label: string;
  ownerName: string;
}

const keyOf = (identity: string) => `crm-u15-assignment:${identity}`;
const textOf = (value: unknown) => (typeof value === 'string' ? value : '');

/** Throws when the storage or what it holds cannot be read. */
export function readPendingAssignment(identity: string): PendingAssignment | undefined {
  const stored = JSON.parse(
    sessionStorage.getItem(keyOf(identity)) ?? 'null',
  ) as null | Partial<PendingAssignment>;
  const { command, entity, id } = stored ?? {};
  if (!command?.requestId || !id || (entity !== 'LEAD' && entity !== 'CUSTOMER')) return undefined;
  return {
    command,
    entity,
    id,
    label: textOf(stored?.label),
    ownerName: textOf(stored?.ownerName),
  };
}

export function keepPendingAssignment(identity: string, pending: PendingAssignment): void {
  sessionStorage.setItem(keyOf(identity), JSON.stringify(pending));
}

export function dropPendingAssignment(identity: string): void {
  sessionStorage.removeItem(keyOf(identity));
}
