import type { CrmRequestConfig } from '../../request';
import { CRM_CREATION_CONFIG, panelRequestClient } from '../../request';

/** How long an answer may take: models write texts and pictures, and render whole videos. */
export const MEDIA_PATIENCE = { long: 95_000, render: 240_000, standard: 35_000 } as const;

const root = '/v1/assistant/new-media';

const mediaConfig = (timeout: number = MEDIA_PATIENCE.standard): CrmRequestConfig => ({
  baseURL: '/crm-agent',
  timeout,
});

export function getFromMedia<T>(path: string, config: CrmRequestConfig = {}): Promise<T> {
  return panelRequestClient.get(`${root}/${path}`, { ...mediaConfig(), ...config });
}

/** The service is changed by nothing but this. */
export function postToMedia<T = unknown>(
  path: string,
  body: object = {},
  timeout?: number,
  config: CrmRequestConfig = {},
): Promise<T> {
  return panelRequestClient.post(`${root}/${path}`, body, { ...mediaConfig(timeout), ...config });
}

/** For a write whose answer is shown: an empty one leaves its outcome open. */
export const postForAnswer: typeof postToMedia = (path, body, timeout, config) =>
  postToMedia(path, body, timeout, { ...CRM_CREATION_CONFIG, ...config });

/** The same for several records */
export async function postForList<T>(path: string, body: object): Promise<T[]> {
  const answer = await postToMedia<T[]>(path, body);
  if (!Array.isArray(answer) || answer.length === 0) throw new Error('Half an answer');
  return answer;
}

export function readMediaBytes(
  path: string,
  timeout?: number,
  params?: object,
): Promise<ArrayBuffer> {
  return getFromMedia(path, { ...mediaConfig(timeout), params, responseType: 'arraybuffer' });
}

/** What was typed, without the blanks around it; a field left empty is not sent. */
export function filledTexts<K extends string>(
  texts: Readonly<Record<K, string | undefined>>,
): Partial<Record<K, string>> {
  const entries = Object.entries<string | undefined>(texts).flatMap(([key, text]) => {
    const typed = text?.trim();
    return typed ? [[key, typed]] : [];
  });
  return Object.fromEntries(entries) as Partial<Record<K, string>>;
}
