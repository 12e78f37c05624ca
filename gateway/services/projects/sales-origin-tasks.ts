/*
 * Makes sample follow-up tasks for about a third of the customers, leads and opportunities that
 * the gateway holds. The three kinds are joined into one list, every third record is kept, and
 * each of these gets one task per sample under the key of its type and id. Times are counted from
 * the gateway's clock at the moment of the call.
 */
import type { ProjectTaskStatus, SalesOriginTask } from '../../../src/api/projects/sales-origin';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { opportunityBook } from '../opportunities/opportunity-book';

const day = 24 * 60 * 60 * 1000;

const samples: readonly { goal?: string; status: ProjectTaskStatus; title: string }[] = [
  { goal: '现场供电与地基满足安装要求。', status: 'DONE', title: '核对安装条件' },
  { goal: '技术参数逐项得到对方确认。', status: 'DOING', title: '编制技术方案' },
  { status: 'BLOCKED', title: '寄送样品试用' },
  { goal: '双方约定交付节点。', status: 'TODO', title: '安排交付计划会' },
  { status: 'CANCELLED', title: '参观同行业案例工厂' },
];

/** The tasks of follow-up projects, by kind and id of the record that they were started from. */
export function salesOriginTasks(gateway: Gateway): Map<string, SalesOriginTask[]> {
  const now = gateway.clock.now();
  // Gives undefined when a record has no owner or the owner isn't among the users, which leaves
  // the task without an assignee.
  const nameOf = (userId: null | string | undefined) =>
    gateway.users.find(({ id }) => id === userId)?.name;
  const origins = [
    ...[...gateway.part(customerBook).customers.values()].map((customer) => ({
      ...customer,
      type: 'CUSTOMER',
    })),
    ...[...gateway.part(leadBook).leads.values()].map(({ lead }) => ({ ...lead, type: 'LEAD' })),
    ...[...gateway.part(opportunityBook).opportunities.values()].map((opportunity) => ({
      ...opportunity,
      type: 'OPPORTUNITY',
    })),
  ];
  // Records 0, 3, 6 and so on of the joined list are kept, so adding a customer also shifts which
  // leads and opportunities get tasks.
  return new Map(
    origins
      .filter((_, index) => index % 3 === 0)
      .map(({ id, name, ownerUserId, type }, index) => [
        `${type} ${id}`,
        samples.map((sample, nth): SalesOriginTask => {
          const assignee = nameOf(ownerUserId);
          // The five tasks fall due at -6, -2, 2, 6 and 10 days from now, so some are late and
          // some still ahead.
          const dueAt = new Date(now + (nth * 4 - 6) * day).toISOString();
          // False for the other statuses, and spreading false adds no fields.
          const done = sample.status === 'DONE' && {
            completedAt: new Date(now - 7 * day).toISOString(),
            completedBy: assignee,
            completionNote: '已到现场核对，照片存入项目附件。',
          };
          // The index counts kept records only, so the number for the id doesn't repeat: the
          // second task of the third kept record gets 2 * 5 + 1 = 11.
          return {
            ...sample,
            ...done,
            assignee,
            dueAt,
            projectName: `${name}跟进项目`,
            taskId: seedId('sales-origin-task', index * samples.length + nth),
          };
        }),
      ]),
  );
}
