/*
 * Completes candidates and interviews with what they take from the records they point at, and
 * refuses links that do not hold. Names pass down a chain: a candidate copies the title of its
 * position, and an interview copies from the candidate. The rules write into the input they are
 * given and return nothing.
 */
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

  const POSITION: KindRule = () => undefined;

  const CANDIDATE: KindRule = (input) => {
    const { before, data } = input;
    // A link that stays as stored is looked up without a list of statuses; only a new or changed
    // one has to point at an open position.
    const kept = before?.data.positionId === data.positionId;
    const position = linked(
      input,
      'POSITION',
      data.positionId,
      '招聘职位',
      kept ? undefined : ['OPEN'],
    );
    data.positionName = position.title;
  };

  const INTERVIEW: KindRule = (input) => {
    const { before, data, tenantId } = input;
    const kept = before?.data.candidateId === data.candidateId;
    const candidate = linked(
      input,
      'CANDIDATE',
      data.candidateId,
      '候选人',
      kept ? undefined : ['SCREENING', 'INTERVIEW'],
    );
    const interviewer = people
      .membersOf(tenantId)
      .find(({ userId }) => userId === data.interviewerUserId && mayInterview(userId));
    if (!interviewer) throw refused('请选择有效的面试员工。');
    // The interviewer, not the candidate, becomes the subject of the record, whatever subject was
    // sent.
    input.subjectUserId = subjectOf(interviewer.userId);
    const { candidateName, positionName, retentionUntil } = candidate.data;
    Object.assign(data, { candidateName, positionName, retentionUntil });
    input.title = interviewTitle(candidateName);
  };

  return { CANDIDATE, INTERVIEW, POSITION };
}
