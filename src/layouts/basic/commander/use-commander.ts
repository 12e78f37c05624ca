import { computed, ref } from 'vue';
import type { Ref } from 'vue';
import { useRouter } from 'vue-router';

import type { CommanderBootstrap } from '@/api/agent/commander';
import { message } from '@/components/controls';

import { useCommanderSession } from './use-commander-session';
import { useCurrentLists } from './use-current-lists';
import { useDrafts } from './use-drafts';
import { useGateAnswers } from './use-gate-answers';
import { useInstruction } from './use-instruction';
import { usePageActions } from './use-page-actions';
import { usePlaybook } from './use-playbook';
import { useProgress } from './use-progress';

export type Commander = ReturnType<typeof useCommander>;

/** The command workspace: one session of the agent with everything that the user can do in it. */
export function useCommander(options: {
  bootstrap: () => CommanderBootstrap;
  /** What stands in the instruction box; it outlives the workspace. */
  instruction: Ref<string>;
  /** The user goes to a page. */
  onLeave: () => void;
  onPublished: () => void;
  paused: () => boolean;
  shared: Ref<string>;
}) {
  const { bootstrap, onLeave, onPublished, paused, shared } = options;
  const router = useRouter();
  const work = useCommanderSession({
    paused,
    recent: () => bootstrap().recentSessions ?? [],
    shared,
  });
  useCurrentLists(work);
  const instruction = useInstruction(work, options.instruction);
  /** Raised when the instruction box is to have the focus */
  const prompts = ref(0);

  const actions = usePageActions(work);
  const gates = useGateAnswers(work);
  const dialogs = [actions.dialog, gates.approvalDialog, gates.questionDialog];

  return {
    actions,
    /** The user is being asked something. */
    asks: computed(() => dialogs.some(({ open }) => open.value)),
    bootstrap,
    drafts: useDrafts(work),
    gates,
    goTo,
    instruction,
    onLeave,
    playbook: usePlaybook({ onPublished, tell }),
    prefillInstruction,
    progress: useProgress(work, instruction),
    prompts,
    work,
  };

  /** What was typed already stays behind it. */
  function prefillInstruction(text: string): void {
    const { text: box } = instruction;
    if (!box.value.startsWith(text)) box.value = text + box.value;
    prompts.value += 1;
  }

  function goTo(path = ''): void {
    if (!path.startsWith('/')) return;
    void router.push(path);
    onLeave();
  }

  function tell(done: string): void {
    work.notice.value = done;
    void message.success(done);
  }
}
