import { ref } from 'vue';

import {
  getCommanderPlaybookApi,
  publishCommanderPlaybookApi,
  saveCommanderPlaybookApi,
} from '@/api/agent/commander';
import type { CommanderPlaybook } from '@/api/agent/commander';
import { safeServerMessage } from '@/api/failures/request-error';
import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { askToDrop } from '@/components/desktop/confirm';
import { createTurns } from '@/shared/late-answers';
import { createUuid } from '@/shared/random';

import { DEFAULT_PLAYBOOK_CONTENT, DEFAULT_PLAYBOOK_TITLE } from './default-playbook';

export type PlaybookEditor = ReturnType<typeof usePlaybook>;

/** The enterprise's own rules for the agent, which are saved as revisions and published. */
export function usePlaybook(options: { onPublished: () => void; tell: (done: string) => void }) {
  const turns = createTurns();
  const open = ref(false);
  const reading = ref(false);
  const saving = ref(false);
  const failure = ref('');
  const title = ref(DEFAULT_PLAYBOOK_TITLE);
  const content = ref(DEFAULT_PLAYBOOK_CONTENT);
  const activeRevision = ref<number>();
  /** Saved since, and not published yet */
  const draftRevision = ref<number>();
  /** What the service has, or what there was to begin with */
  let stored = '';
  const typed = () => JSON.stringify([title.value, content.value]);

  return {
    activeRevision,
    content,
    draftRevision,
    failure,
    leave,
    open,
    reading,
    savePlaybook,
    saving,
    openPlaybook,
    title,
  };

  async function openPlaybook(): Promise<void> {
    const isCurrent = turns.begin();
    open.value = true;
    reading.value = true;
    saving.value = false;
    failure.value = '';
    title.value = title.value.trim() ? title.value : DEFAULT_PLAYBOOK_TITLE;
    content.value = content.value.trim() ? content.value : DEFAULT_PLAYBOOK_CONTENT;
    try {
      const { active, versions = [] } = await getCommanderPlaybookApi();
      if (!isCurrent()) return;
      const [newest] = versions;
      const draft = newest && newest.revision > (active?.revision ?? 0) ? newest : undefined;
      activeRevision.value = active?.revision;
      draftRevision.value = draft?.revision;
      const known = [draft, active, newest].find((version) => version?.content.trim());
      title.value = known?.title.trim() || DEFAULT_PLAYBOOK_TITLE;
      content.value = known?.content ?? DEFAULT_PLAYBOOK_CONTENT;
    } catch (error) {
      if (!isCurrent()) return;
      failure.value = safeServerMessage(
        error,
        '读取企业智能体作业规范失败，已加载默认容错与示范内容供参考编辑。',
      );
    } finally {
      if (isCurrent()) {
        reading.value = false;
        stored = typed();
      }
    }
  }

  async function leave(): Promise<void> {
    if (saving.value) return;
    const changed = !reading.value && typed() !== stored;
    if (!changed || (await askToDrop('放弃尚未保存的作业规范？'))) close();
  }

  function close(): void {
    turns.end();
    open.value = false;
  }

  async function savePlaybook(publishes: boolean): Promise<void> {
    if (reading.value || saving.value) return;
    const isCurrent = turns.current();
    saving.value = true;
    failure.value = '';
    try {
      const version = await send(publishes);
      if (!isCurrent()) return;
      stored = typed();
      if (!publishes) {
        draftRevision.value = version.revision;
        return options.tell(`已保存作业规范草稿 v${version.revision}。`);
      }
      activeRevision.value = version.revision;
      options.tell(`已发布企业智能体作业规范 v${version.revision}。`);
      close();
      options.onPublished();
    } catch (error) {
      if (!isCurrent()) return;
      failure.value = safeServerMessage(error, '保存或发布企业智能体作业规范失败。');
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }

  async function send(publishes: boolean): Promise<CommanderPlaybook> {
    const draft = { content: content.value, title: title.value };
    try {
      const saved = await saveCommanderPlaybookApi({ ...draft, requestId: createUuid() });
      if (!publishes) return saved;
      const { playbookId } = saved;
      return await publishCommanderPlaybookApi({ playbookId, requestId: createUuid() });
    } catch (error) {
      const done = definiteFailureStatus(error) === undefined && (await findDone(draft, publishes));
      if (done) return done;
      throw error;
    }
  }

  /** Only the answer may have been lost. */
  async function findDone(
    { content: text, title: name }: Pick<CommanderPlaybook, 'content' | 'title'>,
    published: boolean,
  ): Promise<CommanderPlaybook | undefined> {
    const { active, versions = [] } = await getCommanderPlaybookApi().catch(
      () => ({}) as Awaited<ReturnType<typeof getCommanderPlaybookApi>>,
    );
    const version = published ? active : versions[0];
    return version?.content === text && version.title === name.trim() ? version : undefined;
  }
}
