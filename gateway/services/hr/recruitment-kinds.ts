import { shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import type { Gateway } from '../../core/types';
import { hrAccess } from './hr-access';
import type { KindRule } from './hr-kinds';
import { linkedRecord } from './linked-record';
import { interviewTitle, refused } from './stored-record';

/** Open positions, candidates and their interviews. */
export function recruitmentKinds(gateway: Gateway) {
  const { mayInterview, subjectOf } = gateway.part(hrAccess);
  const people = gateway.part(directory);
  const linked = gateway.part(linkedRecord);

  const POSITION: KindRule = ({ data }) => {
    if (Number(data.headcount) < 1) throw refused('招聘人数至少为1。');
  };

  const CANDIDATE: KindRule = (input) => {
    const { before, data } = input;
    const kept = before?.data.positionId === data.positionId;
    const position = linked(
      input,
      'POSITION',
      data.positionId,
      '招聘职位',
      kept ? undefined : ['OPEN'],
    );
    if (String(data.retentionUntil) < shanghaiToday(gateway.clock.now())) {
      throw refused('保留截止日不能早于今天。');
    }
    data.positionName = position.title;
  };

  const INTERVIEW: KindRule = (input) => {
    const { data, tenantId } = input;
    const candidate = linked(input, 'CANDIDATE', data.candidateId, '候选人', [
      'SCREENING',
      'INTERVIEW',
    ]);
    const interviewer = people
      .membersOf(tenantId)
      .find(({ userId }) => userId === data.interviewerUserId && mayInterview(userId));
    if (!interviewer) throw refused('请选择有效的面试员工。');
    input.subjectUserId = subjectOf(interviewer.userId);
    const { candidateName, positionName, retentionUntil } = candidate.data;
    Object.assign(data, { candidateName, positionName, retentionUntil });
    input.title = interviewTitle(candidateName);
  };

  return { CANDIDATE, INTERVIEW, POSITION };
}
