/*
 * Checks the registry, the page description and the epoch through the public index of the bridge.
 * Each surface comes from `register`, which fills in a sales page and remembers how to remove it.
 * The registry, the touched marks and the epoch live in modules and outlast a test, so surfaces
 * are removed after each one and epochs are compared with a value read beforehand.
 */
import { afterEach, describe, expect, it } from 'vitest';

import type { AgentSurface, AgentSurfaceState } from '.';
import {
  agentTouchedSurfaces,
  buildUiContext,
  bumpUiEpoch,
  currentUiEpoch,
  navigateForAgent,
  pickAgentSurface,
  registerAgentSurface,
  sanitizeWriteValues,
} from '.';

const idle: AgentSurfaceState = {
  availableToolbarActions: [],
  dirtyDraft: false,
  drawerOpen: false,
  fieldMeta: [],
  filterFields: {},
  formFields: {},
  formMode: 'none',
  validationErrors: {},
};
/**
 * Filled by `register` and emptied after each test.
 */
const registered: (() => void)[] = [];

function register(surfaceId: string, rest: Partial<AgentSurface> = {}, state = idle) {
  const surface: AgentSurface = {
    getState: () => state,
    module: 'sales',
    routePath: '/sales/customers',
    surfaceId,
    ...rest,
  };
  const unregister = registerAgentSurface(surface);
  registered.push(unregister);
  return { surface, unregister };
}

// `splice(0)` empties the list while handing over its entries; a surface that a test has already
// unregistered is unregistered once more here.
afterEach(() => registered.splice(0).forEach((unregister) => unregister()));

it('chooses the wanted surface, else the one in front', () => {
  // A copy, because the test opens the drawer on it later and `idle` is shared.
  const state = { ...idle };
  const { surface: list } = register('list', { priority: 2 }, state);
  const { surface: create } = register('create', {
    priority: 10,
    saveNewDraftRecord: () => ({ ok: true }),
  });
  const pick = (wanted?: string, preferCreate?: boolean) =>
    pickAgentSurface('/sales/customers', wanted, preferCreate);
  expect(pick()).toBe(create);
  expect(pick('list')).toBe(list);
  // An unknown id is no error: the choice falls back to the one in front.
  expect(pick('elsewhere')).toBe(create);
  expect(pickAgentSurface('/sales/leads', 'list')).toBeUndefined();
  // An open drawer outweighs priority, so `list` with 2 now beats `create` with 10, unless a
  // create form is preferred.
  state.drawerOpen = true;
  expect(pick()).toBe(list);
  expect(pick(undefined, true)).toBe(create);
});

it('leaves the place of a replaced surface to the new one', () => {
  const { unregister } = register('list');
  register('other');
  const { surface } = register('list');
  agentTouchedSurfaces.add('list');
  // The first `list` leaves only after its successor has come: the successor must stay, while the
  // touched mark goes.
  unregister();
  expect(pickAgentSurface('/sales/customers')).toBe(surface);
  expect(agentTouchedSurfaces.has('list')).toBe(false);
});

describe('the description of a page', () => {
  it('holds short plain values and nothing hidden', () => {
    // One value for each rule: hidden by fragment, hidden by list, a list one item and one
    // character too long, a text one character too long, a nested object and `null`.
    const formFields = {
      customerToken: '1',
      expectedUpdatedAt: '2',
      ID: 3,
      members: Array.from({ length: 13 }, () => '名'.repeat(81)),
      name: '名'.repeat(241),
      nested: {},
      ownerId: '4',
      remark: null,
    };
    register('form', {}, { ...idle, formFields });
    register('broken', {
      getState: () => {
        throw new Error('not ready');
      },
    });
    const { surfaces } = buildUiContext('/sales/customers');
    expect(surfaces[0]?.formFields).toEqual({
      ID: 3,
      members: Array.from({ length: 12 }, () => `${'名'.repeat(80)}…`),
      name: `${'名'.repeat(240)}…`,
      remark: null,
    });
    // A surface whose `getState` throws is still described, with an idle state.
    expect(surfaces[1]?.formMode).toBe('none');
    expect(sanitizeWriteValues({ ' name ': '名'.repeat(300), token: 1 })).toEqual({
      name: '名'.repeat(300),
    });
  });

  it('drops its fields, then its surfaces, when it grows too large', () => {
    const fields = (count: number) =>
      Object.fromEntries(Array.from({ length: count }, (_, at) => [`f${at}`, '名'.repeat(240)]));
    // Fifty texts of 240 characters make 12,000 characters, too many for the description.
    register('large', {}, { ...idle, formFields: fields(50) });
    expect(buildUiContext('/sales/customers').surfaces[0]).not.toHaveProperty('formFields');
    // Errors are not dropped along with the fields, so here the surfaces themselves have to go.
    register('larger', {}, { ...idle, validationErrors: fields(50) as Record<string, string> });
    expect(buildUiContext('/sales/customers').surfaces).toEqual([]);
  });

  it.each([
    ['/settings/users', true],
    ['/hr', true],
    ['/channels/accounts/3', true],
    ['/office/security-log', true],
    ['/hrm', false],
    ['', false],
  ])('%s is restricted: %s', (routePath, restricted) => {
    // Registered on the very path, so that an empty list can only come from the restriction.
    register('any', { routePath });
    const context = buildUiContext(routePath);
    expect(context.restrictedWriteOnly).toBe(restricted);
    if (restricted) expect(context.surfaces).toEqual([]);
  });
});

it('counts what the user changed, not what a step of the assistant did', async () => {
  const before = currentUiEpoch();
  await navigateForAgent(() => bumpUiEpoch('manual_route'));
  expect(currentUiEpoch()).toBe(before);
  // A refused navigation must also end the assistant's turn, or the next bump would not count.
  await expect(navigateForAgent(() => Promise.reject(new Error('refused')))).rejects.toThrow();
  bumpUiEpoch('manual_route');
  expect(currentUiEpoch()).toBe(before + 1);
  agentTouchedSurfaces.add('list');
  bumpUiEpoch('identity_switch');
  expect([currentUiEpoch(), agentTouchedSurfaces.size]).toEqual([before + 2, 0]);
});
