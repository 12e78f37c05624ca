/*
 * Holds the questions offered to users and picks those that suit a user's scopes. The choice goes
 * by wording, so a question here has to spell a scope exactly as scopeNames does, or it is offered
 * to everybody.
 */
import type { BiAskExample } from '../../../src/api/bi/data-questions';
import type { GatewayUser } from '../../core/types';
import { scopeNames, scopesOf } from './inquiry';

export const approvalQuestions = ['等我审批的申请有哪些？', '等我审批的合同有多少？'];

const examples: Readonly<Record<string, readonly string[]>> = {
  业绩概览: ['本月业绩概览', '本部门本月业绩概览', '本企业今年业绩概览'],
  回款与合同: [
    '本月回款有多少？',
    '上月回款有多少？',
    '本季度签约合同有多少？',
    '今年回款按月分布',
    '本月回款谁最多？',
    '本月合同金额目标完成率',
  ],
  线索与客户: [
    '本月新增线索有多少？',
    '本月新增线索按来源分布',
    '本月新增客户有多少？',
    '现有客户有多少？',
    '本月新增联系人有多少？',
    '30天没跟进的客户有多少？',
  ],
  商机与跟进: [
    '今年新增商机漏斗',
    '本周跟进记录有多少？',
    '本周电话跟进有多少？',
    '本月跟进了多少客户？',
  ],
  审批: approvalQuestions,
};

/** Of a scope only whoever has it is asked to ask. */
export function examplesFor(user: GatewayUser): BiAskExample[] {
  const scopes = scopesOf(user);
  const closed = Object.entries(scopeNames)
    .filter(([scope]) => !scopes.some((own) => own === scope))
    .map(([, name]) => name);
  // If 本企业 is closed to the user, 本企业今年业绩概览 goes while 本月业绩概览, which names no scope, stays. A
  // category left without questions disappears.
  return Object.entries(examples).flatMap(([category, questions]) =>
    questions
      .filter((question) => !closed.some((name) => question.includes(name)))
      .map((question) => ({ category, question })),
  );
}

/** Offered where nothing better is known */
export const firstQuestions = ['本月业绩概览', '本月回款有多少？', '本月新增线索有多少？'];
