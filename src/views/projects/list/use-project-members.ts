/*
 * Runs the dialog for a project's members. Opening it reads the project and the directory
 * together; adding, changing a role and removing then share one send. After a successful write the
 * project is read again, because the next change must carry its new version. Where the outcome of
 * a write is unclear, reread compares the stored members with the change that was kept. The object
 * in shown also serves as a mark: if it was replaced during a wait, the dialog has moved on.
 */
import { computed, reactive, ref, shallowRef } from 'vue';

import { takeOver } from '@/api/client/failure-marks';
import {
  getProjectApi,
  listProjectDirectoryApi,
  saveProjectMemberApi,
} from '@/api/projects/projects';
import type {
  ProjectDirectoryEntry,
  ProjectMember,
  ProjectRecord,
  ProjectRole,
} from '@/api/projects/projects';
import { ask } from '@/components/desktop/confirm';
import { KnownReason, TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork, Reread } from '@/records/desktop/use-page-work';
import { toldAs, useRecordLook } from '@/records/desktop/use-record-look';

import { mayActOnProject } from '../project-rights';

const SAVED_TEXT = '成员已保存，名单与角色已更新。';
const UNREAD_TEXT = '成员已保存，但最新名单未能加载，请核对成员；不会重复提交。';
const RIGHT_LOST_TEXT = '成员管理权限已变化，请刷新项目列表后核对。';

interface MemberChange {
  remove: boolean;
  role: ProjectRole;
  userId: string;
}

/** Who takes part in a project, and as what; each change is saved at once. */
export function useProjectMembers({
  onSaved,
  work,
}: {
  /** A member was saved; the dialog stays open. */
  onSaved: () => unknown;
  work: PageWork;
}) {
  const look = useRecordLook<{ people: ProjectDirectoryEntry[]; record: ProjectRecord }>(work);
  const { open, shown } = look;
  const form = reactive<{ role: ProjectRole; userId: string }>({ role: 'MEMBER', userId: '' });
  const notice = ref('');
  /** The list is older than what was saved last. */
  const outdated = ref(false);
  // Stays until clear, so that reread knows which change to look for.
  const sent = shallowRef<MemberChange>();

  return {
    clear,
    edit,
    form,
    notice,
    open,
    outdated,
    people: computed(() => shown.value?.people ?? []),
    record: computed(() => shown.value?.record),
    remove,
    renew,
    reread,
    save: () => send({ ...form, remove: false }),
    start,
  };

  function clear() {
    look.clear();
    clearForm();
    notice.value = '';
    outdated.value = false;
    sent.value = undefined;
  }

  function clearForm() {
    Object.assign(form, { role: 'MEMBER', userId: '' });
  }

  function start(id: string): Promise<void> {
    return look.start(async () => {
      const [record, people] = await Promise.all([
        getProjectApi(id),
        listProjectDirectoryApi(),
      ]).catch(toldAs('详细资料未加载，请刷新重试。'));
      // Judged by the record just read; throwing keeps it from being shown.
      if (!mayActOnProject(record, 'MEMBERS')) throw new KnownReason(RIGHT_LOST_TEXT);
      return { people, record };
    });
  }

  // There is no separate state for editing: the same save sends the form, and the userId says whom
  // it concerns.
  function edit({ role, userId }: ProjectMember) {
    Object.assign(form, { role, userId });
  }

  async function remove({ userId }: ProjectMember): Promise<void> {
    const before = shown.value;
    const agreed = await ask('确定移除该项目成员？', '未完成任务需要先转交。', { danger: true });
    // The user agreed to what was shown before the question; if that was closed or replaced
    // meanwhile, nothing is removed.
    if (agreed && shown.value === before) await send({ remove: true, role: form.role, userId });
  }

  async function send(change: MemberChange): Promise<void> {
    const record = shown.value?.record;
    if (!record || !change.userId || !mayActOnProject(record, 'MEMBERS')) return;
    const { id, version } = record.project;
    notice.value = '';
    // Kept before the write starts, as it is needed when no clear answer comes back.
    sent.value = change;
    const { remove: removes, role, userId } = change;
    const saved = await work.write(() => saveProjectMemberApi(id, version, userId, role, removes));
    // The form keeps its input when the write did not succeed.
    if (!saved) return;
    clearForm();
    onSaved();
    await renew();
  }

  /** The members as they are now; the change itself is saved by then. */
  async function renew(): Promise<void> {
    const before = shown.value;
    if (!before) return;
    await work.read(async (isCurrent) => {
      // The change is saved by now, so a failed reading must not look like a failed save: it marks
      // the list as outdated instead.
      const fresh = await getProjectApi(before.record.project.id).catch(takeOver);
      if (!isCurrent()) return;
      outdated.value = !fresh;
      notice.value = fresh ? SAVED_TEXT : UNREAD_TEXT;
      if (!fresh) return;
      if (mayActOnProject(fresh, 'MEMBERS')) {
        shown.value = { ...before, record: fresh };
      } else {
        work.reset();
        work.report(RIGHT_LOST_TEXT);
      }
    });
  }

  async function reread(): ReturnType<Reread> {
    const before = shown.value;
    const change = sent.value;
    if (!before || !change) return undefined;
    const fresh = await getProjectApi(before.record.project.id);
    // Compared before shown is replaced below. An unchanged version tells nothing about the write,
    // so the result is undefined: read at 4 and still 4. At 5 the members decide.
    const changed = fresh.project.version !== before.record.project.version;
    if (shown.value !== before || !changed) return undefined;
    shown.value = { ...before, record: fresh };
    const member = fresh.members.find(({ userId }) => userId === change.userId);
    // A removal is done when the user is gone. Otherwise the role must be the one sent, so a
    // member who is absent counts as not done.
    const done = change.remove ? !member : member?.role === change.role;
    return work.blocked.value && done ? TOOK_EFFECT : '';
  }
}
