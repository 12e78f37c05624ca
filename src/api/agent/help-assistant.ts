import { panelRequestClient } from '../request';

/** How one thing is done in the system. */
export interface HelpDoc {
  id: string;
  steps: string[];
  title: string;
}

export interface HelpQuestion {
  createdAt: string;
  id: string;
  text: string;
}

const path = '/v1/assistant/help';
const service = { baseURL: '/crm-agent' };

export function getHelpDocsApi(): Promise<HelpDoc[]> {
  return panelRequestClient.get(path, service);
}

/** The user's own */
export function listHelpQuestionsApi(): Promise<HelpQuestion[]> {
  return panelRequestClient.get(`${path}/questions`, service);
}

/** The answer is an analysis of this question, under its id. */
export async function askHelpQuestionApi(
  requestId: string,
  text: string,
): Promise<Pick<HelpQuestion, 'createdAt' | 'id'>> {
  const asked = await panelRequestClient.post<HelpQuestion | null>(
    `${path}/questions`,
    { requestId, text },
    service,
  );
  if (!asked?.id) throw new Error('No question was answered');
  return asked;
}
