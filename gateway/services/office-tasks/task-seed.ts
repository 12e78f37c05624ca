/*
 * Makes the tasks that the book starts with. Everybody gets a full set of samples, chosen by
 * enterprise, with times counted from the present so that some are overdue and others still to
 * come. A sample with subtasks yields the parent first and then its subtasks, which point to it by
 * id.
 */
import { tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import type { StoredTask } from './stored-task';

const hour = 60 * 60 * 1000;

interface Sample extends Partial<Pick<StoredTask, 'cancelReason' | 'description' | 'priority'>> {
  /** In hours from now */
  dueIn?: number;
  status?: StoredTask['status'];
  subtasks?: readonly Pick<Sample, 'status' | 'title'>[];
  title: string;
}

/** Of everybody in the first enterprise, the oldest first. */
const samples: readonly Sample[] = [
  { dueIn: -330, status: 'COMPLETED', title: '归档第三季度合同扫描件' },
  {
    cancelReason: '客户改到下月验收，到时重新安排。',
    dueIn: -120,
    status: 'CANCELLED',
    title: '预订南岭装备验收当天的车辆',
  },
  {
    description:
      '客户要求年前收到盖章原件。报告以质量部的最终测量数据为准，快递寄到桐庐工厂设备科。',
    dueIn: -15.5,
    priority: 'HIGH',
    subtasks: [
      { status: 'COMPLETED', title: '向质量部要最终测量数据' },
      { status: 'COMPLETED', title: '请客户方设备科确认验收日期' },
      { status: 'COMPLETED', title: '报告盖章并扫描存档' },
      { title: '寄出原件，登记快递单号' },
      { title: '在商机里补一条跟进记录' },
    ],
    title: '整理云杉精密三坐标验收报告并寄出盖章原件',
  },
  { priority: 'LOW', title: '更新华东区样机外借登记表' },
  { dueIn: 96, title: '整理年度重点客户名单' },
  { dueIn: 23.5, title: '准备例会材料' },
  { dueIn: 7, priority: 'HIGH', title: '核对华东区报价单' },
  { title: '补齐上季度客户拜访记录' },
];

const samplesOfOthers: readonly Sample[] = [
  { dueIn: -330, status: 'COMPLETED', title: '归档第三季度合同扫描件' },
  { dueIn: 23.5, title: '准备例会材料' },
  { dueIn: 7, priority: 'HIGH', title: '核对静安影像设备报价单' },
];

export function seedTasks({ clock, users }: Gateway): StoredTask[] {
  // Rounded down to the half hour, so that due times look chosen by a person: at 10:47 the base is
  // 10:30.
  const halfHour = Math.floor(clock.now() / (hour / 2)) * (hour / 2);
  // Runs on across all users and subtasks, so no two tasks share a number; a sample put in the
  // middle shifts the ids after it.
  let count = 0;

  function taskOf(ownerUserId: string, sample: Sample, parentTaskId?: string): StoredTask {
    const { dueIn, subtasks: _, ...words } = sample;
    const id = seedId('office-task', count);
    count += 1;
    // Creation lies at least 26 hours back and before the due time: `dueIn` -330 gives 356 hours
    // ago, 96 gives 122, and none gives 98. The words of the sample come last, so that they
    // replace the defaults for description, priority and status.
    return {
      createdAt: new Date(halfHour - (26 + Math.abs(dueIn ?? 72)) * hour).toISOString(),
      description: '',
      dueAt: dueIn === undefined ? null : new Date(halfHour + dueIn * hour).toISOString(),
      id,
      ownerUserId,
      ...(parentTaskId && { parentTaskId }),
      priority: 'NORMAL',
      revision: 1,
      status: 'OPEN',
      updatedAt: new Date(halfHour - 26 * hour).toISOString(),
      ...words,
    };
  }

  return users.flatMap((user) =>
    (user.tenantId === tenants[1].id ? samplesOfOthers : samples).flatMap((sample) => {
      const task = taskOf(user.id, sample);
      const subtasks = sample.subtasks ?? [];
      return [task, ...subtasks.map((subtask) => taskOf(user.id, subtask, task.id))];
    }),
  );
}
