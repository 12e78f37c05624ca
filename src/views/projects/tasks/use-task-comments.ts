/*
 * Lists, sends and deletes the comments of one task and keeps an unsent draft for each task.
 * Reading and writing go through the annex, which reads the comments again after a confirmed
 * write. Each write brings its own test on the lists before and after, by which a reread decides
 * whether an unconfirmed write arrived.
 */
import { computed, reactive } from 'vue';

import {
  addTaskCommentApi,
  deleteTaskCommentApi,
  listTaskCommentsApi,
} from '@/api/projects/project-tasks';
import type { ProjectTaskComment } from '@/api/projects/project-tasks';
import { ask } from '@/components/desktop/confirm';
import { TOOK_EFFECT } from '@/records/desktop/use-page-work';
import type { PageWork } from '@/records/desktop/use-page-work';

import { useTaskAnnex } from './use-task-annex';

/** What the members say about a task */
export function useTaskComments(work: PageWork) {
  const annex = useTaskAnnex({ read: listTaskCommentsApi, work });
  const { row } = annex;
  /** What was typed and not sent, by task: it stands there again when its comments are opened. */
  const drafts = reactive(new Map<string, string>());

  // Reads and writes the draft of the task now shown, so the text changes with the task.
  const text = computed({
    get: () => drafts.get(row.value?.task.id ?? '') ?? '',
    set: (typed) => void drafts.set(row.value?.task.id ?? '', typed),
  });

  return {
    ...annex,
    close,
    remove,
    reread,
    send,
    text,
  };

  function close() {
    // While a write is being saved, closing does nothing.
    if (!work.saving.value) work.reset();
  }

  async function send(): Promise<void> {
    // Taken once, so the text sent and the text looked for afterwards are the same even if typing
    // goes on.
    const content = text.value;
    if (!content.trim()) return;
    const sent = await annex.write(
      ({ projectVersion, task }) => addTaskCommentApi(task.id, projectVersion, content),
      {
        done: '评论已发送。',
        // Equal text alone proves nothing. If comment 1 said "OK" before and the list now holds 1
        // and 2, both "OK", 1 is ruled out as known and 2 shows that the new one arrived.
        shows: (before, after) =>
          after.some((comment) => says(comment, content) && !before.some(isSame(comment))),
      },
    );
    if (sent) text.value = '';
  }

  async function reread() {
    const changed = await annex.reread();
    // The draft is emptied once the comment is known to be stored; in other cases it stays for
    // another try.
    if (changed === TOOK_EFFECT) text.value = '';
    return changed;
  }

  async function remove(comment: ProjectTaskComment): Promise<void> {
    const before = row.value;
    const agreed = await ask('确定删除这条评论？', undefined, { danger: true });
    // If the row was replaced while the question stood, by another task or a fresh read, the
    // consent no longer fits and nothing is deleted.
    if (!agreed || row.value !== before) return;
    const { id } = comment.comment;
    await annex.write(
      ({ projectVersion, task }) => deleteTaskCommentApi(task.id, id, projectVersion),
      { done: '评论已删除。', shows: (_, after) => !after.some(isSame(comment)) },
    );
  }
}

const says = ({ comment }: ProjectTaskComment, content: string) =>
  comment.content.trim() === content.trim();
const isSame =
  ({ comment }: ProjectTaskComment) =>
  (other: ProjectTaskComment) =>
    other.comment.id === comment.id;
