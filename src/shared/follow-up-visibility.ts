/**
 * Wording that tells users who can see a record and a visit result, with the selectable visibility
 * values.
 */
export const TEAM_VISIBILITY_HELP =
  '对象团队：能打开这条记录的同事都能看到，包括负责人、共享的同事、负责人的部门经理、管理员，以及被授予‘本租户’查看范围的同事；共享在转交、进入公海后仍保留。';

export const VISIT_RESULT_VISIBILITY_OPTIONS = [
  { label: '仅回访负责人和管理员', value: 'OWNER_ONLY' },
  { label: '对象团队', value: 'TEAM' },
] as const;

export const VISIT_RESULT_OWNER_ONLY_NOTE = '结果仅回访负责人和管理员可见';
