import type { HttpAnswer } from './http-failure';
import type { SentRequest } from './transport';

/** Who has not asked by then will not. */
const KEPT = 10_000;

const answers = new Map<string, Promise<HttpAnswer>>();

/** Keeps the answer to a read for whoever asks the same next. */
export function keepEarly(request: SentRequest, answer: Promise<HttpAnswer>): void {
  const name = nameOf(request);
  answers.set(name, answer);
  answer.catch(() => undefined);
  setTimeout(() => answers.delete(name), KEPT);
}

export function takeEarly(request: SentRequest): Promise<HttpAnswer> | undefined {
  if (answers.size === 0 || request.method !== 'GET') return undefined;
  const name = nameOf(request);
  const answer = answers.get(name);
  answers.delete(name);
  return answer;
}

/** They were asked for with other rights. */
export const forgetEarlyAnswers = (): void => answers.clear();

/** Nobody gets what another user may see. Some clients leave out the origin of the service. */
function nameOf({ address, headers }: SentRequest): string {
  const { href } = new URL(address, window.location.origin);
  return [href, headers?.Authorization, headers?.['J-Cat']].join('\n');
}
