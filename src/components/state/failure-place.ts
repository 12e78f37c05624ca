import { computed, inject, onScopeDispose, provide, shallowReactive } from 'vue';
import type { InjectionKey, Ref } from 'vue';

/** Around lists that may fail: why they did, as far as the page tells it above them. */
interface FailurePlace {
  readonly reason: Readonly<Ref<string>>;
  /** Those below; each says whether it tells a reason from here in its own place. */
  readonly tellers: Set<() => boolean>;
}

const FAILURE_PLACE_KEY: InjectionKey<FailurePlace> = Symbol('failure place');

/**
 * For what tells failures above its lists: true while a list below tells the reason in its own
 * place, so that it stands on the page once.
 */
export function useToldBelow(reason: () => string): Readonly<Ref<boolean>> {
  const told = useFailedBelow(reason);
  return computed(() => told.value && Boolean(reason()));
}

/** True while a failed list below says so in its own place. */
export function useFailedBelow(reason: () => string = () => ''): Readonly<Ref<boolean>> {
  const around = inject(FAILURE_PLACE_KEY, undefined);
  const tellers = shallowReactive(new Set<() => boolean>());
  const told = computed(() => [...tellers].some((tells) => tells()));
  tellIn(around, () => told.value && !reason());
  provide(FAILURE_PLACE_KEY, {
    reason: computed(() => reason() || around?.reason.value || ''),
    tellers,
  });
  return told;
}

/** For what stands in the place of a failed list: the reason that is now told only there. */
export function useReasonFromAbove(): Readonly<Ref<string>> {
  const place = inject(FAILURE_PLACE_KEY, undefined);
  tellIn(place, () => true);
  return computed(() => place?.reason.value ?? '');
}

function tellIn(place: FailurePlace | undefined, tells: () => boolean) {
  place?.tellers.add(tells);
  onScopeDispose(() => place?.tellers.delete(tells));
}
