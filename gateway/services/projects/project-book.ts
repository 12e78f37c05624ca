import { PROJECT_WAITS } from '../../../src/api/projects/project-rules';
import type {
  ProjectHistoryEntry,
  ProjectRecord,
  ProjectRole,
  ProjectWrite,
} from '../../../src/api/projects/projects';
import { directory } from '../../core/directory';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import { reaches } from '../../core/page-rights';
import { worksHere } from '../../core/rights';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { checkedProject, checkedText } from './project-fields';
import {
  isKept,
  isUnderWay,
  isUnfinished,
  manages,
  PROJECT_STEPS,
  projectActions,
} from './project-rules';
import { seedProjects } from './project-seed';
import type { StoredEntry, StoredMember, StoredProject, StoredTask } from './stored-project';

const givenRoles: readonly unknown[] = ['MANAGER', 'MEMBER', 'VIEWER'] satisfies ProjectRole[];
const explained = ['ARCHIVE', 'PAUSE', 'TRASH'];

/**
 * The one book of projects with their members and tasks. A project exists for its members alone, in
 * the recycle bin for its owner or whoever inherits it. Its version moves with its data, members and
 * status, not with its tasks: else colleagues would refuse each other's work.
 */
export function projectBook(gateway: Gateway) {
  const people = gateway.part(directory);
  const projects = new Map(seedProjects(gateway).map((project) => [project.id, project]));
  const isPresent = (id: string) => worksHere(gateway, { id });
  const canLead = (id: string) =>
    isPresent(id) && reaches(gateway, id, '/projects/list', 'CRM_PROJECT_LIFECYCLE');

  return {
    add,
    all: () => [...projects.values()],
    answerOf,
    change,
    draft,
    historyOf,
    memberOf,
    nameOf,
    newEntry,
    of,
    own,
    removeMember,
    setMember,
    step,
    tellOfLeaver,
    /** Members who left the enterprise stay in their projects, but are given nothing more. */
    worksHere: isPresent,
  };

  function nameOf(userId: string): string {
    return people.nameOf(userId) ?? '';
  }

  /** What makes the project exist for the user */
  function memberOf(project: StoredProject, { id, tenantId }: GatewayUser) {
    if (project.tenantId !== tenantId) return undefined;
    const known =
      project.status === 'TRASHED' ? [ownerOf(project), ...heirsOf(project)] : project.members;
    return known.find(({ userId }) => userId === id);
  }

  /** The projects of a user, the last changed ones first */
  function of(user: GatewayUser): StoredProject[] {
    return [...projects.values()]
      .filter((project) => memberOf(project, user))
      .sort((one, other) => other.updatedAt.localeCompare(one.updatedAt));
  }

  function own(id: string | undefined, user: GatewayUser) {
    const project = projects.get(id ?? '');
    const member = project && memberOf(project, user);
    if (!member) throw notFound('项目不存在，或您不是项目成员。');
    return { member, project };
  }

  function answerOf(project: StoredProject, user: GatewayUser): ProjectRecord {
    const { description, endDate, id, members, name, startDate, status, updatedAt, version } =
      project;
    const role = memberOf(project, user)?.role ?? 'VIEWER';
    const ownerUserId = ownerOf(project).userId;
    return {
      actions: projectActions(project, role, {
        inherits: heirsOf(project).some(({ userId }) => userId === user.id),
        successors: members.some(({ userId }) => userId !== ownerUserId && canLead(userId)),
      }),
      members: members.map((member) => ({
        ...member,
        active: isPresent(member.userId),
        leads: canLead(member.userId),
        department: people.departmentName(people.member(member.userId)?.departmentId ?? '') ?? '',
        name: nameOf(member.userId),
      })),
      project: {
        description,
        endDate,
        id,
        name,
        ownerName: nameOf(ownerUserId),
        ownerUserId,
        startDate,
        status,
        updatedAt,
        version,
      },
      role,
    };
  }

  function historyOf({ history }: StoredProject | StoredTask): ProjectHistoryEntry[] {
    return history.map(({ actorUserId, ...entry }) => ({
      ...entry,
      actorName: nameOf(actorUserId),
    }));
  }

  function newEntry(user: GatewayUser, action: string, reason = ''): StoredEntry {
    const createdAt = gateway.clock.iso();
    return { action, actorUserId: user.id, createdAt, id: crypto.randomUUID(), reason };
  }

  /** A new project, which joins the book with `add` */
  function draft(
    user: GatewayUser,
    sent: Partial<ProjectWrite>,
    more: Partial<Pick<StoredProject, 'members' | 'origin' | 'status'>> = {},
  ): StoredProject {
    return {
      ...checkedProject(sent),
      history: [newEntry(user, 'CREATE')],
      id: crypto.randomUUID(),
      members: [{ role: 'OWNER', userId: user.id }],
      status: 'PLANNING',
      tasks: [],
      tenantId: user.tenantId ?? '',
      updatedAt: gateway.clock.iso(),
      version: 1,
      ...more,
    };
  }

  function add(project: StoredProject): StoredProject {
    projects.set(project.id, project);
    return project;
  }

  function change(project: StoredProject, user: GatewayUser, sent: Partial<ProjectWrite>): void {
    expectAction(project, user, 'EDIT');
    Object.assign(project, checkedProject(sent));
    move(project, user, 'EDIT');
  }

  function setMember(project: StoredProject, user: GatewayUser, sent: Partial<StoredMember>): void {
    expectAction(project, user, 'MEMBERS');
    const { role, userId = '' } = sent;
    const known = people.membersOf(project.tenantId).some((member) => member.userId === userId);
    if (!known) throw invalid({ userId: '请选择在职的同事。' });
    if (!role || !givenRoles.includes(role)) throw invalid({ role: '请选择项目角色。' });
    const member = project.members.find((one) => one.userId === userId);
    if (member?.role === 'OWNER') throw conflict('负责人只能通过转交更换。');
    if (role === 'VIEWER') expectNothingOpen(project, userId);
    if (member) member.role = role;
    else {
      project.members.push({ role, userId });
      tellMember(project, user, userId, `将您加入项目“${project.name}”`);
    }
    move(project, user, 'MEMBER_SET', nameOf(userId));
  }

  function removeMember(project: StoredProject, user: GatewayUser, userId: unknown): void {
    expectAction(project, user, 'MEMBERS');
    const member = project.members.find((one) => one.userId === userId);
    if (!member) throw conflict('该成员已不在项目中。');
    if (member.role === 'OWNER') throw conflict('负责人不能移除，请先转交。');
    expectNothingOpen(project, member.userId);
    project.members = project.members.filter((one) => one !== member);
    move(project, user, 'MEMBER_REMOVE', nameOf(member.userId));
  }

  function expectNothingOpen(project: StoredProject, userId: string): void {
    const open = openTasksOf(project, userId);
    if (open.length === 0) return;
    throw conflict(
      `${nameOf(userId)}还有${open.length}项未完成任务，请先${resumedFirst(project)}转交。`,
    );
  }

  /** A step in the life of a project, which only its owner takes */
  function step(
    project: StoredProject,
    user: GatewayUser,
    action: string,
    sent: { reason?: unknown; targetUserId?: unknown },
  ): void {
    if (action === 'COMPLETE' && project.tasks.some(isUnfinished)) {
      throw conflict(PROJECT_WAITS.COMPLETE);
    }
    expectAction(project, user, action);
    const reason = checkedText(sent.reason, 'reason', 1000);
    if (explained.includes(action) && !reason.trim()) {
      throw invalid({ reason: '请填写本次操作原因。' });
    }
    if (action === 'TRANSFER') handOver(project, user, sent.targetUserId);
    else moveOn(project, action);
    move(project, user, action, reason);
  }

  function handOver(project: StoredProject, by: GatewayUser, targetUserId: unknown): void {
    const owner = ownerOf(project);
    const next = project.members.find(({ userId }) => userId === targetUserId);
    if (!next || next === owner || !isPresent(next.userId))
      throw invalid({ targetUserId: '请选择项目内的新负责人。' });
    if (!canLead(next.userId))
      throw invalid({ targetUserId: `${nameOf(next.userId)}没有管理项目的权限，请另选负责人。` });
    owner.role = 'MANAGER';
    next.role = 'OWNER';
    tellMember(project, by, next.userId, `将项目“${project.name}”移交给您`);
  }

  /** Not those who could not follow it */
  function tellMember(project: StoredProject, by: GatewayUser, userId: string, news: string): void {
    const page = '/projects/tasks';
    if (!reaches(gateway, userId, page)) return;
    const targetPath = `${page}?projectId=${project.id}`;
    const title = `${by.name}${news}`;
    gateway.part(notificationBook).tell(by.id, [userId], { category: 'TASK', targetPath, title });
  }

  /** Those who find the next owner once the last one has left, or can no longer lead a project */
  function heirsOf(project: StoredProject): StoredMember[] {
    const owner = ownerOf(project);
    if (canLead(owner.userId)) return [];
    const working = project.members.filter(
      (one) => one !== owner && one.role !== 'VIEWER' && canLead(one.userId),
    );
    const managers = working.filter(({ role }) => role === 'MANAGER');
    return managers.length > 0 ? managers : working;
  }

  /** Those who manage a project hear what is left in it by somebody who leaves. */
  function tellOfLeaver(userId: string, by: GatewayUser): void {
    for (const project of projects.values()) {
      if (isKept(project.status)) continue;
      const { id, members, name } = project;
      const tell = (concerned: readonly StoredMember[], left: string, targetPath: string) =>
        gateway.part(notificationBook).tell(
          by.id,
          concerned.map((one) => one.userId),
          { category: 'TASK', targetPath, title: `${nameOf(userId)}已离职，${left}` },
        );
      const open = openTasksOf(project, userId).length;
      if (open > 0) {
        const managers = members.filter((one) => manages(one.role) && one.userId !== userId);
        const left = `请${resumedFirst(project)}转交项目“${name}”的${open}项任务`;
        tell(managers, left, `/projects/tasks?projectId=${id}`);
      }
      if (ownerOf(project).userId === userId) {
        tell(heirsOf(project), `请为项目“${name}”转交负责人`, '/projects/list');
      }
    }
  }

  function moveOn(project: StoredProject, action: string): void {
    const before = project.status;
    project.status = PROJECT_STEPS[action] ?? project.statusBefore ?? 'PLANNING';
    project.statusBefore = before;
  }

  function expectAction(project: StoredProject, user: GatewayUser, action: string): void {
    if (!answerOf(project, user).actions.includes(action)) {
      throw forbidden('您的项目角色或项目状态不允许此操作。');
    }
  }

  function move(project: StoredProject, user: GatewayUser, action: string, reason = ''): void {
    project.version += 1;
    project.updatedAt = gateway.clock.iso();
    project.history.unshift(newEntry(user, action, reason));
  }
}

/** The tasks of a paused project are only read until it goes on. */
const resumedFirst = (project: StoredProject) => (isUnderWay(project) ? '' : '恢复项目，再');

const openTasksOf = ({ tasks }: StoredProject, userId: string): StoredTask[] =>
  tasks.filter((task) => task.assigneeUserId === userId && isUnfinished(task));

function ownerOf({ members }: StoredProject): StoredMember {
  const owner = members.find(({ role }) => role === 'OWNER');
  if (!owner) throw new Error('A project without an owner');
  return owner;
}
