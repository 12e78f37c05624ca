/*
 * Calls a gateway's `fetch` directly, with a bearer token issued for the chosen user, and hands
 * back status and parsed answer.
 */
import { createGateway } from './core/gateway';
import type { Gateway, GatewayUser } from './core/types';

/** A gateway without a port for tests of services, called as one of its users. */
export function openServices(
  services: readonly ((gateway: Gateway) => void)[],
  users?: readonly GatewayUser[],
) {
  // Months count from zero here: 11 is December.
  const gateway = createGateway({ services, startAt: Date.UTC(2026, 11, 18, 2), users });

  function as(user: GatewayUser) {
    const { access_token: token } = gateway.tokens.issue(user.id);
    return async (method: string, path: string, body?: FormData | object) => {
      // A form goes in as it is, so that `Request` writes the multipart boundary itself; other
      // bodies become JSON text.
      const response = await gateway.fetch(
        new Request(`http://gateway${path}`, {
          body: body instanceof FormData || !body ? body : JSON.stringify(body),
          headers: { Authorization: `Bearer ${token}` },
          method,
        }),
      );
      const text = await response.text();
      // An empty body gives `undefined`, as `JSON.parse` would throw on it.
      const answer: unknown = text ? JSON.parse(text) : undefined;
      return { answer, status: response.status };
    };
  }

  return { as, gateway };
}
