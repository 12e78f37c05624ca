import { computed } from 'vue';
import { useRoute } from 'vue-router';

import { defaultPreferences, preferences } from '../preferences';
import { useAccessStore } from '../stores';
import { currentTrail } from './menu';
import { phoneSized } from './phone-sized';

export const COLLAPSED_WIDTH = 48;

/** How the frame stands: the layout kind, the sidebar and the menus that go with them. */
export function useFrameState() {
  const access = useAccessStore();
  const route = useRoute();
  const { sidebar } = preferences;

  /** A narrow window has room for one kind only: its sidebar slides over the page. */
  const kind = computed(() => (phoneSized.value ? 'sidebar-nav' : preferences.app.layout));
  const headerOnTop = computed(() => kind.value.startsWith('header-'));
  const mixed = computed(() => kind.value.endsWith('-mixed-nav'));

  const trail = computed(() => currentTrail(access.accessMenus, route));
  const railMenus = computed(() =>
    kind.value === 'header-mixed-nav' ? (trail.value[0]?.children ?? []) : access.accessMenus,
  );
  /** The entry of the rail whose pages stand beside it. */
  const railGroup = computed(() =>
    railMenus.value.find((menu) => menu.children && trail.value.includes(menu)),
  );

  const sidebarShown = computed(() => {
    if (phoneSized.value) return !sidebar.collapsed;
    return !sidebar.hidden && !(mixed.value && railMenus.value.length === 0);
  });
  const hasToggle = computed(
    () =>
      phoneSized.value || (preferences.widget.sidebarToggle && kind.value !== 'sidebar-mixed-nav'),
  );

  function toggleSidebar() {
    if (phoneSized.value) setCollapsed(sidebarShown.value);
    else sidebar.hidden = !sidebar.hidden;
  }

  function setCollapsed(collapsed: boolean) {
    sidebar.collapsed = collapsed;
    if (!phoneSized.value) sidebar.chosen = collapsed ? 'folded' : 'open';
    // The edge was dragged all the way in: there is no width to go back to.
    if (!collapsed && sidebar.width <= COLLAPSED_WIDTH) {
      sidebar.width = defaultPreferences().sidebar.width;
    }
  }

  return {
    hasToggle,
    headerOnTop,
    kind,
    mixed,
    railGroup,
    railMenus,
    setCollapsed,
    sidebarShown,
    toggleSidebar,
    trail,
  };
}
