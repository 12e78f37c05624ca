/*
 * Answers the API clients' calls inside the page. Importing it installs the transport through
 * `sendThrough`, and `answerWith` sets the one gateway that all calls share. Until then, each call
 * fails with ERR_NETWORK.
 */
import { HttpFailure } from '../src/api/client/http-failure';
import type { SentRequest } from '../src/api/client/transport';
import { sendThrough } from '../src/api/client/transport';

type Serve = (request: Request) => Promise<Response>;

let serve: Serve | undefined;

/** Has a gateway in this page answer every call of the clients. */
export function answerWith(gateway: { fetch: Serve }): void {
  // The function is taken off its object, so it must work without `this`.
  serve = gateway.fetch;
}

sendThrough(async ({ address, body, headers, method, responseType, signal }) => {
  const request = new Request(new URL(address, location.origin), { body, headers, method });
  // A fault of the gateway ends the connection.
  const response = await serve?.(request).catch(() => undefined);
  // Comes before the check for an answer: a cancelled call reports ERR_CANCELED even when the
  // gateway failed as well.
  if (signal?.aborted) throw new HttpFailure('ERR_CANCELED');
  if (!response) throw new HttpFailure('ERR_NETWORK');
  const data = await contentOf(response, responseType);
  return { data, headers: response.headers, status: response.status };
});

function contentOf(response: Response, type: SentRequest['responseType']): Promise<unknown> {
  if (type === 'blob') return response.blob();
  return type === 'arraybuffer' ? response.arrayBuffer() : response.text();
}
