/*
 * Builds the sample HR records of the first tenant out of the directory's staff and the gateway
 * clock. Profiles come first, since employment changes and appraisals point at them and the other
 * seeders get them or a way to look them up. Each record comes from one helper that derives its
 * id, time and history from its kind and a running number, so the same staff and clock give the
 * same dates and places. Dates are mostly counted from today; the appraisal periods are fixed.
 */
import type { HrRecordKind } from '../../../src/api/hr/record-kinds';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { directory } from '../../core/directory';
import { staff as accounts, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { seedAttendance } from './attendance-seed';
import { seedPayroll } from './payroll-seed';
import { seedRecruitment } from './recruitment-seed';
import type { StoredHrRecord } from './stored-record';

/**
 * A sample must bring data, status and title; whatever else it leaves out is filled in by record.
 */
type Sample = Partial<StoredHrRecord> & Pick<StoredHrRecord, 'data' | 'status' | 'title'>;

export interface HrSamples {
  /** Makes a record of HR's own unless it says whose it is. */
  record: (kind: HrRecordKind, nth: number, sample: Sample) => StoredHrRecord;
  /** The profile of a sample account. */
  profileOf: (who: keyof typeof accounts) => StoredHrRecord;
  today: string;
}

const HOUR = 60 * 60 * 1000;

/** The steps of a request to where it stands; the reviewer takes the second one. */
const stepsTo: Readonly<Record<string, readonly string[]>> = {
  APPLIED: ['SUBMIT', 'APPROVE', 'APPLY'],
  APPROVED: ['SUBMIT', 'APPROVE'],
  PUBLISHED: ['SUBMIT', 'APPROVE', 'PUBLISH'],
  REJECTED: ['SUBMIT', 'REJECT'],
  SUBMITTED: ['SUBMIT'],
};

/** The sample records of the first tenant: more than a hundred profiles, and what HR does with them. */
export function seedHrRecords(gateway: Gateway): StoredHrRecord[] {
  const people = gateway.part(directory);
  const [{ id: tenantId }] = tenants;
  const now = gateway.clock.now();
  const today = shanghaiToday(now);

  // The number must be unique within a kind, because the id is made of the two. It also sets the
  // time: number 4 is written two days before today at 13:38.
  const record: HrSamples['record'] = (kind, nth, sample) => {
    // Three a day, within working hours
    const time = `${16 - (nth % 3) * 3}:${10 + ((nth * 7) % 50)}`;
    // The hour is 16, 13 or 10 and the minute 10 to 59, so both have two digits and the text
    // parses as a date without padding.
    const written = `${addDays(today, -1 - Math.floor(nth / 3))}T${time}:00+08:00`;
    const updatedAt = new Date(written).toISOString();
    const ownerUserId = sample.ownerUserId ?? accounts.hrManager.id;
    const { reviewerUserId } = sample;
    // Without a reviewer, or with a status that has no steps, the history is the creation alone.
    const steps = ['CREATE', ...((reviewerUserId && stepsTo[sample.status]) || [])];
    // The steps lie an hour apart and end an hour before updatedAt. With CREATE, SUBMIT, APPROVE
    // and APPLY these are 4, 3, 2 and 1 hours before it. Step 2 is the decision and bears the
    // reviewer's name, the others the owner's.
    const history = steps.map((action, step) => ({
      action,
      actorName: people.nameOf((step === 2 && reviewerUserId) || ownerUserId) ?? '',
      createdAt: new Date(Date.parse(updatedAt) - (steps.length - step) * HOUR).toISOString(),
      id: seedId(`hr-history ${kind} ${action}`, nth),
      reason: action === 'REJECT' ? '请补充说明后重新提交。' : '',
    }));
    // The history is turned round to have the newest entry first. The sample is spread last, so
    // its values win over the defaults, a key set to undefined included.
    return {
      history: history.reverse(),
      id: seedId(`hr ${kind}`, nth),
      kind,
      ownerUserId,
      reviewerUserId: '',
      secret: {},
      subjectUserId: '',
      tenantId,
      updatedAt,
      version: 1,
      ...sample,
    };
  };

  // The filter counts the staff as listed and drops places 17, 47, 77 and so on. The map counts
  // what remains, so numbers, states and dates below go by the place among the profiles.
  const profiles = people
    .staffOf(tenantId)
    // Some are still to be registered, the newcomer among them.
    .filter(({ name }, nth) => nth % 30 !== 17 && name !== accounts.newcomer.name)
    .map((person, nth) => {
      const department = people.departmentName(person.departmentId) ?? '';
      const state = person.left ? 'EXITED' : stateOf(person.name, department, nth);
      const post = people.postsOf(tenantId).find(({ id }) => id === person.postId);
      // Newcomers enter 14 days from today. Everybody else came 90 days ago plus 9 for each place,
      // so number 10 came 180 days ago. Places 9, 33, 57 and so on are contractors.
      return record('EMPLOYEE', nth, {
        data: {
          businessDepartment: department,
          departmentId: person.departmentId,
          employeeNo: person.staffNo,
          employmentState: state,
          entryDate: addDays(today, state === 'PRE_ENTRY' ? 14 : -90 - nth * 9),
          jobTitle: post?.name ?? '',
          platformAccessHandover: person.left ? 'PENDING_MANUAL' : 'NOT_REQUESTED',
          platformDepartmentSnapshot: department,
          postId: person.postId,
          probationEnd: state === 'PROBATION' ? addDays(today, 20) : '',
          staffId: person.id,
          workType: nth % 24 === 9 ? 'CONTRACTOR' : 'FULL_TIME',
        },
        status: 'ACTIVE',
        subjectUserId: `staff:${person.id}`,
        title: `${person.name} 人事档案`,
      });
    });

  const profileOf: HrSamples['profileOf'] = (who) => {
    const subject = `staff:${people.member(accounts[who].id)?.staffId ?? ''}`;
    const found = profiles.find(({ subjectUserId }) => subjectUserId === subject);
    // Fails while seeding, and names the account, if a sample account was filtered out above or
    // has no staff member.
    if (!found) throw new Error(`No profile of ${who}`);
    return found;
  };
  const samples = { profileOf, record, today };

  return [
    ...profiles,
    ...changesOfEmployment(),
    ...seedAttendance(samples, profiles),
    ...seedPayroll(samples),
    ...seedRecruitment(samples),
    ...reviewsOfPerformance(),
  ];

  function changesOfEmployment(): StoredHrRecord[] {
    const change = (nth: number, changeType: string, sample: Partial<StoredHrRecord>) => {
      // Takes profiles 40, 51 and 62, far enough into the list to need a large staff. The transfer
      // borrows the post of profile 62. Effective dates fall 12 and 6 days before today, and today
      // itself.
      const profile = profiles[40 + nth * 11];
      const { jobTitle, postId } = profiles[62]?.data ?? {};
      const data = {
        changeType,
        effectiveDate: addDays(today, nth * 6 - 12),
        expectedProfileVersion: 1,
        profileId: profile?.id,
        reason: '按用人部门申请办理。',
        workType: '',
        ...(changeType === 'TRANSFER' && { jobTitle, postId }),
      };
      return record('EMPLOYMENT', nth, {
        data,
        status: 'DRAFT',
        subjectUserId: profile?.subjectUserId,
        title: '任职变更',
        ...sample,
      });
    };
    const reviewerUserId = accounts.everything.id;
    return [
      change(0, 'REGULAR', { reviewerUserId, status: 'APPLIED' }),
      change(1, 'TRANSFER', { reviewerUserId, status: 'REJECTED' }),
      change(2, 'EXIT', { reviewerUserId, status: 'SUBMITTED' }),
    ];
  }

  function reviewsOfPerformance(): StoredHrRecord[] {
    // The results below follow from these: 108 of 120 is 90 points at 60 %, 95 of 95 is 100 points
    // at 40 %, so 54 and 40 make the score of 94.00. Change a target or a weight and they must
    // change too.
    const metrics = [
      { ...metric, name: '新签合同额', target: '120', unit: '万元', weight: '60.00' },
      { ...metric, name: '客户回访完成率', target: '95', unit: '%', weight: '40.00' },
    ];
    const results = {
      actualValues: { 客户回访完成率: '95', 新签合同额: '108' },
      reviewComment: '签约节奏平稳，回访做得扎实。',
      score: '94.00',
      scores: { 客户回访完成率: '100.00', 新签合同额: '90.00' },
    };
    const reviewed = { reviewerUserId: accounts.everything.id, secret: results };
    const whose = ['sales', 'colleague', 'manager'] as const;
    // Two periods for each of three employees: the finished one is published with results, the
    // current one is a draft. Numbering by nth * 2 + half gives 0 to 5 without repeats.
    return whose.flatMap((who, nth) =>
      [
        { from: '2026-07-01', rest: { ...reviewed, status: 'PUBLISHED' }, to: '2026-09-30' },
        { from: '2026-10-01', rest: { status: 'DRAFT' }, to: '2026-12-31' },
      ].map(({ from, rest, to }, half) =>
        record('PERFORMANCE', nth * 2 + half, {
          data: { goal: '稳住重点客户', method: 'KPI', metrics, periodEnd: to, periodStart: from },
          subjectUserId: profileOf(who).subjectUserId,
          title: `${from}至${to} 绩效`,
          ...rest,
        }),
      ),
    );
  }
}

/**
 * In the one department named here, places 0 and 1 of each nine are about to enter and on
 * probation; 9 and 10 are again. The sample colleague is on probation wherever they work.
 */
function stateOf(name: string, department: string, nth: number): string {
  if (name === accounts.colleague.name) return 'PROBATION';
  if (department !== '生产制造部' || nth % 9 > 1) return 'REGULAR';
  return nth % 9 === 0 ? 'PRE_ENTRY' : 'PROBATION';
}

/**
 * What both metrics have in common. It may stand below its use, as it is read only when
 * seedHrRecords runs, after the module has loaded.
 */
const metric = {
  baseline: '0',
  direction: 'UP',
  maxScore: '100',
  maximum: '100',
  minimum: '0',
  objective: '',
  ownerUserId: '',
};
