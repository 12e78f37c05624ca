/*
 * Holds two lists for one phone layout: the chrome that pages ask for and their unsaved
 * registrations. Each entry carries an id for its release, an active flag that the holder of the
 * entry switches, and a getter for its owner. The chrome on show is computed from these flags,
 * while unsaved entries are looked up on demand, all of them or those below one owner.
 */
import { computed, ref, shallowRef } from 'vue';
import type { ComputedRef, Ref } from 'vue';

import type { MobileChrome } from './chrome-record';
import type { UnsavedRegistration } from './leave-guard';

/** A component that registered something; the nodes mirror the component tree. */
export interface ShellOwner {
  /**
   * Missing at the topmost node, which ends the walk in liesUnder.
   */
  parent?: ShellOwner;
}

export interface ShellRegistration<T = unknown> {
  /** False while the registering page is kept alive out of sight. */
  active: Ref<boolean>;
  /** Something lies over it, or another list has taken its place. */
  covered?: Readonly<Ref<boolean>>;
  id: symbol;
  /**
   * A getter, as the owner may become known only after the registration; it is asked anew at each
   * lookup.
   */
  owner: () => ShellOwner | undefined;
  value: T;
}

export interface MobileShellRegistry {
  activeUnsaved: () => UnsavedRegistration[];
  /** Those registered by the owner or anything below it. */
  activeUnsavedOf: (owner: ShellOwner | undefined) => UnsavedRegistration[];
  /**
   * Finds the entry by the identity of the registration object; one that was never registered
   * changes nothing.
   */
  adoptUnsaved: (registration: UnsavedRegistration, owner: ShellOwner) => void;
  chrome: ComputedRef<MobileChrome>;
  chromeOwner: ComputedRef<ShellOwner | undefined>;
  registerChrome: (
    chrome: Readonly<Ref<MobileChrome>>,
    owner?: ShellOwner,
    covered?: Readonly<Ref<boolean>>,
  ) => ShellRegistration<Readonly<Ref<MobileChrome>>>;
  registerUnsaved: (
    registration: UnsavedRegistration,
    owner?: () => ShellOwner | undefined,
  ) => ShellRegistration<UnsavedRegistration>;
  release: (id: symbol) => void;
}

function createRegistration<T>(
  value: T,
  owner: () => ShellOwner | undefined,
): ShellRegistration<T> {
  return {
    active: ref(true),
    id: Symbol('crm-mobile-registration'),
    // An owner getter that throws counts as no owner. Such an entry still appears among all active
    // ones, but not under a particular owner.
    owner: () => {
      try {
        return owner();
      } catch {
        return undefined;
      }
    },
    value,
  };
}

/**
 * A node lies under itself. With a field inside a form inside a page, the walk from the field
 * reaches the page at its third node and answers true; from the page to the field it answers
 * false.
 */
function liesUnder(node: ShellOwner | undefined, owner: ShellOwner): boolean {
  for (let current = node; current; current = current.parent) {
    if (current === owner) return true;
  }
  return false;
}

/** Everything that the pages under one phone layout asked of it. */
export function createMobileShellRegistry(): MobileShellRegistry {
  const chromes = shallowRef<ShellRegistration<Readonly<Ref<MobileChrome>>>[]>([]);
  const unsaved = shallowRef<ShellRegistration<UnsavedRegistration>[]>([]);

  // Later registrations win. With A and B active and B covered, A shows; with both covered, B
  // does.
  const current = computed(() => {
    const alive = chromes.value.filter((entry) => entry.active.value);
    // Until what covers the page has drawn itself, the page keeps its header.
    return alive.filter((entry) => !entry.covered?.value).at(-1) ?? alive.at(-1);
  });
  const activeEntries = () => unsaved.value.filter((entry) => entry.active.value);
  const activeUnsaved = () => activeEntries().map((entry) => entry.value);

  return {
    activeUnsaved,
    activeUnsavedOf: (owner) => {
      // Without an owner the question widens to every active entry instead of finding none.
      if (!owner) return activeUnsaved();
      return activeEntries()
        .filter((entry) => liesUnder(entry.owner(), owner))
        .map((entry) => entry.value);
    },
    adoptUnsaved: (registration, owner) => {
      // The copy keeps the id and the same active ref, so the entry that registerUnsaved returned
      // still switches and releases it.
      unsaved.value = unsaved.value.map((entry) =>
        entry.value === registration ? { ...entry, owner: () => owner } : entry,
      );
    },
    chrome: computed(() => current.value?.value.value ?? {}),
    chromeOwner: computed(() => current.value?.owner()),
    registerChrome: (chrome, owner, covered) => {
      const entry = { ...createRegistration(chrome, () => owner), covered };
      // A shallow ref notices only a new array, not a push into the old one.
      chromes.value = [...chromes.value, entry];
      return entry;
    },
    registerUnsaved: (registration, owner = () => undefined) => {
      const entry = createRegistration(registration, owner);
      unsaved.value = [...unsaved.value, entry];
      return entry;
    },
    release: (id) => {
      // An id does not tell its kind, so both lists are searched; an unknown one removes nothing.
      chromes.value = chromes.value.filter((entry) => entry.id !== id);
      unsaved.value = unsaved.value.filter((entry) => entry.id !== id);
    },
  };
}
