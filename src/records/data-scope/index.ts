export { applyDataScopeSnapshot, useDataScopeRefresher } from './refresher';
export * from '@/framework/auth/data-scope-tiers';
export {
  refreshDataScopesNow,
  registerDataScopeRefresh,
  useDataScope,
  watchDataScopeTiers,
} from './use-data-scope';
