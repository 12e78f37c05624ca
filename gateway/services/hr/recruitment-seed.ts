/*
 * Builds the sample positions, candidates and interviews. The order matters, because candidates
 * take ids and titles from the positions built before them, and interviews take theirs from the
 * candidates. Dates are counted from the day passed in, so the samples keep their distance from
 * it.
 */
import { addDays } from '../../../src/shared/date-range';
import { staff as accounts } from '../../core/people';
import type { HrSamples } from './hr-seed';
import type { StoredHrRecord } from './stored-record';

const positions = [
  ['华东区域客户经理', '华东销售一部', 3, '杭州', 'OPEN'],
  ['数控装配技师', '生产制造部', 8, '杭州', 'OPEN'],
  ['售后服务工程师', '客户服务部', 2, '苏州', 'CLOSED'],
  ['成本会计', '财务部', 1, '杭州', 'DRAFT'],
] as const;

/** The status, and for how many more days the data may be kept. */
const candidates = [
  ['苏晓岚', 0, '招聘网站', 'INTERVIEW', 160],
  ['顾明远', 0, '内部推荐', 'SCREENING', 150],
  ['叶书宁', 1, '招聘网站', 'APPLIED', 175],
  ['程立航', 1, '校园招聘', 'OFFERED', 120],
  ['薛景川', 2, '招聘网站', 'REJECTED', -12],
] as const;

/** Open positions, who applied for them, and the interviews. */
export function seedRecruitment({ profileOf, record, today }: HrSamples): StoredHrRecord[] {
  const open = positions.map(([title, businessDepartment, headcount, location, status], nth) =>
    record('POSITION', nth, {
      data: { businessDepartment, description: '', headcount, location },
      status,
      title,
    }),
  );
  // The second value of a candidate is an index into the positions, so reordering those moves
  // candidates to other jobs. A negative number of days, as in -12, gives a retention date that
  // has already passed.
  const applied = candidates.map(([candidateName, position, source, status, days], nth) =>
    record('CANDIDATE', nth, {
      data: {
        candidateName,
        positionId: open[position]?.id,
        positionName: open[position]?.title,
        retentionUntil: addDays(today, days),
        source,
        usageBasis: '本人投递并同意用于本次招聘。',
      },
      secret: {
        email: `candidate${nth + 1}@example.com`,
        phone: `1390571${String(3204 + nth * 917).padStart(4, '0')}`,
        resume: '在同类岗位工作多年，熟悉设备行业客户。',
      },
      status,
      title: candidateName,
    }),
  );
  // Here too the candidate is given by index. The rest is spread last and replaces whole
  // properties: a data object in it would drop all the data built here.
  const interview = (
    nth: number,
    candidate: number,
    interviewer: keyof typeof accounts,
    day: number,
    rest: Partial<StoredHrRecord>,
  ) => {
    const { candidateName, positionName, retentionUntil } = applied[candidate]?.data ?? {};
    // The planned time is 14:00 at UTC+8 and is stored in UTC, as 06:00 of the same day.
    return record('INTERVIEW', nth, {
      data: {
        candidateId: applied[candidate]?.id,
        candidateName,
        interviewerUserId: accounts[interviewer].id,
        location: '杭州总部 3 层面谈室',
        plannedAt: new Date(`${addDays(today, day)}T14:00:00+08:00`).toISOString(),
        positionName,
        retentionUntil,
      },
      status: 'SCHEDULED',
      subjectUserId: profileOf(interviewer).subjectUserId,
      title: `${String(candidateName)} 面试安排`,
      ...rest,
    });
  };
  // Only the interview of six days ago gets these notes and the score; the two planned ones have
  // no result yet.
  const secret = { notes: '沟通清楚，产品知识扎实，可进入下一轮。', score: 82 };
  return [
    ...open,
    ...applied,
    interview(0, 0, 'everything', 3, {}),
    interview(1, 1, 'manager', 5, {}),
    interview(2, 3, 'everything', -6, { secret, status: 'COMPLETE' }),
  ];
}
