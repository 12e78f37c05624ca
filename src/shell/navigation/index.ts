export { authorizedPages, isDesktopSuggested, type AuthorizedPage } from './authorized-pages';
export {
  MOBILE_ENTRY_DEFINITIONS,
  MOBILE_FEATURES_ROUTE_NAME,
  MOBILE_MINE_ROUTE_NAME,
  MOBILE_NOTICE_MERGE_KEY,
  mobileKeepAliveRoots,
  type MobileEntryKey,
} from './entry-definitions';
export { filterFeatureGroups, mobileFeatureGroups } from './feature-groups';
export {
  buildMobileNavigation,
  type MobileEntry,
  type MobileNavigation,
} from './mobile-navigation';
