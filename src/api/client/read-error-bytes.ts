import type { AxiosError } from 'axios';

/** A call for bytes is refused in bytes too; everything after this reads text or JSON. */
export async function readErrorBytes(failure: AxiosError): Promise<never> {
  const { response } = failure;
  if (response?.data instanceof ArrayBuffer || response?.data instanceof Blob) {
    const text = await new Response(response.data).text();
    try {
      response.data = JSON.parse(text);
    } catch {
      response.data = text;
    }
  }
  return Promise.reject(failure);
}
