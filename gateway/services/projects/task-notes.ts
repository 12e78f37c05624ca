/*
 * Serves the comments and attachments of project tasks. Reading goes through work.find, while
 * changes go through work.allowed, which takes the action and the versions that the caller has
 * seen. The entries are kept on the stored task itself, and each addition or removal is also noted
 * in the task's history. Authors may remove what they wrote or uploaded, and those who manage the
 * project may remove the entries of others.
 */
import type {
  ProjectTaskAttachment,
  ProjectTaskComment,
} from '../../../src/api/projects/project-tasks';
import { checkAttachmentFile } from '../../../src/shared/attachment-rules';
import { conflict, forbidden, invalid, notFound } from '../../core/error';
import type { Gateway, GatewayUser } from '../../core/types';
import { notificationBook } from '../notifications';
import { projectBook } from './project-book';
import { checkedText } from './project-fields';
import { manages } from './project-rules';
import { projectTasks } from './project-tasks';
import type { StoredAttachment, StoredTask } from './stored-project';

const root = '/crm-project/v1/projects';
const readers = { pages: ['/projects/tasks'] };
const authors = { ...readers, buttons: ['CRM_PROJECT_COMMENT'] };
const uploaders = { ...readers, buttons: ['CRM_PROJECT_ATTACHMENT_WRITE'] };

const mostAttachments = 100;

interface CommentWrite {
  content: string;
  expectedProjectVersion: number;
}

/** What is written about tasks, and the files that come of them */
export function registerTaskNotes(gateway: Gateway): void {
  const book = gateway.part(projectBook);
  const work = gateway.part(projectTasks);

  gateway.get<never, ProjectTaskComment[]>(
    `${root}/tasks/:taskId/comments`,
    ({ params, user }) => {
      const found = work.find(params.taskId, user);
      // Whether the user may write at all is asked once for the task. On top of that canDelete
      // needs authorship or a managing role, the same rule that the delete route applies.
      const writes = work.answerOf(found).actions.includes('COMMENT_WRITE');
      return found.task.comments.map(({ authorUserId, ...comment }) => ({
        canDelete: writes && (authorUserId === user.id || manages(found.member.role)),
        comment: { ...comment, name: book.nameOf(authorUserId) },
      }));
    },
    readers,
  );

  gateway.post<CommentWrite>(
    `${root}/tasks/:taskId/comments`,
    ({ body, params, user }) => {
      // Only the project's version is compared, not the task's, so a comment isn't refused because
      // somebody changed the task in the meantime.
      const seen = { project: body.expectedProjectVersion };
      const { project, task } = work.allowed(params.taskId, user, 'COMMENT_WRITE', seen);
      const content = checkedText(body.content, 'content', 2000);
      // The trimmed text is only used for this check; the comment is stored with its spaces and
      // line breaks.
      if (!content.trim()) throw invalid({ content: '请填写评论内容。' });
      const createdAt = gateway.clock.iso();
      // Collected before the new comment is added, so it holds the assignee and those who had
      // commented earlier. Repeated ids do no harm, as it is only searched.
      const talking = [task.assigneeUserId, ...task.comments.map((one) => one.authorUserId)];
      task.comments.push({ authorUserId: user.id, content, createdAt, id: crypto.randomUUID() });
      work.note(task, user, 'COMMENT_ADD');
      // Starting from the members leaves out earlier commenters who are no longer in the project,
      // and names each person once however often they wrote.
      const members = project.members.map(({ userId }) => userId);
      gateway.part(notificationBook).tell(
        user.id,
        members.filter((id) => talking.includes(id)),
        {
          category: 'MENTION',
          targetPath: `/projects/tasks?projectId=${project.id}&taskId=${task.id}`,
          title: `${book.nameOf(user.id)}评论了任务“${task.title}”`,
        },
      );
    },
    authors,
  );

  gateway.delete(
    `${root}/tasks/:taskId/comments/:commentId`,
    ({ params, query, user }) => {
      const seen = { project: query.get('expectedProjectVersion') };
      const { member, task } = work.allowed(params.taskId, user, 'COMMENT_WRITE', seen);
      const comment = task.comments.find(({ id }) => id === params.commentId);
      if (!comment) throw notFound('评论不存在。');
      // Permission to write comments isn't enough to remove somebody else's. An unknown comment
      // has already ended in 404 above.
      if (comment.authorUserId !== user.id && !manages(member.role)) throw forbidden();
      task.comments = task.comments.filter((one) => one !== comment);
      work.note(task, user, 'COMMENT_REMOVE');
    },
    authors,
  );

  gateway.get<never, ProjectTaskAttachment[]>(
    `${root}/tasks/:taskId/attachments`,
    ({ params, user }) => {
      const found = work.find(params.taskId, user);
      const writes = work.answerOf(found).actions.includes('ATTACHMENT_WRITE');
      // Takes the bytes out of the answer and gives only their number; the content itself is
      // served by the download route.
      return found.task.attachments.map(({ content, uploadedBy, ...file }) => ({
        ...file,
        canDelete: writes && (uploadedBy === user.id || manages(found.member.role)),
        size: content.byteLength,
        uploadedName: book.nameOf(uploadedBy),
      }));
    },
    readers,
  );

  gateway.post(
    `${root}/tasks/:taskId/attachments`,
    async ({ files, params, query, user }) => {
      // Access and versions are checked before the file is looked at, so a caller without the
      // right gets that answer and not one about the file.
      const { task } = work.allowed(params.taskId, user, 'ATTACHMENT_WRITE', seenIn(query));
      const file = files.get('file');
      if (!file) throw invalid({ file: '请选择文件。' });
      const check = checkAttachmentFile(file, 'file');
      if (!check.ok) throw invalid({ file: check.reason });
      // With 99 attachments one more is accepted, with 100 the answer is a conflict. The number is
      // also written out in the message, so both have to change together.
      if (task.attachments.length >= mostAttachments) throw conflict('每个任务最多100个附件。');
      task.attachments.push({
        content: new Uint8Array(await file.arrayBuffer()),
        createdAt: gateway.clock.iso(),
        filename: file.name,
        id: crypto.randomUUID(),
        uploadedBy: user.id,
      });
      work.note(task, user, 'ATTACHMENT_ADD');
    },
    uploaders,
  );

  gateway.delete(
    `${root}/attachments/:attachmentId`,
    ({ params, query, user }) => {
      // The path names only the attachment, so its task is looked up first. The rights are then
      // checked on that task, as being able to see a file doesn't mean being able to remove it.
      const { file, task } = attachment(params.attachmentId, user);
      const { member } = work.allowed(task.id, user, 'ATTACHMENT_WRITE', seenIn(query));
      if (file.uploadedBy !== user.id && !manages(member.role)) throw forbidden();
      task.attachments = task.attachments.filter((one) => one !== file);
      work.note(task, user, 'ATTACHMENT_REMOVE');
    },
    uploaders,
  );

  gateway.get(
    `${root}/attachments/:attachmentId/download`,
    ({ params, user }) => {
      const { file, task } = attachment(params.attachmentId, user);
      const { project } = work.find(task.id, user);
      // A file can't be fetched while its task or the whole project is in the recycle bin, though
      // both are still found.
      if (project.status === 'TRASHED' || task.status === 'TRASHED') throw forbidden();
      // The generic type and the attachment disposition make a browser save the file instead of
      // showing it, whatever was uploaded.
      return new Response(file.content, {
        headers: {
          'Content-Disposition': 'attachment',
          'Content-Type': 'application/octet-stream',
        },
      });
    },
    readers,
  );

  // Searches only the projects that the book gives for this user, so the id of a file elsewhere
  // gets the same 404 as one that doesn't exist. It goes through the tasks one by one, since
  // attachments have no index of their own.
  function attachment(
    id: string | undefined,
    user: GatewayUser,
  ): { file: StoredAttachment; task: StoredTask } {
    const tasks = book.of(user).flatMap((project) => project.tasks);
    for (const task of tasks) {
      const file = task.attachments.find((one) => one.id === id);
      if (file) return { file, task };
    }
    throw notFound('附件不存在。');
  }
}

/**
 * Attachment changes send both versions in the query, because an upload's body carries the file
 * and a delete has none here. A version left out arrives as null.
 */
const seenIn = (query: URLSearchParams) => ({
  project: query.get('expectedProjectVersion'),
  task: query.get('expectedTaskVersion'),
});
