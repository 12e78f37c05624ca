/** The phone face's own line icons, on a 24-unit grid. */
export type MobileIconName =
  | 'back'
  | 'building'
  | 'check'
  | 'chevrons-right'
  | 'close'
  | 'edit'
  | 'file-check'
  | 'follow'
  | 'grid'
  | 'hand'
  | 'home'
  | 'info'
  | 'link'
  | 'lock'
  | 'logout'
  | 'message'
  | 'monitor'
  | 'more'
  | 'plus'
  | 'refresh'
  | 'right'
  | 'search'
  | 'sun'
  | 'todo'
  | 'transfer'
  | 'user'
  | 'users'
  | 'warn'
  | 'wifi-off';

/**
 * Shapes that are kept as plain numbers beside the path strings. Both lists are required, so an
 * icon without circles says so with an empty one. The rectangle [4, 2, 16, 20, 2], for example,
 * reaches from (4, 2) to (20, 22) and has corners of radius 2.
 */
interface MobileIconShapes {
  /** x, y, width, height, corner radius */
  rects: [number, number, number, number, number][];
  /** centre x, centre y, radius */
  circles: [number, number, number][];
}

/**
 * Each string is a path of its own and must not be joined with its neighbour: a leading lowercase
 * `m` is absolute only at the start of a path. In 'close' the second stroke runs from (6, 6) to
 * (18, 18); appended to the first, which ends at (6, 18), it would start at (12, 24). A piece such
 * as `h.01` has almost no length and shows as a dot only with round line caps. Every name needs an
 * entry, so icons made of shapes alone, such as 'grid', have an empty list.
 */
export const MOBILE_ICON_PATHS: Record<MobileIconName, string[]> = {
  back: ['m15 18-6-6 6-6'],
  building: [
    'M9.5 22v-4h5v4',
    'M8 6h.01',
    'M12 6h.01',
    'M16 6h.01',
    'M8 10h.01',
    'M12 10h.01',
    'M16 10h.01',
    'M8 14h.01',
    'M12 14h.01',
    'M16 14h.01',
  ],
  check: ['M20 6 9 17l-5-5'],
  'chevrons-right': ['m6 17 5-5-5-5', 'm13 17 5-5-5-5'],
  close: ['M18 6 6 18', 'm6 6 12 12'],
  edit: ['M12 20.5h9', 'M16.6 3.7a2.1 2.1 0 0 1 3 3L7.2 19.1 3 20.3l1.2-4.2z'],
  'file-check': [
    'M14 2H6a2 2 0 0 0-2 2v16a2 2 0 0 0 2 2h12a2 2 0 0 0 2-2V8z',
    'M14 2v6h6',
    'm8.5 15 2.3 2.3 4.7-4.6',
  ],
  follow: ['M21 6a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14l4-4h12a2 2 0 0 0 2-2z', 'M12 7v6', 'M9 10h6'],
  grid: [],
  hand: [
    'M6.5 14V6.25a1.75 1.75 0 0 1 3.5 0V11',
    'M10 11V3.75a1.75 1.75 0 0 1 3.5 0V11',
    'M13.5 11V5.25a1.75 1.75 0 0 1 3.5 0V11',
    'M17 11V8.25a1.75 1.75 0 0 1 3.5 0v6.25A7.5 7.5 0 0 1 13 22h-1.2a7 7 0 0 1-5-2.1l-3.9-4a1.75 1.75 0 0 1 2.5-2.45L6.5 14.6',
  ],
  home: [],
  info: ['M12 16.5V12', 'M12 8h.01'],
  link: [
    'M10 13.5a4.5 4.5 0 0 0 6.7.5l3-3a4.5 4.5 0 0 0-6.4-6.4l-1.6 1.6',
    'M14 10.5a4.5 4.5 0 0 0-6.7-.5l-3 3a4.5 4.5 0 0 0 6.4 6.4l1.6-1.6',
  ],
  lock: ['M7 11V7a5 5 0 0 1 10 0v4'],
  logout: ['M9 21H5a2 2 0 0 1-2-2V5a2 2 0 0 1 2-2h4', 'm16 17 5-5-5-5', 'M21 12H9'],
  message: ['M21 6a2 2 0 0 0-2-2H5a2 2 0 0 0-2 2v14l4-4h12a2 2 0 0 0 2-2z'],
  monitor: ['M8 21h8', 'M12 17v4'],
  more: [],
  plus: ['M5 12h14', 'M12 5v14'],
  refresh: [
    'M3 12a9 9 0 0 1 15.4-6.4L21 8',
    'M21 3v5h-5',
    'M21 12a9 9 0 0 1-15.4 6.4L3 16',
    'M3 21v-5h5',
  ],
  right: ['m9 18 6-6-6-6'],
  search: ['m21 21-4.3-4.3'],
  sun: [
    'M12 2v2',
    'M12 20v2',
    'M2 12h2',
    'M20 12h2',
    'm4.9 4.9 1.4 1.4',
    'm17.7 17.7 1.4 1.4',
    'm4.9 19.1 1.4-1.4',
    'm17.7 6.3 1.4-1.4',
  ],
  todo: [
    'm3 6.5 1.8 1.8L8.2 5',
    'm3 16.5 1.8 1.8L8.2 15',
    'M12.5 6.5H21',
    'M12.5 12H21',
    'M12.5 17.5H21',
  ],
  transfer: ['m17 3 4 4-4 4', 'M21 7H4', 'm7 13-4 4 4 4', 'M3 17h17'],
  user: ['M5 21v-1a6 6 0 0 1 6-6h2a6 6 0 0 1 6 6v1'],
  users: [
    'M2 21v-1a6 6 0 0 1 6-6h2a6 6 0 0 1 6 6v1',
    'M15.5 3.2a4 4 0 0 1 0 7.6',
    'M22 21v-1a6 6 0 0 0-4.2-5.7',
  ],
  warn: [
    'M10.3 3.9 2.2 18a2 2 0 0 0 1.7 3h16.2a2 2 0 0 0 1.7-3L13.7 3.9a2 2 0 0 0-3.4 0z',
    'M12 9v4',
    'M12 17h.01',
  ],
  'wifi-off': [
    'm2 2 20 20',
    'M12 20h.01',
    'M8.5 16.4a5 5 0 0 1 7 0',
    'M5 12.9a10 10 0 0 1 5.2-2.7',
    'M15 10.5a10 10 0 0 1 4 2.4',
    'M1.5 9.2a15 15 0 0 1 4.7-3',
    'M10.5 5.1a15 15 0 0 1 12 4.1',
  ],
};

/**
 * Complements the paths: a name that is absent here is drawn from paths alone, so a lookup can
 * give undefined. Where an icon has both, the numbers have to fit together. The bow of 'lock' ends
 * at (7, 11) and (17, 11), right on the upper edge of its rectangle at y = 11, and the handle of
 * 'search' ends at (16.7, 16.7), about 8 units from the centre of its circle of radius 8. Moving
 * one means moving the other.
 */
export const MOBILE_ICON_SHAPES: Partial<Record<MobileIconName, MobileIconShapes>> = {
  building: { circles: [], rects: [[4, 2, 16, 20, 2]] },
  grid: {
    circles: [],
    rects: [
      [3, 3, 7, 7, 1],
      [14, 3, 7, 7, 1],
      [14, 14, 7, 7, 1],
      [3, 14, 7, 7, 1],
    ],
  },
  home: {
    circles: [],
    rects: [
      [3, 3, 7, 9, 1],
      [14, 3, 7, 5, 1],
      [14, 12, 7, 9, 1],
      [3, 16, 7, 5, 1],
    ],
  },
  info: { circles: [[12, 12, 10]], rects: [] },
  lock: { circles: [], rects: [[3, 11, 18, 11, 2]] },
  monitor: { circles: [], rects: [[2, 3, 20, 14, 2]] },
  more: {
    circles: [
      [12, 12, 1.2],
      [19, 12, 1.2],
      [5, 12, 1.2],
    ],
    rects: [],
  },
  search: { circles: [[11, 11, 8]], rects: [] },
  sun: { circles: [[12, 12, 4]], rects: [] },
  user: { circles: [[12, 7, 4]], rects: [] },
  users: { circles: [[9, 7, 4]], rects: [] },
};
