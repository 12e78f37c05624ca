import { createPinia, setActivePinia } from 'pinia';

import { navigationSnapshot } from '../src/framework/access/navigation-grant';
import { holdSession } from '../src/framework/session/session-fixture';
import { useUserStore } from '../src/framework/stores';
import { createGateway } from './core/gateway';
import { people } from './core/people';
import type { Gateway, GatewayUser } from './core/types';
import { navigationOf } from './services/navigation';
import { answerWith } from './testing-adapter';

/**
 * For component tests: a gateway in the page itself and a signed-in user, so that a component with
 * its real clients can be tried. Give the answer's `pinia` to the component.
 */
export function openGatewayInPage(
  services: readonly ((gateway: Gateway) => void)[],
  user: GatewayUser,
) {
  const users = people.map((one) => (one.id === user.id ? user : one));
  const gateway = createGateway({ services, users });
  const requests: Request[] = [];
  const held: { path: RegExp; until: Promise<void> }[] = [];
  answerWith({
    async fetch(request) {
      requests.push(request.clone());
      const answer = await gateway.fetch(request);
      const index = held.findIndex(({ path }) => path.test(new URL(request.url).pathname));
      await held.splice(index, index < 0 ? 0 : 1)[0]?.until;
      return answer;
    },
  });
  const pinia = createPinia();
  setActivePinia(pinia);
  holdSession(gateway.tokens.issue(user.id).access_token, { tenantId: user.tenantId });
  useUserStore().userInfo = {
    avatar: '',
    dataScopes: user.dataScopes,
    desc: '',
    displayName: user.name,
    homePath: '',
    permissions: [],
    realName: user.name,
    roleNames: user.roles.map(({ name }) => name),
    roles: user.roles.map(({ code }) => code),
    scopeDepartments: [user.department],
    tenantName: '',
    token: '',
    userId: user.id,
    username: user.username,
  };
  navigationSnapshot.value = navigationOf(user);
  /** The bodies sent to a path so far. */
  async function sentTo(path: string): Promise<Record<string, unknown>[]> {
    const writes = requests.filter(
      ({ method, url }) => method !== 'GET' && new URL(url).pathname === path,
    );
    return Promise.all(writes.map((request) => request.clone().json()));
  }

  /** Keeps the next answer of such a path back; the result lets it through and has the page take it up. */
  function holdAnswer(path: RegExp): () => Promise<void> {
    let letThrough = () => {};
    held.push({ path, until: new Promise((resolve) => (letThrough = resolve)) });
    return () => {
      letThrough();
      return new Promise((resolve) => setTimeout(resolve));
    };
  }

  return { gateway, holdAnswer, pinia, sentTo };
}
