/*
 * Builds the sample events with which the event book starts. Users get a fixed agenda around today
 * and, with one exception, a few events in the coming hours; a sales manager also gets a meeting
 * shared with all colleagues of the tenant and an open invitation to the department. Times follow
 * from the gateway's clock, and ids are derived from list positions or user ids, so the order of
 * users matters.
 */
import type { EventParticipation } from '../../../src/api/office/events';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { staff, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway, GatewayUser } from '../../core/types';
import type { StoredEvent } from './stored-event';

const hour = 60 * 60 * 1000;

/** Of everyone but who has a day off; the first one is shared with all colleagues when the owner leads them. */
const soon = [
  {
    description: '过一遍本周商机，每人准备两个重点客户。',
    location: '三楼会议室',
    startsIn: 3,
    title: '本周销售例会',
  },
  {
    description: '带上测量方案与安装图纸。',
    location: '杭州滨江厂区',
    startsIn: 4.5,
    title: '云杉精密现场勘测',
  },
  { description: '', location: '', startsIn: 26, title: '准备下周报价' },
];

/** In days from now; the clock is that of Shanghai. */
const around = [
  [-16, '09:00', '10:30', '月度启动会', '杭州总部 5 层会议室'],
  [-14, '13:30', '17:00', '澄观光电洁净车间踏勘', '苏州工业园区星湖街 218 号'],
  [-10, '14:00', '16:30', '云杉精密样机演示', '展厅二号机位'],
  [-8, '10:00', '11:30', '港联供应链需求评审', '宁波港联大厦 12 层'],
  [-7, '15:00', '16:00', '季度回款复盘', ''],
  [-4, '09:30:20', '10:30:20', '楚江新材料初访', '武汉光谷大道 77 号'],
  [-2, '14:00', '15:00', '云杉精密报价沟通', '线上会议'],
  [3, '09:30', '10:30', '部门周会', '杭州总部 5 层会议室'],
  [4, '09:00:45', '12:00:45', '南岭装备备件交付验收', '深圳市宝安区南岭工业园'],
  [6, '09:00', '18:00', '年度销售总结会', '杭州总部 1 层报告厅'],
  [10, '14:00', '15:30', '云杉精密合同签约', '杭州市滨江区江虹路 1750 号'],
  [12, '09:30', '11:30', '年终盘点与次年计划', ''],
] as const;
type Appointment = readonly [day: number, from: string, to: string, title: string, place: string];

/** The same of the other enterprise */
const aroundOthers: readonly Appointment[] = [
  [-14, '13:30', '17:00', '静安影像机房踏勘', '上海市静安区影像中心 B1 层'],
  [-7, '15:00', '16:00', '季度回款复盘', ''],
  [3, '09:30', '10:30', '部门周会', '北京总部 3 层会议室'],
  [6, '09:00', '18:00', '年度销售总结会', '北京总部 1 层报告厅'],
  [10, '14:00', '15:30', '海淀康复续约洽谈', '北京市海淀区康复器械园'],
];
/**
 * Matched by title in both agendas, so renaming the meeting in just one of them would shorten it
 * there to a single day.
 */
const lastsTwoDays = '年度销售总结会';
const calledOff = { reason: '客户临时调整验收计划', title: '港联供应链需求评审' };
/** The sample calendars of all users. */
export function seedEvents({ clock, users }: Gateway): StoredEvent[] {
  const now = clock.now();
  const today = shanghaiToday(now);
  // Rounds down to a half hour: at 10:47 it gives 10:30, so the event with startsIn 4.5 runs from
  // 15:00 to 16:00.
  const halfHour = Math.floor(now / (hour / 2)) * (hour / 2);
  const soonAt = (hours: number) => new Date(halfHour + hours * hour).toISOString();
  // The fixed offset makes the result independent of the server's time zone: 09:00 becomes 01:00
  // UTC of the same day.
  const onDay = (day: number, time: string) =>
    new Date(`${addDays(today, day)}T${time}+08:00`).toISOString();

  const eventOf = (
    owner: GatewayUser,
    id: string,
    words: Pick<StoredEvent, 'description' | 'endAt' | 'location' | 'startAt' | 'title'>,
  ): StoredEvent => ({
    ...words,
    id,
    ownerUserId: owner.id,
    participations: [],
    revision: 1,
    status: 'SCHEDULED',
  });

  return users.flatMap((user, index) => {
    const leads = user.roles.some(({ code }) => code === 'sales_manager');
    const colleagues = users.filter(
      ({ id, tenantId }) => tenantId === user.tenantId && id !== user.id,
    );
    // Those who lead nobody start with the second entry; an own copy of the first would fall on
    // the same hour as the one their leader shares with them.
    const own = user.id === staff.stranger.id ? [] : soon.slice(leads ? 0 : 1);
    const upcoming = own.map(({ startsIn, ...words }, nth) => {
      const times = { endAt: soonAt(startsIn + 1), startAt: soonAt(startsIn) };
      // Each user has a block of three numbers, even when only two are used: index 2 owns 6 to 8,
      // so blocks do not run into each other.
      const id = seedId('office-event', index * soon.length + nth);
      const event = eventOf(user, id, { ...words, ...times });
      // nth counts within the slice, so leads has to be asked too: for the others nth 0 is already
      // the second entry.
      if (leads && nth === 0) event.participations = colleagues.map(invited(id, 'ACCEPTED'));
      return event;
    });
    const agenda: readonly Appointment[] = user.tenantId === tenants[1].id ? aroundOthers : around;
    const others = agenda.map(([day, from, to, title, location], nth) => {
      const endAt = onDay(title === lastsTwoDays ? day + 1 : day, to);
      const words = { description: '', endAt, location, startAt: onDay(day, from), title };
      // The block size is the length of around for both agendas, so aroundOthers must not outgrow
      // it, or numbers would repeat between users.
      const event = eventOf(user, seedId('agenda-event', index * around.length + nth), words);
      if (title !== calledOff.title) return event;
      return { ...event, cancelReason: calledOff.reason, status: 'CANCELLED' as const };
    });
    return [...upcoming, ...others, ...(leads ? [invitationOf(user, colleagues)] : [])];
  });

  /** Waits for the answers of the department. */
  function invitationOf(leader: GatewayUser, colleagues: readonly GatewayUser[]): StoredEvent {
    const id = seedId('invitation', Number(leader.id));
    const team = colleagues.filter(({ department }) => department === leader.department);
    return {
      ...eventOf(leader, id, {
        description: '每人带上各自负责客户的名单。',
        endAt: onDay(5, '17:00'),
        location: '三楼会议室',
        startAt: onDay(5, '16:00'),
        title: '一季度重点客户分工',
      }),
      participations: team.map(invited(id, 'PENDING')),
    };
  }
}

/**
 * The event's id is part of the seed name, so one person's invitations to different events are
 * seeded apart.
 */
const invited =
  (eventId: string, responseStatus: string) =>
  ({ id: participantUserId }: GatewayUser): EventParticipation => ({
    eventId,
    invitationId: seedId(`invitation ${eventId}`, Number(participantUserId)),
    participantUserId,
    responseRevision: 1,
    responseStatus,
  });
