import axios, { AxiosError, CanceledError, type InternalAxiosRequestConfig } from 'axios';

type Serve = (request: Request) => Promise<Response>;

let serve: Serve | undefined;

/** Has a gateway in this page answer every call of the clients. */
export function answerWith(gateway: { fetch: Serve }): void {
  serve = gateway.fetch;
}

axios.defaults.adapter = async (config) => {
  const response = await answerOf(config);
  if (config.signal?.aborted) throw new CanceledError(undefined, config);
  const answer = {
    config,
    data:
      config.responseType === 'arraybuffer' ? await response.arrayBuffer() : await response.text(),
    headers: Object.fromEntries(response.headers),
    status: response.status,
    statusText: response.statusText,
  };
  if (response.ok) return answer;
  throw new AxiosError('Refused', AxiosError.ERR_BAD_RESPONSE, config, undefined, answer);
};

async function answerOf(config: InternalAxiosRequestConfig): Promise<Response> {
  // The request itself names the boundary of a form.
  if (config.data instanceof FormData) config.headers.delete('Content-Type');
  const request = new Request(new URL(axios.getUri(config), location.origin), {
    body: config.data,
    headers: Object.entries(config.headers.toJSON()).map(([name, value]): [string, string] => [
      name,
      String(value),
    ]),
    method: config.method?.toUpperCase(),
  });
  try {
    if (serve) return await serve(request);
  } catch {
    // The connection ended, as a fault of the gateway wanted it.
  }
  throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, config);
}
