/*
 * Reads the user's rights when the page is set up and again on each return to it. Until the first
 * reading succeeds, `capabilities` is undefined, which is different from having no rights. A later
 * reading that fails leaves the earlier rights in place.
 */
import { shallowRef } from 'vue';

import { getIntelligenceCapabilitiesApi } from '@/api/agent/intelligence';
import type { IntelligenceCapabilities } from '@/api/agent/intelligence';
import { answered } from '@/api/failures/answered';
import { failingWith } from '@/api/failures/failure-text';
import { useDelayedBusy } from '@/components/state';
import { onReturn, useLastingPage } from '@/framework/kept-page';
import { useStep } from '@/records/use-step';

/** What the user may do on the page, which two of its parts wait for */
export function useIntelligenceRights() {
  const capabilities = shallowRef<IntelligenceCapabilities>();
  const { busy, failure, renew, start } = useStep({
    describe: failingWith('智能销售资料未能读取，请核对当前菜单权限。'),
  });
  useLastingPage();
  onReturn(() => void renew(read));
  void load();

  return { capabilities, failure, load, slow: useDelayedBusy(busy) };

  function load(): Promise<boolean> {
    return start(read);
  }

  async function read(isCurrent: () => boolean): Promise<void> {
    // Both flags must be real booleans; an answer without them counts as a failure and not as a
    // refusal.
    const answer = await answered(
      getIntelligenceCapabilitiesApi(),
      ({ author, configure }) => typeof author === 'boolean' && typeof configure === 'boolean',
    );
    // A reading that has been overtaken must not overwrite the newer one.
    if (isCurrent()) capabilities.value = answer;
  }
}
