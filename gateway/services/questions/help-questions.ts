/*
 * Serves the help texts, takes questions about them and answers these through the analysis book.
 * Posting a question merely stores it in memory under the user's id. The answer is worked out when
 * the analysis reads the question by its id, and it draws on the help that this user may see.
 * Registration has to happen once per gateway, as the stored questions live in its closure.
 */
import type { HelpDoc, HelpQuestion } from '../../../src/api/agent/help-assistant';
import { invalid, notFound } from '../../core/error';
import type { Gateway } from '../../core/types';
import { analysisBook } from '../managed-ai/analysis-book';
import type { Findings } from '../managed-ai/analysis-book';
import { helpDocsOf, helpFor } from './help-docs';

const path = '/crm-agent/v1/assistant/help';
/**
 * Limits the list that is returned, not what is kept: older questions can still be analysed.
 */
const shown = 10;

/** Help for everybody, and questions about it, which an analysis of their own answers. */
export function registerHelp(gateway: Gateway): void {
  /** By user id, newest first */
  const questions = new Map<string, HelpQuestion[]>();
  const of = (userId: string) => questions.get(userId) ?? [];

  gateway.get<never, HelpDoc[]>(path, ({ user }) => helpDocsOf(user));

  gateway.get<never, HelpQuestion[]>(
    `${path}/questions`,
    ({ user }) => of(user.id).slice(0, shown),
    { buttons: ['CRM_AI_HELP'] },
  );

  gateway.post<{ requestId: string; text: string }, Omit<HelpQuestion, 'text'>>(
    `${path}/questions`,
    ({ body, user }) => {
      // Trimmed before it is measured, so blanks alone count as empty and surrounding ones do not
      // use up the 1000.
      const text = body.text.trim();
      if (!text || text.length > 1000) {
        throw invalid({ text: '问题需填写1至1000字。' }, '问题需填写1至1000字。');
      }
      const question = { createdAt: gateway.clock.iso(), id: crypto.randomUUID(), text };
      questions.set(user.id, [question, ...of(user.id)]);
      return { createdAt: question.createdAt, id: question.id };
    },
    { buttons: ['CRM_AI_HELP'] },
  );

  gateway.part(analysisBook).offer('HELP', {
    read: (id, user): Findings => {
      // Searches the user's own questions alone, so the id of somebody else's ends as not found.
      const question = of(user.id).find((asked) => asked.id === id);
      if (!question) throw notFound('这个问题不存在，请重新提问。');
      const [doc, ...others] = helpFor(question.text, user);
      // An empty draft together with waitsFor reports that the help has no answer, which is
      // different from a failure.
      if (!doc) {
        return {
          basis: [],
          draft: '',
          waitsFor: '帮助资料中没有这个问题的答案。请换一种说法，或询问企业管理员。',
        };
      }
      const steps = doc.steps.map((step, nth) => `${nth + 1}. ${step}`);
      return {
        basis: [{ cited: true, text: `帮助资料“${doc.title}”：${steps.join(' ')}` }],
        draft: [
          '【结论】',
          doc.whole
            ? `请按“${doc.title}”的步骤操作。`
            : `帮助资料中没有直接的答案，最接近的是“${doc.title}”。`,
          '【下一步】',
          ...steps,
          ...(others.length > 0 ? ['【待确认】'] : []),
          ...others.slice(0, 3).map(({ title }) => `如果您要${title}，请展开上方的同名帮助。`),
        ].join('\n'),
      };
    },
    title: '操作答复',
  });
}
