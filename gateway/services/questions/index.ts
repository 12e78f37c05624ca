import type { Gateway } from '../../core/types';
import { registerDataQuestions } from './data-questions';
import { offerExplanations } from './explanations';
import { registerHelp } from './help-questions';

/** What the assistant answers: how the system is used, and what its figures are. */
export function registerQuestions(gateway: Gateway): void {
  registerHelp(gateway);
  registerDataQuestions(gateway);
  offerExplanations(gateway);
}
