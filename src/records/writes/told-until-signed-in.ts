import type { Ref } from 'vue';

import { definiteFailureStatus } from '@/api/failures/write-outcome';
import { onceSignedInAgain } from '@/framework/session/signed-in-again';

/** "登录已失效" is true no longer once the user has signed in again: what was typed can be sent. */
export function toldUntilSignedIn(failure: Ref<string>, error: unknown): void {
  if (definiteFailureStatus(error) !== 401) return;
  const told = failure.value;
  onceSignedInAgain(() => {
    if (failure.value === told) failure.value = '';
  });
}
