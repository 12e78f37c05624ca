export type * from './agent-surface';
export { sanitizeWriteValues } from './agent-values';
export { chooseCandidate } from './choose-candidate';
export { dropForAgent } from './drop-for-agent';
export { refreshOpenPage, useRefreshForAgent } from './refresh-open-page';
export {
  agentTouchedSurfaces,
  pickAgentSurface,
  registerAgentSurface,
  useAgentSurface,
} from './surface-registry';
export { buildUiContext } from './ui-context';
export { bumpUiEpoch, currentUiEpoch, isAgentNavigating, navigateForAgent } from './ui-epoch';
