import { hrActionLabel } from '@/api/hr/record-labels';
import type { HrRecord } from '@/api/hr/records';
import { EDIT_ACTION, VIEW_ACTION } from '@/records/desktop/records-page';
import type { ListAction } from '@/records/desktop/records-page';

export const emptyActionInputs = () => ({
  reviewerUserId: '',
  score: '',
  summary: '',
  /** The employee profile of somebody who is hired */
  target: { id: '', label: '' },
  /** By the names of the metrics */
  values: {} as Record<string, string>,
});

export type ActionInputs = ReturnType<typeof emptyActionInputs>;

/** They cannot be taken back, or end what others rely on. */
export const DANGEROUS = [
  'ANONYMIZE',
  'CANCEL',
  'CANCEL_APPROVED',
  'DISABLE',
  'REJECT',
  'WITHDRAW',
];

const explained = [
  'ANONYMIZE',
  'ARCHIVE',
  'CANCEL',
  'CANCEL_APPROVED',
  'CLOSE',
  'EVALUATE',
  'FEEDBACK',
  'HANDOVER',
  'REJECT',
  'UPDATE_PROGRESS',
  'WITHDRAW',
];

export const needsReason = (action: string) => explained.includes(action);

/** What the explanation of an action is called; a self-evaluation has a field of its own. */
export function reasonLabel(action: string): string {
  if (action === 'FEEDBACK') return '面试反馈';
  return action === 'EVALUATE' ? '核对依据 / 评分意见' : '操作说明';
}

/** What is missing before an action can be taken, the empty text when nothing is. */
export function faultOfAction(action: string, reason: string, inputs: ActionInputs): string {
  const unexplained = !reason.trim();
  switch (action) {
    case 'EVALUATE':
      return unexplained ? '请填写评分意见。' : '';
    case 'FEEDBACK':
      return unexplained || inputs.score === '' ? '请填写评分和反馈。' : '';
    case 'HIRE':
      return inputs.target.id ? '' : '请选择已存在的人事员工档案。';
    case 'SELF_EVALUATE':
      return inputs.summary.trim() ? '' : '请填写自评内容。';
    case 'SUBMIT':
      return inputs.reviewerUserId ? '' : '请选择其他有效员工为审核人。';
    case 'UPDATE_PROGRESS':
      return unexplained ? '请填写实际值依据 / 进展说明。' : '';
    default:
      return unexplained && needsReason(action) ? '请填写本次操作说明。' : '';
  }
}

/** The buttons in the row of a record. */
export function rowActions({ actions, kind, status }: HrRecord): ListAction[] {
  const usual = [VIEW_ACTION, ...(actions.includes('EDIT') ? [EDIT_ACTION] : [])];
  if (kind !== 'INTERVIEW' || status !== 'SCHEDULED') return usual;
  const feedback = { key: 'FEEDBACK', label: '录入面试结果' };
  // A narrow window shows the first one only, which should be of use.
  return actions.includes('FEEDBACK')
    ? [feedback, ...usual]
    : [...usual, { ...feedback, disabled: true, hint: '由面试员工录入' }];
}

/** What cannot be done yet says why, to those who keep the records. */
function waiting({ actions, kind, status }: HrRecord): ListAction[] {
  const later = (key: string, hint: string) =>
    actions.includes(key) ? [] : [{ disabled: true, hint, key, label: hrActionLabel(kind, key) }];
  if (kind === 'CANDIDATE' && status === 'INTERVIEW' && actions.includes('EDIT')) {
    return later('OFFER', '至少完成一次面试反馈后才能拟录用');
  }
  if (kind !== 'SOCIAL_STATEMENT' || status !== 'CONFIRMED') return [];
  return later('REOPEN', '工资单已引用；工资单尚未发布时，可先在其中清空关联');
}

/** The menu behind them; `keeps` is true for those who may add such records. */
export function rowMenu(record: HrRecord, keeps: boolean): ListAction[] {
  const { actions, kind } = record;
  const steps = actions.filter((key) => key !== 'EDIT');
  return [
    { key: 'history', label: '管理历史', looks: true },
    ...(keeps ? waiting(record) : []),
    ...steps.map((key) => ({
      danger: DANGEROUS.includes(key),
      key,
      label: hrActionLabel(kind, key),
      looks: key === 'REVEAL',
    })),
  ];
}

/** Some steps are a confirmation by name. */
export const confirmText = (label: string) => (label.startsWith('确认') ? label : `确认${label}`);
