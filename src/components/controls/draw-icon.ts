import { h } from 'vue';
import type { FunctionalComponent, SVGAttributes } from 'vue';

interface IconData {
  node: readonly [tag: string, attributes: Readonly<Record<string, string>>][];
  size: number;
}
type IconProps = SVGAttributes & { size?: number | string };

const LINES = {
  fill: 'none',
  stroke: 'currentColor',
  'stroke-linecap': 'round',
  'stroke-linejoin': 'round',
  'stroke-width': 2,
} as const;

/**
 * An icon of the set as one plain component. The set's own takes two and merges a dozen settings
 * that nobody uses here, for each of the fifty that a page draws before its rows. The build puts
 * this in its place.
 */
export default function drawIcon({ node, size: own }: IconData): FunctionalComponent<IconProps> {
  const Icon = ({ size = own, ...wishes }: IconProps) =>
    h(
      'svg',
      {
        'aria-hidden': 'aria-label' in wishes ? undefined : 'true',
        height: size,
        viewBox: `0 0 ${own} ${own}`,
        width: size,
        ...LINES,
        ...wishes,
      },
      node.map(([tag, attributes]) => h(tag, attributes)),
    );
  Icon.inheritAttrs = false;
  return Icon;
}
