/**
 * Describes the container's icons as circles, paths and rectangles and hands them out by name. The
 * table is checked against the shape type but keeps its own keys, and the type of the names comes
 * from those keys. A new entry therefore becomes a valid name by itself, and a misspelt one does
 * not compile.
 */
interface ShellIconShape {
  /** Centre x, centre y, radius; a fourth value fills it. */
  circles?: [number, number, number, 'filled'?][];
  /**
   * SVG path data; a lowercase command is relative to the point before it.
   */
  paths?: string[];
  /** x, y, width, height, corner radius */
  rects?: [number, number, number, number, number][];
}

/**
 * Shared by several icons: centre 12, 12 and radius 9 reach from 3 to 21 on each axis, leaving a
 * margin of 3 units before the stroke.
 */
const ring: ShellIconShape['circles'] = [[12, 12, 9]];

/** The container's own icons, on a 24-unit grid. */
const SHELL_ICONS = {
  back: { paths: ['m15 18-6-6 6-6'] },
  camera: {
    circles: [[12, 13.2, 3.6]],
    paths: [
      'M4.5 7.5h3L9.2 5h5.6l1.7 2.5h3A1.5 1.5 0 0 1 21 9v9.5a1.5 1.5 0 0 1-1.5 1.5h-15A1.5 1.5 0 0 1 3 18.5V9a1.5 1.5 0 0 1 1.5-1.5z',
    ],
  },
  chev: { paths: ['m9 18 6-6-6-6'] },
  clock: { circles: ring, paths: ['M12 7v5.2l3.3 2'] },
  cloudOff: {
    paths: [
      'M7 18.5a4.5 4.5 0 0 1-.5-8.97 6 6 0 0 1 11.54 1.25A3.9 3.9 0 0 1 17.4 18.5z',
      'M12 10.3v3.4',
      'M12 16h.01',
    ],
  },
  copy: {
    paths: ['M5.5 15H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h8a2 2 0 0 1 2 2v.5'],
    rects: [[9, 9, 12, 12, 2]],
  },
  download: { paths: ['M12 4v11', 'm7.5 10.7 4.5 4.5 4.5-4.5', 'M5 20h14'] },
  info: { circles: ring, paths: ['M12 16.4v-4.6', 'M12 8h.01'] },
  ok: { circles: ring, paths: ['m8.2 12.3 2.6 2.6 5-5.3'] },
  refresh: { paths: ['M20 12a8 8 0 1 1-2.5-5.8L20 8.5', 'M20 4v4.5h-4.5'] },
  up: { circles: ring, paths: ['M12 16.2V8', 'm8.5 11.3 3.5-3.5 3.5 3.5'] },
  warn: {
    paths: [
      'M10.5 4.4 2.8 17.7A1.6 1.6 0 0 0 4.2 20h15.6a1.6 1.6 0 0 0 1.4-2.3L13.5 4.4a1.7 1.7 0 0 0-3 0z',
      'M12 9.5v4',
      'M12 16.7h.01',
    ],
  },
  wifiOff: {
    circles: [[12, 19, 1.1, 'filled']],
    paths: [
      'M2.5 9.3a14.3 14.3 0 0 1 4.7-3',
      'M10.7 5.2A14.3 14.3 0 0 1 21.5 9.3',
      'M5.8 12.8a9.4 9.4 0 0 1 4.4-2.4',
      'M15.6 11.2a9.4 9.4 0 0 1 2.6 1.6',
      'M9 16a4.6 4.6 0 0 1 4.9-.9',
      'm3.5 3.5 17 17',
    ],
  },
} satisfies Record<string, ShellIconShape>;

export type ShellIconName = keyof typeof SHELL_ICONS;

/**
 * The declared result widens the entry to the general shape, so a caller can ask for circles,
 * paths or rects of any icon and must expect undefined.
 */
export function shapeOf(name: ShellIconName): ShellIconShape {
  return SHELL_ICONS[name];
}
