/** Area below the header bar into which a page moves its search box. */
export const MOBILE_HEADER_EXTRA_TARGET = '#crm-m-header-extra';
/** Footer area into which a page moves its action bar while the tab bar is hidden. */
export const MOBILE_ACTIONBAR_TARGET = '#crm-m-actionbar';
