import type { CommanderSession } from '@/api/agent/commander';

const STATUS_LABELS: Readonly<Record<string, string>> = {
  COMPLETED: '已完成',
  FAILED: '需处理',
  IDLE: '就绪',
  RUNNING: '执行中',
  WAITING_MODEL: '待模型就绪',
  WAITING_UI_ACTION: '待页面操控/确认',
  WAITING_USER_QUESTION: '待您确认问题',
  WAITING_WRITE_APPROVAL: '待您授权写入',
};

export function sessionLabel({ status, title }: CommanderSession): string {
  // An empty title gets the general name, and a status without a label is shown as it came.
  return `${title || '智能指挥会话'} · ${STATUS_LABELS[status] ?? status}`;
}

export function todoLabel(status: string): string {
  if (status === 'IN_PROGRESS') return '进行中';
  // Any status but these two reads as not yet started.
  return status === 'COMPLETED' ? '已完成' : '待执行';
}
