/*
 * Derives the header from the page's chrome, the navigation and the place of the user, as computed
 * values without state of their own. The chrome goes first: batch mode hides the way back, a panel
 * with `onClose` takes it over, and only then does the back plan count.
 */
import { computed } from 'vue';
import type { Ref } from 'vue';

import { buildMoreMenu } from '@/shell/mobile-chrome';
import type { MobileChrome } from '@/shell/mobile-chrome';
import type { MobileNavigation } from '@/shell/navigation';
import { sheetStackDepth, topSheet } from '@/shell/sheet-stack';

import { headerChips } from './header-chips';
import type { HeaderBack } from './header-types';
import { chipCounts } from './tab-badges';
import type { BadgeSnapshot } from './tab-badges';
import type { useShellNavigator } from './use-shell-navigator';

/** The way back, the pages of the tab and the menu, which stand above every page. */
export function useShellHeader(options: {
  chrome: Readonly<Ref<MobileChrome>>;
  navigation: Readonly<Ref<MobileNavigation>>;
  pageTitle: Readonly<Ref<string>>;
  /** Where the user is */
  place: Omit<ReturnType<typeof useShellNavigator>, 'navigator'>;
  snapshot: Readonly<Ref<BadgeSnapshot | undefined>>;
}) {
  const { chrome, navigation, pageTitle, snapshot } = options;
  const { backPlan, cameFrom, entryKey, isRoot, routeName } = options.place;
  const entry = computed(() => navigation.value.entry(entryKey.value));

  /** What the user sees once the open panel is closed */
  function closesTo(): string {
    // Reading the depth first leaves `topSheet` uncalled without a sheet and, as a ref, ties the
    // label to the stack. When `leadsBack` says so, closing shows the page before, whose title may
    // be unknown: then the label is just `返回`.
    const opened = sheetStackDepth.value > 0 && topSheet();
    return opened && opened.leadsBack?.() ? (cameFrom.value ?? '') : pageTitle.value;
  }

  return {
    back: computed((): HeaderBack | undefined => {
      if (chrome.value.batch) return undefined;
      if (chrome.value.onClose) return { label: `返回${closesTo()}`, mode: 'back' };
      const plan = backPlan.value;
      // A tab's root shows no way back, even if the plan has one.
      if (isRoot.value || plan.kind === 'none') return undefined;
      return { label: `返回${plan.title}`, mode: 'back' };
    }),
    chips: computed(() =>
      isRoot.value && navigation.value.tabbarVisible
        ? headerChips(entry.value, routeName.value, chipCounts(snapshot.value))
        : [],
    ),
    entry,
    moreItems: computed(() =>
      buildMoreMenu(chrome.value, { info: chrome.value.info !== undefined }),
    ),
    root: computed(() => isRoot.value && !chrome.value.onClose && !chrome.value.batch),
  };
}
