import { computed, ref, shallowRef } from 'vue';

import { describeMobileReadFailure, type MobileReadFailure } from '@/api/failures/mobile-failure';

/** The form is not sent, and has said why. */
export class SaveCancelled extends Error {
  override name = 'SaveCancelled';

  constructor() {
    super('本次保存已取消');
  }
}

/** Asks before a second record of the same name is made; once for each name. */
export function useSameNameCheck<T>(find: (name: string) => Promise<T[]>) {
  const found = shallowRef<readonly T[]>([]);
  const failure = shallowRef<MobileReadFailure>();
  const name = ref('');
  const decide = shallowRef<(goesOn: boolean) => void>();
  let settledName = '';

  return {
    /** Rejects when the record is not to be made. */
    check,
    decide: (goesOn: boolean) => decide.value?.(goesOn),
    failure,
    found,
    name,
    open: computed(() => decide.value !== undefined),
  };

  async function check(wanted: string): Promise<void> {
    failure.value = undefined;
    if (wanted === settledName) return;
    name.value = wanted;
    try {
      found.value = await find(wanted);
    } catch (error) {
      failure.value = describeMobileReadFailure(error);
      throw new SaveCancelled();
    }
    if (found.value.length > 0 && !(await ask())) throw new SaveCancelled();
    settledName = wanted;
  }

  async function ask(): Promise<boolean> {
    const goesOn = await new Promise<boolean>((resolve) => {
      decide.value = resolve;
    });
    decide.value = undefined;
    return goesOn;
  }
}
