import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';

const hour = 60 * 60 * 1000;

export interface AgendaTask {
  dueAt: string;
  id: string;
  ownerUserId: string;
  title: string;
}

export interface AgendaEvent {
  endAt: string;
  id: string;
  ownerUserId: string;
  startAt: string;
  title: string;
}

const taskSamples = [
  { dueIn: -20, title: '补齐上季度客户拜访记录' },
  { dueIn: 7, title: '核对华东区报价单' },
  { dueIn: 22, title: '准备周一例会材料' },
  { dueIn: 90, title: '整理年度重点客户名单' },
];

const eventSamples = [
  { startsIn: 4.5, title: '云杉精密现场勘测' },
  { startsIn: 26, title: '下周销售例会' },
];

/** Tasks and events of everyone, the source of their reminders and of what is due today. */
export function officeAgenda(gateway: Gateway) {
  const at = (hours: number) => new Date(gateway.clock.now() + hours * hour).toISOString();
  const tasks: AgendaTask[] = gateway.users.flatMap((user, index) =>
    taskSamples.map(({ dueIn, title }, nth) => ({
      dueAt: at(dueIn),
      id: seedId('office-task', index * taskSamples.length + nth),
      ownerUserId: user.id,
      title,
    })),
  );
  const events: AgendaEvent[] = gateway.users.flatMap((user, index) =>
    eventSamples.map(({ startsIn, title }, nth) => ({
      endAt: at(startsIn + 1),
      id: seedId('office-event', index * eventSamples.length + nth),
      ownerUserId: user.id,
      startAt: at(startsIn),
      title,
    })),
  );
  const of = <T extends { ownerUserId: string }>(entries: T[], user: GatewayUser) =>
    entries.filter((entry) => entry.ownerUserId === user.id);

  return {
    eventsOf: (user: GatewayUser) => of(events, user),
    tasksOf: (user: GatewayUser) => of(tasks, user),
  };
}
