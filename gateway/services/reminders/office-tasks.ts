import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';

interface AgendaTask {
  dueAt: string;
  id: string;
  ownerUserId: string;
  title: string;
}

const hour = 60 * 60 * 1000;
const samples = [
  { dueIn: -20, title: '补齐上季度客户拜访记录' },
  { dueIn: 7, title: '核对华东区报价单' },
  { dueIn: 22, title: '准备周一例会材料' },
  { dueIn: 90, title: '整理年度重点客户名单' },
];

/** Everyone's tasks, the source of their reminders and of what is due today. */
export function officeTasks(gateway: Gateway) {
  const tasks: AgendaTask[] = gateway.users.flatMap((user, index) =>
    samples.map(({ dueIn, title }, nth) => ({
      dueAt: new Date(gateway.clock.now() + dueIn * hour).toISOString(),
      id: seedId('office-task', index * samples.length + nth),
      ownerUserId: user.id,
      title,
    })),
  );

  return {
    add: (task: AgendaTask) => tasks.push(task),
    of: ({ id }: GatewayUser) => tasks.filter(({ ownerUserId }) => ownerUserId === id),
  };
}
