/*
 * Loads, edits, saves and publishes the playbook in one editor. Opening begins a turn, and closing
 * ends it, so answers that come late do not touch the fields. The text last read or saved is
 * remembered as a string, against which unsaved typing is measured before anything is dropped.
 * Publishing first saves the text as a new revision and then publishes that one. Both writes go
 * through a helper that looks at the service's state when the outcome of a request is unknown.
 */
import { computed, ref, shallowRef } from 'vue';

import {
  getCommanderPlaybookApi,
  publishCommanderPlaybookApi,
  saveCommanderPlaybookApi,
} from '@/api/agent/commander';
import type { CommanderPlaybook, CommanderPlaybooks } from '@/api/agent/commander';
import { answered, hasRevision } from '@/api/failures/answered';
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
  const draft = shallowRef<CommanderPlaybook>();
  /** What the service has, or what there was to begin with */
  let stored = '';
  // Both fields go into one JSON array, so the border between them counts: "ab" with "c" differs
  // from "a" with "bc".
  const typed = () => JSON.stringify([title.value, content.value]);

  return {
    activeRevision,
    content,
    draft,
    /** Something else than the draft is in the fields. */
    draftWaits: computed(
      () =>
        draft.value !== undefined &&
        (draft.value.title !== title.value.trim() || draft.value.content !== content.value),
    ),
    failure,
    leave,
    open,
    reading,
    savePlaybook,
    saving,
    openPlaybook,
    takeDraft,
    title,
  };

  async function openPlaybook(): Promise<void> {
    const isCurrent = turns.begin();
    open.value = true;
    reading.value = true;
    // A save whose turn had ended leaves this flag on, because its cleanup is skipped, so opening
    // clears it.
    saving.value = false;
    failure.value = '';
    // What was typed before stays visible during the reading; only blank fields get the default.
    title.value = title.value.trim() ? title.value : DEFAULT_PLAYBOOK_TITLE;
    content.value = content.value.trim() ? content.value : DEFAULT_PLAYBOOK_CONTENT;
    try {
      const { active, versions = [] } = await getCommanderPlaybookApi();
      if (!isCurrent()) return;
      const [newest] = versions;
      activeRevision.value = active?.revision;
      // The first version in the list is a draft only if it is newer than the active one. With 5
      // over an active 3 it is; with 3 over 3 it is not. Without an active one, revision 1 counts,
      // being above 0.
      draft.value = newest && newest.revision > (active?.revision ?? 0) ? newest : undefined;
      // The active version goes before the draft, and one with blank content is passed over. If
      // neither has content, the defaults are filled in.
      hold([active, newest].find((version) => version?.content.trim()));
    } catch (error) {
      if (!isCurrent()) return;
      failure.value = safeServerMessage(
        error,
        '读取企业智能体作业规范失败，已加载默认容错与示范内容供参考编辑。',
      );
    } finally {
      if (isCurrent()) {
        reading.value = false;
        // Also after a failed read, so that defaults nobody has touched do not raise the question
        // about unsaved text.
        stored = typed();
      }
    }
  }

  function hold(version?: CommanderPlaybook | null): void {
    title.value = version?.title.trim() || DEFAULT_PLAYBOOK_TITLE;
    content.value = version?.content ?? DEFAULT_PLAYBOOK_CONTENT;
  }

  async function mayDrop(): Promise<boolean> {
    // During reading there is nothing to ask about, since the answer will replace the fields
    // anyway.
    return reading.value || typed() === stored || askToDrop('放弃尚未保存的作业规范？');
  }

  async function leave(): Promise<void> {
    if (!saving.value && (await mayDrop())) close();
  }

  /** What is in force comes first; whoever saved a draft goes on with it here. */
  async function takeDraft(): Promise<void> {
    if (saving.value || !(await mayDrop())) return;
    hold(draft.value);
    stored = typed();
  }

  function close(): void {
    turns.end();
    open.value = false;
  }

  async function savePlaybook(publishes: boolean): Promise<void> {
    if (reading.value || saving.value) return;
    // Joins the turn that opening began instead of starting one, so closing the editor cuts off
    // this save as well.
    const isCurrent = turns.current();
    // Copied before the first await, so that the search after a lost answer compares with what was
    // sent, not with later typing.
    const text = { content: content.value, title: title.value };
    let saved: CommanderPlaybook | undefined;
    saving.value = true;
    failure.value = '';
    try {
      // When the answer is lost, only the first version in the list may prove the save. An older
      // one with the same text would not show that this request arrived.
      saved = await settle(
        () => saveCommanderPlaybookApi({ ...text, requestId: createUuid() }),
        ({ versions = [] }) => versions.slice(0, 1).find(isOf(text)),
      );
      if (!isCurrent()) return;
      stored = typed();
      draft.value = saved;
      if (!publishes) return options.tell(`已保存作业规范草稿 v${saved.revision}。`);
      const { playbookId } = saved;
      const { revision } = await settle(
        () => publishCommanderPlaybookApi({ playbookId, requestId: createUuid() }),
        ({ active }) => (active?.playbookId === playbookId ? active : undefined),
      );
      if (!isCurrent()) return;
      activeRevision.value = revision;
      draft.value = undefined;
      options.tell(`已发布企业智能体作业规范 v${revision}。`);
      // Ends the turn, so the cleanup below leaves the saving flag alone; the next opening resets
      // it.
      close();
      options.onPublished();
    } catch (error) {
      if (!isCurrent()) return;
      failure.value = safeServerMessage(error, '保存或发布企业智能体作业规范失败。');
      // A saved revision here means that the save went through and publishing failed, which the
      // user must know before trying again.
      if (saved) failure.value += `草稿 v${saved.revision} 已保存，尚未发布。`;
    } finally {
      if (isCurrent()) saving.value = false;
    }
  }
}

/**
 * The title is trimmed before comparing, so " A " as sent matches "A" as stored, while the content
 * must match exactly.
 */
const isOf = (text: { content: string; title: string }) => (version: CommanderPlaybook) =>
  version.content === text.content && version.title === text.title.trim();

/** Only the answer may have been lost: then the service has it by now. */
async function settle(
  send: () => Promise<CommanderPlaybook>,
  find: (known: Partial<CommanderPlaybooks>) => CommanderPlaybook | undefined,
): Promise<CommanderPlaybook> {
  try {
    return await answered(send(), hasRevision);
  } catch (error) {
    // With a definite status the write has failed and nothing is looked up. Otherwise the service
    // is asked, and if that read fails too, the empty object finds nothing and the first error is
    // thrown.
    const isOpen = definiteFailureStatus(error) === undefined;
    const done = isOpen && find(await getCommanderPlaybookApi().catch(() => ({})));
    if (done) return done;
    throw error;
  }
}
