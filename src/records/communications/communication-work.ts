import { ref } from 'vue';
import type { Ref } from 'vue';

import { useStep } from '@/records/use-step';
import type { Step } from '@/records/use-step';

/** What the parts of the panel share: one step of the user at a time, and what is said about it. */
export interface CommunicationWork extends Step {
  success: Ref<string>;
  /** Takes the place of what was told before. */
  tell: (news: string) => void;
}

export function useCommunicationWork(describe: (error: unknown) => string): CommunicationWork {
  const step = useStep({ describe });
  const success = ref('');
  const tell = (news: string) => {
    step.failure.value = '';
    success.value = news;
  };
  return { ...step, success, tell };
}
