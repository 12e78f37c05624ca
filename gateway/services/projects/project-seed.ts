/*
 * Builds the projects that a gateway starts with, from two sources: the written samples, and every
 * third customer, lead or opportunity, which gets a project with the same five follow-up steps.
 * Both ways go through taskOf, which turns relative days into instants and places into task ids.
 * All times derive from one reading of the gateway's clock, and ids come from seedId with running
 * numbers, so the order in which things are built decides which id they get.
 */
import type { LinkedProjectSource } from '../../../src/api/projects/sales-origin';
import { addDays, shanghaiToday } from '../../../src/shared/date-range';
import { staff, tenants } from '../../core/people';
import { seedId } from '../../core/seed';
import type { Gateway } from '../../core/types';
import { customerBook } from '../customers/customer-book';
import { leadBook } from '../leads/lead-book';
import { opportunityBook } from '../opportunities/opportunity-book';
import { PROJECT_SAMPLES } from './project-samples';
import type { ProjectSample, TaskSample } from './project-samples';
import type { StoredEntry, StoredMember, StoredProject, StoredTask } from './stored-project';

type Who = keyof typeof staff;

const hour = 60 * 60 * 1000;
const day = 24 * hour;

/** The steps of every project that follows up on a sales record */
const followUps: readonly Omit<TaskSample, 'who'>[] = [
  {
    description: '现场供电与地基满足安装要求。',
    due: [-6, 18],
    note: '已到现场核对，照片存入项目附件。',
    status: 'DONE',
    title: '核对安装条件',
  },
  {
    description: '技术参数逐项得到对方确认。',
    due: [-2, 18],
    status: 'DOING',
    title: '编制技术方案',
  },
  { after: [1], due: [2, 18], title: '寄送样品试用' },
  { description: '双方约定交付节点。', due: [6, 18], title: '安排交付计划会' },
  { due: [10, 18], status: 'CANCELLED', title: '参观同行业案例工厂' },
];

/** Some projects between departments, and those that follow up on sales records. */
export function seedProjects(gateway: Gateway): StoredProject[] {
  // Read once, so that all ages and due days below are counted from the same moment.
  const now = gateway.clock.now();
  const today = shanghaiToday(now);
  const ago = (milliseconds: number) => new Date(now - milliseconds).toISOString();
  // Shared by all projects and tasks, which keeps the numbers of history entries distinct across
  // the whole seed.
  let entries = 0;

  // The samples are built first and take the lower entry numbers; swapping the two parts would
  // renumber the history entries.
  return [...PROJECT_SAMPLES.map(projectOf), ...originProjects()];

  function entry(action: string, actorUserId: string, createdAt: string, reason = ''): StoredEntry {
    entries += 1;
    return { action, actorUserId, createdAt, id: seedId('project-entry', entries), reason };
  }

  function projectOf(sample: ProjectSample, index: number): StoredProject {
    const { days, description, name, status, statusBefore } = sample;
    const members = Object.entries(sample.members).map(([who, role]): StoredMember => ({
      role,
      userId: staff[who as Who].id,
    }));
    // The first OWNER counts as the creator in the history.
    const ownerId = members.find(({ role }) => role === 'OWNER')?.userId ?? '';
    const [first, last] = days ?? [];
    // Each project gets a block of 20 numbers: the third task of the second project is 1 * 20 + 2
    // = 22. A 21st task would take the number of the next project's first.
    const taskId = (nth: number) => seedId('project-task', index * 20 + nth);
    return {
      description,
      endDate: last === undefined ? null : addDays(today, last),
      history: [entry('CREATE', ownerId, ago((50 + index) * day))],
      id: seedId('project', index),
      members,
      name,
      startDate: first === undefined ? null : addDays(today, first),
      status,
      statusBefore,
      tasks: sample.tasks.map((task, nth) => taskOf(task, staff[task.who].id, nth, taskId)),
      tenantId: tenants[0].id,
      updatedAt: ago((index + 1) * hour),
      version: 1,
    };
  }

  // The idOf passed in has to be the one that numbers the whole task list, because it gives both
  // the task's own id and those of its prerequisites: after [0, 1] becomes the ids of the first
  // two tasks.
  function taskOf(
    sample: Omit<TaskSample, 'who'>,
    userId: string,
    place: number,
    idOf: (nth: number) => string,
  ): StoredTask {
    const { comments = [], description = '', due, files = [], note, status = 'TODO' } = sample;
    const id = idOf(place);
    // The hour is Shanghai time and is inserted without padding, so it needs two digits to form a
    // valid ISO text. For due [4, 18] the result is 10:00 UTC on the fourth day from today.
    const dueAt = due && new Date(`${addDays(today, due[0])}T${due[1]}:00:00+08:00`).toISOString();
    // Made before the completion entry and so numbered lower, yet placed after it in the history,
    // which runs from newest to oldest.
    const created = entry('TASK_CREATE', userId, ago(30 * day));
    return {
      assigneeUserId: userId,
      attachments: files.map((filename, nth) => ({
        content: new TextEncoder().encode(`${filename}\n${sample.title}\n`),
        createdAt: ago(2 * day),
        filename,
        id: seedId(`project-file ${id}`, nth),
        uploadedBy: userId,
      })),
      comments: comments.map(([who, content], nth) => ({
        authorUserId: staff[who].id,
        content,
        createdAt: ago((comments.length - nth) * 20 * hour),
        id: seedId(`project-comment ${id}`, nth),
      })),
      dependencies: (sample.after ?? []).map(idOf),
      description,
      dueAt: dueAt ?? null,
      history: note ? [entry('TASK_COMPLETE', userId, ago(7 * day), note), created] : [created],
      id,
      priority: sample.priority ?? 'NORMAL',
      reminderHours: sample.reminderHours ?? 0,
      startAt: null,
      status,
      title: sample.title,
      updatedAt: ago(day),
      version: 1,
    };
  }

  /** One for every third record, with the same steps each time */
  function originProjects(): StoredProject[] {
    // Takes places 0, 3, 6 and so on of the joined list; the index in the next step counts only
    // those taken, as 0, 1, 2.
    return originsOf(gateway)
      .filter((_, index) => index % 3 === 0)
      .flatMap(({ id, name, ownerUserId, type }, index) => {
        // A record without an owner among the gateway's users gets no project. Its index stays
        // unused, so the ids of the later projects do not shift.
        const owner = gateway.users.find((user) => user.id === ownerUserId);
        if (!owner) return [];
        // Blocks as long as the list of steps: with five steps, the project at index 2 has the
        // tasks 10 to 14.
        const taskId = (nth: number) => seedId('sales-origin-task', index * followUps.length + nth);
        return {
          description: `围绕${name}的需求逐项落实。`,
          endDate: null,
          history: [entry('CREATE', owner.id, ago(20 * day))],
          id: seedId('sales-origin-project', index),
          members: [{ role: 'OWNER', userId: owner.id }],
          name: `${name}跟进项目`,
          origin: { id, type },
          startDate: null,
          status: 'ACTIVE',
          tasks: followUps.map((task, nth) => taskOf(task, owner.id, nth, taskId)),
          tenantId: owner.tenantId ?? '',
          updatedAt: ago((index + 1) * day),
          version: 1,
        };
      });
  }
}

/**
 * What the seed needs of a customer, lead or opportunity alike; ownerUserId may be missing, and
 * such a record is passed over.
 */
interface Origin extends LinkedProjectSource {
  name: string;
  ownerUserId?: null | string;
}

/**
 * Joins the three books in a fixed order. One more customer moves all leads and opportunities by
 * one place and so changes which of them get a project. The type is set after the spread so that
 * it wins over a field of that name in the record.
 */
function originsOf(gateway: Gateway): Origin[] {
  const { customers } = gateway.part(customerBook);
  const { leads } = gateway.part(leadBook);
  const { opportunities } = gateway.part(opportunityBook);
  return [
    ...[...customers.values()].map((customer): Origin => ({ ...customer, type: 'CUSTOMER' })),
    ...[...leads.values()].map(({ lead }): Origin => ({ ...lead, type: 'LEAD' })),
    ...[...opportunities.values()].map((record): Origin => ({ ...record, type: 'OPPORTUNITY' })),
  ];
}
