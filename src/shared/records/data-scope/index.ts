export { applyDataScopeSnapshot, useDataScopeRefresher } from './refresher';
export * from './tiers';
export {
  refreshDataScopesNow,
  registerDataScopeRefresh,
  useDataScope,
  watchDataScopeTiers,
} from './use-data-scope';
