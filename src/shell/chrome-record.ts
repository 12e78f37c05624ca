import type { Component } from 'vue';

import type { MobileIconName } from '@/components/mobile/icons/icon-paths';

interface MobileMenuItem {
  danger?: boolean;
  icon?: MobileIconName;
  key: string;
  label: string;
  onSelect: () => unknown;
}

interface MobileAction {
  /** Shown as disabled but still clickable: it explains itself in a dialog. */
  ariaDisabled?: boolean;
  disabled?: boolean;
  label: string;
  loading?: boolean;
  onClick: () => unknown;
}

export interface MobileIconAction extends MobileAction {
  icon?: MobileIconName;
}

export type MobileTextAction = MobileAction;

export interface MobileBatch {
  count: number;
  note?: string;
  onClose: () => unknown;
  selectAll?: {
    ariaLabel?: string;
    disabled?: boolean;
    label: string;
    loading?: boolean;
    onClick: () => unknown;
  };
  subject?: string;
}

export interface MobileCreate {
  ariaDisabled?: boolean;
  /** Label of the same button inside an empty list, which then hides this one. */
  emptyLabel?: string;
  hidden?: boolean;
  label: string;
  onClick: () => unknown;
}

/** What a page asks the phone layout to draw around it. */
export interface MobileChrome {
  /** Batch selection takes the header over. */
  batch?: MobileBatch;
  /** The floating create button. */
  create?: MobileCreate;
  /** Only the first action that has an icon is shown. */
  iconActions?: readonly MobileIconAction[];
  /** The page's general explanation, reached from the more menu. */
  info?: Component;
  /** The explanation is new. */
  infoAttention?: boolean;
  /** Small line above the title of inner pages. */
  kicker?: string;
  menuItems?: readonly MobileMenuItem[];
  /** The page is a full-screen panel; the header's back closes it. */
  onClose?: () => unknown;
  onRefresh?: () => unknown;
  /** The page's own action bar takes the place of the tab bar. */
  replaceTabbar?: boolean;
  showMore?: boolean;
  textAction?: MobileTextAction;
  title?: string;
}

export interface MoreMenuEntry {
  danger?: boolean;
  divider?: boolean;
  icon?: MobileIconName;
  key: string;
  label: string;
}

const PAGE_ITEM = 'page:';

function pageItems(chrome: MobileChrome): MobileMenuItem[] {
  const items = new Map<string, MobileMenuItem>();
  for (const item of chrome.menuItems ?? []) {
    if (item.key && !items.has(item.key)) items.set(item.key, item);
  }
  return [...items.values()];
}

function menuEntry({ danger, icon, key, label }: MobileMenuItem): MoreMenuEntry {
  return { ...(danger && { danger }), icon, key: `${PAGE_ITEM}${key}`, label };
}

export function buildMoreMenu(chrome: MobileChrome, { info }: { info: boolean }): MoreMenuEntry[] {
  if (chrome.showMore === false || chrome.batch) return [];
  const items = pageItems(chrome);
  const entries = items.filter((item) => !item.danger).map(menuEntry);
  if (chrome.onRefresh) entries.push({ icon: 'refresh', key: 'refresh', label: '刷新' });
  if (info) entries.push({ icon: 'info', key: 'info', label: '通用说明' });
  const dangers = items.filter((item) => item.danger).map(menuEntry);
  if (dangers[0] && entries.length > 0) dangers[0].divider = true;
  return [...entries, ...dangers];
}

/** Runs a page's own menu item; false for the keys that the layout itself handles. */
export function selectMoreMenuItem(chrome: MobileChrome, key: string): boolean {
  if (!key.startsWith(PAGE_ITEM)) return false;
  pageItems(chrome)
    .find((item) => item.key === key.slice(PAGE_ITEM.length))
    ?.onSelect();
  return true;
}

export function batchSelectionTitle({
  count,
  subject = '',
}: Pick<MobileBatch, 'count' | 'subject'>): string {
  const shown = Number.isFinite(count) ? Math.max(0, Math.floor(count)) : 0;
  return `已选 ${shown} 条${subject}`;
}
