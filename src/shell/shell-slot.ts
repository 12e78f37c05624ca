import { computed, inject, onActivated, onDeactivated, provide, ref, toValue } from 'vue';
import type { ComputedRef, InjectionKey, MaybeRefOrGetter, Ref } from 'vue';

import { useMobileShell } from './mobile-shell';

const SLOT_COVER_KEY: InjectionKey<Readonly<Ref<boolean>>> = Symbol('crm-mobile-slot-cover');

interface ShellSlot {
  /** The calling component is in view, neither kept alive elsewhere nor covered by a panel. */
  active: ComputedRef<boolean>;
  inShell: boolean;
}

export function useShellSlot(): ShellSlot {
  const inShell = useMobileShell() !== undefined;
  const covered = inject(SLOT_COVER_KEY, undefined);
  const alive = ref(true);
  onActivated(() => {
    alive.value = true;
  });
  onDeactivated(() => {
    alive.value = false;
  });
  return { active: computed(() => alive.value && !covered?.value), inShell };
}

/** Tells everything below the calling component whether something covers it. */
export function provideSlotCover(covered: MaybeRefOrGetter<boolean>): ComputedRef<boolean> {
  const above = inject(SLOT_COVER_KEY, undefined);
  const cover = computed(() => toValue(covered) || above?.value === true);
  provide(SLOT_COVER_KEY, cover);
  return cover;
}
