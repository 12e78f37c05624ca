/*
 * Loads help documents and earlier help questions, and submits new questions as pending writes.
 * The typed text lives in the workspace and an unfinished request in a page-wide keeper, so a new
 * instance can pick both up. A saved question moves to the front of the history and becomes the
 * current one; on disposal its text is cleared from the field.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue';

import {
  askHelpQuestionApi,
  getHelpDocsApi,
  listHelpQuestionsApi,
} from '@/api/agent/help-assistant';
import type { HelpDoc, HelpQuestion } from '@/api/agent/help-assistant';
import { hasMenuPermission } from '@/framework/access/menu-permission';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { useCommanderWorkspace } from '@/framework/desktop/commander-workspace';
import { keepInPage } from '@/records/writes/request-keeper';
import { usePendingWrite } from '@/records/writes/use-pending-write';
import { useStep } from '@/records/use-step';
import type { Step } from '@/records/use-step';

export type Help = ReturnType<typeof useHelp>;

interface AskedHelp {
  requestId: string;
  text: string;
}

const MOST_KEPT = 10;

/** Help to read, and questions about it. What is typed or still open outlives this assistant. */
export function useHelp({ step }: { step: Step }) {
  const { draftHelpQuestion: text } = useCommanderWorkspace();
  const docs = shallowRef<readonly HelpDoc[]>([]);
  const history = shallowRef<readonly HelpQuestion[]>([]);
  /** The one whose answer is shown */
  const current = ref('');
  const mayAsk = computed(() =>
    hasMenuPermission(navigationSnapshot.value, '/overview', 'CRM_AI_HELP'),
  );

  const reading = useStep({ describe: () => '帮助资料未能读取，请稍后重新打开。' });
  const request = usePendingWrite({
    kept: keepInPage<AskedHelp>('help-question'),
    onSaved: ({ createdAt, id }, write) => {
      // Taking out the same id first keeps a repeated save from listing a question twice.
      const others = history.value.filter((question) => question.id !== id);
      history.value = [{ createdAt, id, text: write.text }, ...others].slice(0, MOST_KEPT);
      current.value = id;
    },
    send: ({ requestId, text: asked }: AskedHelp) => askHelpQuestionApi(requestId, asked),
    step,
  });
  // A request still pending from an earlier instance puts its text back into the field, replacing
  // the draft there.
  if (request.pending.value) text.value = request.pending.value.text;

  void load();
  // What was answered is in the history.
  onScopeDispose(() => {
    const answered = history.value.find(({ id }) => id === current.value);
    // Text edited since then differs from the question in the history and survives as a draft.
    if (answered?.text === text.value) text.value = '';
  });

  return {
    choose,
    current,
    docs,
    history,
    load,
    mayAsk,
    open: request.unconfirmed,
    reading,
    submitHelpQuestion,
    text,
  };

  async function load(): Promise<void> {
    await reading.start(async (isCurrent) => {
      const found = await getHelpDocsApi();
      if (!isCurrent()) return;
      docs.value = found;
      // The documents are already set at this point, so they can be read without the right to ask.
      if (!mayAsk.value) return;
      // A failed history becomes an empty list and does not spoil the documents.
      const asked = await listHelpQuestionsApi().catch(() => []);
      // Asked again because the second request gave time for another run to start.
      if (isCurrent()) history.value = asked.slice(0, MOST_KEPT);
    });
  }

  async function submitHelpQuestion(): Promise<void> {
    // Blank text is not sent. The request id is not made here; it joins the text on the way to
    // `send`.
    if (text.value.trim()) await request.submit({ text: text.value });
  }

  function choose(question: HelpQuestion): void {
    current.value = question.id;
    text.value = question.text;
  }
}
