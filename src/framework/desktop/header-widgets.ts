import type { Preferences } from '../preferences';

/** One place of the header; the header shows them by rising index. */
interface HeaderWidget {
  index: number;
  name: string;
}

/** Left widgets below it stand before the breadcrumb, the others after it. */
const anchor = 100;
const last = 1000;

type WidgetSwitches = Preferences['widget'];

const rightWidgets: [keyof WidgetSwitches | null, string, number][] = [
  ['globalSearch', 'global-search', 100],
  [null, 'preferences', 110],
  ['themeToggle', 'theme-toggle', 120],
  ['fullscreen', 'fullscreen', 150],
  ['notification', 'notification', 160],
];

/** The widgets of both sides: the frame's own and the areas `header-left-N` and `header-right-N`. */
export function headerWidgets(switches: WidgetSwitches, areas: readonly string[]) {
  const left = withAreas(
    switches.refresh ? [{ index: 0, name: 'refresh' }] : [],
    areas,
    'header-left-',
  );
  const right = withAreas(
    rightWidgets
      .filter(([key]) => key === null || switches[key])
      .map(([, name, index]) => ({ index, name })),
    areas,
    'header-right-',
  );
  right.push({ index: Math.min(last, nextIndex(right)), name: 'user-dropdown' });
  return {
    afterCrumbs: byIndex(left.filter((widget) => widget.index >= anchor)),
    beforeCrumbs: byIndex(left.filter((widget) => widget.index < anchor)),
    right: byIndex(right),
  };
}

function withAreas(own: HeaderWidget[], areas: readonly string[], prefix: string): HeaderWidget[] {
  const widgets = [...own];
  for (const name of areas.filter((area) => area.startsWith(prefix))) {
    const given = Number.parseInt(name.slice(prefix.length), 10);
    widgets.push({ index: Number.isNaN(given) ? nextIndex(widgets) : given, name });
  }
  return widgets;
}

function nextIndex(widgets: HeaderWidget[]): number {
  return Math.max(0, ...widgets.map((widget) => widget.index)) + 1;
}

function byIndex(widgets: HeaderWidget[]): HeaderWidget[] {
  return widgets.sort((one, other) => one.index - other.index);
}
