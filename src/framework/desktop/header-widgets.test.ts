/*
 * Checks the order of the header's widgets, for areas with a number, without one and beyond the
 * limit.
 */
import { expect, it } from 'vitest';

import { preferences } from '../preferences';
import { headerWidgets } from './header-widgets';

it('orders the header by index, the areas of pages among its own widgets', () => {
  const switches = { ...preferences.widget, fullscreen: false };
  // An area without a number goes one past the highest so far: `header-right-end` gets 161, after
  // `notification` at 160, and `user-dropdown` then 162.
  const placed = headerWidgets(switches, [
    'header-right-115',
    'header-right-end',
    'header-left-140',
    'header-left-5',
    'sidebar-footer',
  ]);
  const names = Object.values(placed).map((side) => side.map((widget) => widget.name));
  expect(names).toEqual([
    ['header-left-140'],
    ['refresh', 'header-left-5'],
    [
      'global-search',
      'preferences',
      'header-right-115',
      'theme-toggle',
      'notification',
      'header-right-end',
      'user-dropdown',
    ],
  ]);
  // The user menu's index is capped at 1000, so an area at 4000 still comes after it.
  expect(
    headerWidgets(switches, ['header-right-4000'])
      .right.map(({ name }) => name)
      .at(-1),
  ).toBe('header-right-4000');
});
