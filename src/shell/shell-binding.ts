import { getCurrentInstance, inject, onActivated, onDeactivated, onUnmounted, provide } from 'vue';
import type { ComponentInternalInstance, InjectionKey } from 'vue';

import type { MobileShellContext } from './mobile-shell';
import type { ShellOwner, ShellRegistration } from './shell-registry';

const OWNER_KEY: InjectionKey<ShellOwner> = Symbol('crm-mobile-shell-owner');

const ownNodes = new WeakMap<ComponentInternalInstance, ShellOwner>();

/** The calling component's node in the tree of owners. */
export function ensureOwner(): ShellOwner {
  const instance = getCurrentInstance();
  const known = instance && ownNodes.get(instance);
  if (known) return known;
  const owner: ShellOwner = { parent: inject(OWNER_KEY, undefined) };
  if (instance) ownNodes.set(instance, owner);
  provide(OWNER_KEY, owner);
  return owner;
}

/** The calling component's node if it has one by then, else the nearest one above it. */
export function nearestOwner(): () => ShellOwner | undefined {
  const instance = getCurrentInstance();
  const above = inject(OWNER_KEY, undefined);
  return () => (instance && ownNodes.get(instance)) ?? above;
}

/** Ties a registration to the life of the calling component. */
export function bindRegistration(shell: MobileShellContext, { active, id }: ShellRegistration) {
  onActivated(() => {
    active.value = true;
  });
  onDeactivated(() => {
    active.value = false;
  });
  onUnmounted(() => {
    shell.release(id);
  });
}
