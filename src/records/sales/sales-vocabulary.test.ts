/*
 * Checks the stage path of opportunities, the validation of contact values and the order of
 * follow-ups, all through the index of the folder. Each test calls plain functions and compares
 * their results, with no shared state.
 */
import { expect, it } from 'vitest';

import {
  opportunityStageCells,
  opportunityStageStatus,
  opportunityStageSteps,
  sortFollowUps,
  validateContactValues,
} from '.';

it('walks the stage path of won and lost opportunities', () => {
  const spoken = (stage: string, lostAt?: string) =>
    opportunityStageSteps(stage, lostAt).map(({ label, note }) => label + note);
  // The path has five steps, so slice(3) leaves the last two.
  expect(spoken('WON').slice(3)).toEqual(['商务谈判，已完成', '赢单，已赢单']);
  expect(opportunityStageSteps('WON').every(({ done }) => done)).toBe(true);
  // A stage named in the third argument is not marked as done, although the opportunity was won.
  expect(opportunityStageSteps('WON', '', ['NEGOTIATION'])[3]).toMatchObject({
    done: false,
    note: '',
  });
  // The lost step takes the place of the stage where it happened, and the steps after it carry no
  // note.
  expect(spoken('LOST', 'PROPOSAL')).toEqual([
    '初步接洽，已完成',
    '需求确认，已完成',
    '失单，在方案报价阶段失单',
    '商务谈判',
    '赢单',
  ]);
  expect(opportunityStageSteps('LOST', 'PROPOSAL')[2]).toMatchObject({
    current: true,
    done: false,
    lost: true,
  });
  // Without the stage of the loss no step is marked at all.
  expect(
    opportunityStageSteps('LOST').some(({ current, done, lost }) => current || done || lost),
  ).toBe(false);
  const cells = ['WON', 'QUALIFICATION', 'LOST', 'FROZEN'].map((stage) =>
    opportunityStageCells(stage),
  );
  expect(cells).toEqual([5, 2, 0, 0]);
  expect(opportunityStageStatus('FROZEN')).toMatchObject({ known: false, label: '未知阶段' });
});

it('checks contact values only when there are any', () => {
  // Four characters are enough to tell the messages apart.
  const check = (mobile: string, email: string, reason: string) =>
    validateContactValues(mobile, email, reason).slice(0, 4);
  expect(check('', ' ', '')).toBe('');
  expect(check('138', '', '登记')).toBe('手机号需');
  expect(check('', 'a@b', '登记')).toBe('请填写有');
  expect(check('13800138000', '', ' ')).toBe('填写联系');
  expect(check('13800138000', 'a@b.cn', '因'.repeat(501))).toBe('使用目的');
  expect(check('13800138000', 'a@b.cn', '登记')).toBe('');
});

it('sorts follow-ups by occurrence, then by creation, newest first', () => {
  const at = (occurredAt: string, createdAt: string) => ({ createdAt, occurredAt });
  // The last two rows share their occurrence, so the later creation, '3', puts rows[2] ahead of
  // rows[1].
  const rows = [at('1', '1'), at('2', '1'), at('2', '3')];
  expect(sortFollowUps(rows)).toEqual([rows[2], rows[1], rows[0]]);
});
