import { watch } from 'vue';
import { useRoute } from 'vue-router';

import { bumpUiEpoch } from '@/records/page-bridge';
import { useIdentityKey } from '@/framework/auth/identity-key';

/** A plan of the assistant ends when the user goes elsewhere or becomes another one. */
export function useManualChanges(): void {
  const route = useRoute();
  watch(
    () => route.fullPath,
    () => bumpUiEpoch('manual_route'),
  );
  watch(useIdentityKey(), () => bumpUiEpoch('identity_switch'));
}
