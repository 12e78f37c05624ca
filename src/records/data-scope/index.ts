export { applyDataScopeSnapshot, useDataScopeRefresher } from './refresher';
export * from '@/framework/auth/data-scope-tiers';
export { useListScope } from './use-list-scope';
export { refreshDataScopesNow, useDataScope, watchDataScopeTiers } from './use-data-scope';
