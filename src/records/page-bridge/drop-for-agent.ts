import { agentTouchedSurfaces } from './surface-registry';

/**
 * A step of the assistant that closes the open form. What the user typed goes only with their
 * leave, the assistant's own draft at once. True when the step was taken.
 */
export async function dropForAgent(
  surfaceId: string,
  work: {
    guarded: (step: () => unknown) => Promise<void>;
    sectionsHoldInput: () => boolean;
  },
  step: () => unknown,
): Promise<boolean> {
  let taken = false;
  const take = async () => {
    await step();
    taken = true;
  };
  const ownDraft = agentTouchedSurfaces.has(surfaceId) && !work.sectionsHoldInput();
  await (ownDraft ? take() : work.guarded(take));
  return taken;
}
