export type * from './agent-surface';
export {
  isAgentHiddenFieldKey,
  isRestrictedWritePath,
  keepTextErrors,
  sanitizeWriteValues,
} from './agent-values';
export { chooseCandidate } from './choose-candidate';
export {
  notifyRecordDrawerOpen,
  setRecordDrawerOpenHandler,
} from '@/components/desktop/drawer/drawer-open';
export { dropForAgent } from './drop-for-agent';
export { highlightAgentFields } from './field-highlight';
export { refreshOpenPage, useRefreshForAgent } from './refresh-open-page';
export {
  agentTouchedSurfaces,
  pickAgentSurface,
  readSurfaceState,
  registerAgentSurface,
  useAgentSurface,
  type AgentSurfaceHandle,
} from './surface-registry';
export { buildUiContext, type UiContext } from './ui-context';
export { bumpUiEpoch, currentUiEpoch, isAgentNavigating, navigateForAgent } from './ui-epoch';
