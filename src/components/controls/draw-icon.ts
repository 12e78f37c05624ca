import { h } from 'vue';
import type { FunctionalComponent, SVGAttributes } from 'vue';

type Shape = readonly [tag: string, attributes: Readonly<Record<string, string>>];
interface IconData {
  node: readonly Shape[];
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
 * An icon of the set as one plain component with one path. The set's own takes two components and
 * merges a dozen settings that nobody uses here, for each of the fifty that a page draws before its
 * rows. The build puts this in its place.
 */
export default function drawIcon({ node, size: own }: IconData): FunctionalComponent<IconProps> {
  /** Of the many icons that pages bring along, few are ever drawn. */
  let shapes: readonly Shape[] | undefined;
  const Icon = ({ size = own, ...wishes }: IconProps) => {
    shapes ??= joinLines(node);
    return h(
      'svg',
      {
        'aria-hidden': 'aria-label' in wishes ? undefined : 'true',
        height: size,
        viewBox: `0 0 ${own} ${own}`,
        width: size,
        ...LINES,
        ...wishes,
      },
      shapes.map(([tag, attributes]) => h(tag, attributes)),
    );
  };
  Icon.inheritAttrs = false;
  return Icon;
}

/** Shapes that one path can draw together; dots are filled and stand alone. */
const PATHS: Record<string, (shape: Readonly<Record<string, string>>) => string> = {
  circle: ({ cx, cy, r }) =>
    `M${cx} ${cy}m-${r} 0a${r} ${r} 0 1 0 ${2 * Number(r)} 0a${r} ${r} 0 1 0-${2 * Number(r)} 0z`,
  line: ({ x1, x2, y1, y2 }) => `M${x1} ${y1}L${x2} ${y2}`,
  // Its first step may count from the start of the drawing.
  path: ({ d }) => `M0 0${d}`,
  rect({ height, rx = 0, width, x, y }) {
    const [across, down] = [width, height].map((side) => Number(side) - 2 * Number(rx));
    const turn = `a${rx} ${rx} 0 0 1`;
    return `M${x} ${y}m${rx} 0h${across}${turn} ${rx} ${rx}v${down}${turn}-${rx} ${rx}h-${across}${turn}-${rx}-${rx}v-${down}${turn} ${rx}-${rx}z`;
  },
};

function joinLines(node: readonly Shape[]): Shape[] {
  let d = '';
  const others = node.filter(([tag, shape]) => {
    const path = shape.fill ? undefined : PATHS[tag]?.(shape);
    d += path ?? '';
    return path === undefined;
  });
  return [['path', { d }], ...others];
}
