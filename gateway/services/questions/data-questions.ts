/*
 * Opens the question assistant to clients: example questions, answers, and the records behind a
 * figure, all under one access rule. Both posts send the question through checked first, so the
 * answering part can count on a text that is neither blank nor overlong.
 */
import type {
  BiAskAnswer,
  BiAskDetails,
  BiAskExample,
  BiAskRequest,
} from '../../../src/api/bi/data-questions';
import { invalid } from '../../core/error';
import type { Gateway } from '../../core/types';
import { dataAnswers } from './answers';
import { examplesFor } from './examples';

const path = '/crm-api/v1/bi/assistant-query';
const readers = { buttons: ['CRM_BI_READ'], pages: ['/bi/reports'] };

export function registerDataQuestions(gateway: Gateway): void {
  const answers = gateway.part(dataAnswers);

  gateway.get<never, BiAskExample[]>(`${path}/examples`, ({ user }) => examplesFor(user), readers);

  gateway.post<BiAskRequest, BiAskAnswer>(
    `${path}/ask`,
    ({ body, user }) => answers.answer(checked(body), user),
    readers,
  );

  gateway.post<{ ask: BiAskRequest; metric: string; page: number }, BiAskDetails>(
    `${path}/ask/details`,
    ({ body, user }) => answers.details({ ...body, ask: checked(body.ask) }, user),
    readers,
  );
}

function checked(ask: BiAskRequest): BiAskRequest {
  const { question } = ask;
  // The type is tested first because trim would throw on a number. Length counts surrounding
  // spaces too: 500 characters pass, 501 do not.
  if (typeof question === 'string' && question.trim() && question.length <= 500) return ask;
  throw invalid({ question: '问题需填写1至500字。' }, '问题需填写1至500字。');
}
