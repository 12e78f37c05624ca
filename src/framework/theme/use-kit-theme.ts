import { theme } from 'ant-design-vue';
import { computed, onMounted, onUnmounted, shallowRef } from 'vue';

import { preferences } from '../preferences';
import kitTheme from './kit-theme.json';
import { startMutedTextColor } from './muted-text-color';
import { linkThemeOverrides, readThemeLinkColors, watchThemeLinkColors } from './theme-link-colors';

/** Sizes that the compact algorithm works out by itself. */
const sizeToken = /^(?:controlHeight|fontSize)/;

/** Controls under a finger; text fields of 16 px keep a phone from zooming in on them. */
const touchTokens = {
  borderRadius: 8,
  controlHeight: 44,
  controlHeightSM: 32,
  fontSize: 15,
  fontSizeSM: 13,
};
const touchFields = ['DatePicker', 'Input', 'InputNumber', 'Select', 'TimePicker'];

/** The control kit's theme, in step with the page's own. For the root component. */
export function useKitTheme({ touch = false } = {}) {
  const root = document.documentElement;
  const colors = shallowRef(readThemeLinkColors(root));
  let stops: (() => void)[] = [];
  onMounted(() => {
    stops = [
      watchThemeLinkColors(root, (next) => {
        colors.value = next;
      }),
      startMutedTextColor(root).stop,
    ];
  });
  onUnmounted(() => stops.forEach((stop) => stop()));

  return computed(() => {
    const base = colors.value.isDark ? kitTheme.dark : kitTheme.light;
    const overrides = linkThemeOverrides(colors.value);
    const { compact } = preferences.app;
    const tokens = Object.entries(base.token).filter(([name]) => !compact || !sizeToken.test(name));
    const components: Record<string, object> = { ...base.components };
    for (const [name, own] of Object.entries(overrides.components)) {
      components[name] = { ...components[name], ...own };
    }
    for (const name of touch ? touchFields : []) {
      components[name] = { ...components[name], fontSize: 16 };
    }
    return {
      algorithm: [
        colors.value.isDark ? theme.darkAlgorithm : theme.defaultAlgorithm,
        ...(compact ? [theme.compactAlgorithm] : []),
      ],
      components,
      token: {
        ...Object.fromEntries(tokens),
        ...overrides.token,
        ...(touch && touchTokens),
      },
    };
  });
}
