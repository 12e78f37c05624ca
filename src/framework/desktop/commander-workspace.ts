import { ref } from 'vue';

const usualRatio = 1 / 3;

const sidebarCommanderRatio = ref(usualRatio);
const wideModalOpen = ref(false);
const sharedCommanderSessionId = ref('');
const draftInstruction = ref('');
const draftHelpQuestion = ref('');
const draftDataQuestion = ref('');

/** What the dock in the sidebar and the wide dialog share for the life of the page. */
export function useCommanderWorkspace() {
  return {
    /** Typed and not sent yet: to the assistant, about its figures, about how things are done */
    draftInstruction,
    draftDataQuestion,
    draftHelpQuestion,
    resetCommanderWorkspace,
    setSidebarCommanderRatio,
    sharedCommanderSessionId,
    sidebarCommanderRatio,
    wideModalOpen,
  };
}

function setSidebarCommanderRatio(ratio: number): void {
  sidebarCommanderRatio.value = Number.isFinite(ratio)
    ? Math.min(0.75, Math.max(0.2, ratio))
    : usualRatio;
}

function resetCommanderWorkspace(): void {
  wideModalOpen.value = false;
  sharedCommanderSessionId.value = '';
  draftInstruction.value = '';
  draftDataQuestion.value = '';
  draftHelpQuestion.value = '';
}
