/*
 * Keeps each user's arrangement of table columns and works out the columns to show from it. The
 * pure functions take settings and return new ones, or the same object when nothing changes; a
 * page hands the result to update, which cleans, shows and stores it. Every write first reads the
 * storage and merges, since other windows may have changed the same page's columns. The fixed
 * columns stay outside all of this. Density and page size come from a provider, or from one shared
 * fallback, and are not stored here.
 */
import { inject, readonly, ref, shallowReadonly, shallowRef } from 'vue';
import type { Ref } from 'vue';

import { snapPageSize } from '@/shared/paging';
import type { PageSize } from '@/shared/paging';
import { sameContent } from '@/shared/same-content';

import type { TableDensity } from './preferences';

export type { TableDensity };

/** What the table itself reads of a column; a page may add more for its own cells. */
export interface TableColumn {
  align?: 'center' | 'left' | 'right';
  dataIndex?: string;
  fixed?: boolean | 'left' | 'right';
  /**
   * Identifies the column in hidden, order and widths, so a renamed key loses what the user had
   * set for it.
   */
  key: string;
  minWidth?: number;
  resizable?: boolean;
  title: string;
  width?: number | string;
}

interface ColumnInfo extends Pick<TableColumn, 'key' | 'title'> {
  /** Stays in view before the others, wherever the user put it */
  pinned?: boolean;
}

/** How one user arranged the columns of one page; empty means as the page declares them. */
export interface ColumnSettings {
  readonly hidden: readonly string[];
  /**
   * May name columns that no longer exist; columns it leaves out come last, in declared order.
   */
  readonly order: readonly string[];
  readonly widths: Readonly<Record<string, number>>;
}

export interface ColumnSettingsState {
  readonly columns: Readonly<Ref<readonly ColumnInfo[]>>;
  readonly pageKey: string;
  readonly settings: Readonly<Ref<ColumnSettings>>;
  /**
   * Lets the page tell which columns it has, so that a settings panel can list them.
   */
  registerColumns: (columns: readonly ColumnInfo[]) => void;
  reset: () => void;
  /** `defer` writes to storage only when no further change follows for a moment. */
  update: (next: ColumnSettings, options?: { defer?: boolean }) => void;
}

export interface TablePreferences {
  readonly defaultPageSize: Readonly<Ref<PageSize>>;
  readonly density: Readonly<Ref<TableDensity>>;
  setDensity: (density: TableDensity) => void;
}

export const TABLE_PREFERENCES_KEY = 'crm-table-preferences';
export const COLUMN_SETTINGS_KEY = 'crm-column-settings';
export const DENSITY_OPTIONS: readonly { label: string; value: TableDensity }[] = Object.freeze([
  { label: '紧凑', value: 'compact' },
  { label: '标准', value: 'default' },
  { label: '宽松', value: 'comfortable' },
]);

const STORAGE_PREFIX = 'corvane-crm.table-columns.v1:';
/** Always shown, always first, in this order. */
const FIXED_KEYS: readonly string[] = ['actions', 'select'];
const MIN_WIDTH = 64;
const MAX_WIDTH = 640;
const WRITE_DELAY = 200;
/**
 * Only the outer object is frozen and it is shared by all pages, so its lists must never be
 * changed in place.
 */
const EMPTY: ColumnSettings = Object.freeze({ hidden: [], order: [], widths: {} });

/**
 * Unknown values become "comfortable".
 */
export function normalizeDensity(value: unknown): TableDensity {
  return value === 'compact' || value === 'default' ? value : 'comfortable';
}

/**
 * Unlike normalizeDensity, an unknown value ends in the middle here.
 */
export function densityToTableSize(density: unknown): 'large' | 'middle' | 'small' {
  if (density === 'compact') return 'small';
  return density === 'comfortable' ? 'large' : 'middle';
}

/**
 * Created on first need and then shared, so tables without a provider agree on their density.
 */
let standalonePreferences: TablePreferences | undefined;

export function useTablePreferences(): TablePreferences {
  // The null default keeps Vue from warning when nothing is provided.
  const provided = inject<null | TablePreferences>(TABLE_PREFERENCES_KEY, null);
  return provided ?? (standalonePreferences ??= createStandalonePreferences());
}

export function createColumnSettings(
  pageKey: string,
  storage: null | Storage = browserStorage(),
): ColumnSettingsState {
  const storageKey = STORAGE_PREFIX + pageKey;
  // Without a page key nothing is read or stored, and the settings last only as long as this
  // state.
  const kept = pageKey ? storage : null;
  const settings = shallowRef(readSettings(kept, storageKey));
  /** As this page last found or left it in the storage: other windows arrange the same columns. */
  let known = settings.value;
  const columns = shallowRef<readonly ColumnInfo[]>([]);
  let timer: ReturnType<typeof setTimeout> | undefined;

  function update(next: ColumnSettings, { defer = false } = {}) {
    // Dropping a waiting write loses nothing, because the next one stores the current settings as
    // a whole.
    clearTimeout(timer);
    settings.value = cleanSettings(next);
    if (defer) timer = setTimeout(write, WRITE_DELAY);
    else write();
  }

  function write() {
    if (!kept) return;
    // With known as the common base, only what changed here is put over the stored state. Writing
    // settings.value directly would undo what another window stored since.
    const next = carryOver(readSettings(kept, storageKey), known, settings.value);
    // Also shows here what other windows changed in the meantime.
    settings.value = next;
    const { hidden, order, widths } = next;
    const empty = !hidden.length && !order.length && !Object.keys(widths).length;
    try {
      if (empty) kept.removeItem(storageKey);
      else kept.setItem(storageKey, JSON.stringify({ hidden, order, widths }));
      // Moved on only after storing worked. After a failure the old base stays, so the next write
      // still counts the unsaved changes as made here.
      known = next;
    } catch {
      // A full or forbidden storage costs only the memory of the arrangement.
    }
  }

  return {
    columns: shallowReadonly(columns),
    pageKey,
    registerColumns: (next) => {
      // Copies just the three fields the settings need, so later changes to the page's column
      // objects do not show through.
      columns.value = next.map(({ key, pinned, title }) => ({ key, pinned, title }));
    },
    reset() {
      // Takes everything stored as the base, so that the empty settings count as removing all of
      // it. With an older base, columns hidden by another window would survive the reset.
      known = readSettings(kept, storageKey);
      update(EMPTY);
    },
    settings: shallowReadonly(settings),
    update,
  };
}

/** The columns to show: fixed ones first, then the user's order, without the hidden ones. */
export function applyColumnSettings<C extends TableColumn>(
  columns: readonly C[],
  { hidden, order, widths }: ColumnSettings,
  { resizable = false } = {},
): C[] {
  return inOrder(columns, order)
    .filter((column) => isFixed(column.key) || !hidden.includes(column.key))
    .map((column) => {
      if (column.key === 'actions') return { ...column, fixed: 'left' };
      // Fixed columns keep their declared width and cannot be resized.
      if (isFixed(column.key)) return { ...column };
      // The user's width wins over the declared one; if both are missing, no width is set at all.
      const width = widths[column.key] ?? column.width;
      return {
        ...column,
        ...(width === undefined ? {} : { width }),
        ...(resizable ? { minWidth: column.minWidth ?? MIN_WIDTH, resizable } : {}),
      };
    });
}

/** What the user can arrange, as it stands in the table */
export function columnSettingRows(
  columns: readonly ColumnInfo[],
  { hidden, order }: ColumnSettings,
): { key: string; pinned: boolean; title: string; visible: boolean }[] {
  // Includes hidden columns, so they can be shown again. The final sort is stable: pinned rows go
  // first and both groups keep their order.
  return inOrder(columns, order)
    .filter((column) => !isFixed(column.key))
    .map(({ key, pinned = false, title }) => ({
      key,
      pinned,
      title,
      visible: !hidden.includes(key),
    }))
    .sort((one, other) => Number(other.pinned) - Number(one.pinned));
}

export function moveColumn(
  columns: readonly ColumnInfo[],
  settings: ColumnSettings,
  key: string,
  step: -1 | 1,
): ColumnSettings {
  const rows = columnSettingRows(columns, settings);
  // Covers every arrangeable column, so after one move the whole order is stored. Hidden columns
  // count as places too.
  const order = rows.map((row) => row.key);
  const index = order.indexOf(key);
  const neighbour = order[index + step];
  // An unknown key has index -1, and a step of 1 then finds the first row as neighbour; the check
  // on rows[index] catches that.
  if (neighbour === undefined || !rows[index] || rows[index].pinned) return settings;
  // Nothing may move ahead of a pinned column.
  if (rows[index + step]?.pinned) return settings;
  order[index] = neighbour;
  order[index + step] = key;
  return { ...settings, order };
}

export function setColumnVisible(
  settings: ColumnSettings,
  key: string,
  visible: boolean,
): ColumnSettings {
  // The inequality means the column is already as asked: hidden when it should be hidden, or shown
  // when it should be shown.
  if (isFixed(key) || settings.hidden.includes(key) !== visible) return settings;
  const hidden = settings.hidden.filter((other) => other !== key);
  return { ...settings, hidden: visible ? hidden : [...hidden, key] };
}

export function setColumnWidth(
  settings: ColumnSettings,
  key: string,
  width: number,
): ColumnSettings {
  // Infinite widths are refused as well, rather than clamped to the limit.
  if (isFixed(key) || !Number.isFinite(width)) return settings;
  return { ...settings, widths: { ...settings.widths, [key]: clampWidth(width) } };
}

/** Where a table's head sticks: inside the panel that scrolls, else below the page's header. */
export function stickyHeaderConfig(element: Element | null | undefined): {
  getContainer?: () => HTMLElement;
  offsetHeader: number;
} {
  // Allows calls before the element exists or where there is no browser.
  if (!element || typeof getComputedStyle !== 'function') return { offsetHeader: 0 };
  const root = document.documentElement;
  // Starts above the element itself and stops before body, since scrolling there is scrolling of
  // the page.
  for (
    let parent = element.parentElement;
    parent && parent !== document.body && parent !== root;
    parent = parent.parentElement
  ) {
    if (/auto|scroll/.test(getComputedStyle(parent).overflowY)) {
      const container = parent;
      return { getContainer: () => container, offsetHeader: 0 };
    }
  }
  // parseFloat reads "56px" as 56; an unset property gives NaN and so an offset of 0.
  const height = Number.parseFloat(getComputedStyle(root).getPropertyValue('--shell-header'));
  return { offsetHeader: Number.isFinite(height) && height > 0 ? height : 0 };
}

/**
 * The page size stays fixed here; a density set by the user lasts until the page is loaded anew.
 */
function createStandalonePreferences(): TablePreferences {
  const density = ref<TableDensity>('comfortable');
  return {
    defaultPageSize: readonly(ref(snapPageSize(undefined))),
    density: readonly(density),
    setDensity: (next) => {
      density.value = normalizeDensity(next);
    },
  };
}

/** What was changed here since `before`, over what other windows have stored. */
function carryOver(
  stored: ColumnSettings,
  before: ColumnSettings,
  now: ColumnSettings,
): ColumnSettings {
  // Showing a column has to be recorded as a removal; merging the hidden lists alone would bring
  // it back from the storage.
  const shown = before.hidden.filter((key) => !now.hidden.includes(key));
  const hidden = now.hidden.filter((key) => !before.hidden.includes(key));
  // If name went from 100 to 140 here while another window set owner to 200, only name is taken
  // from here and owner stays 200.
  const widths = Object.entries(now.widths).filter(([key, width]) => before.widths[key] !== width);
  // Widths that were given up here, so the stored ones must go too.
  const usual = Object.keys(before.widths).filter((key) => !(key in now.widths));
  // Hidden columns and widths merge key by key, but the order is taken whole: if it changed here,
  // it replaces the stored one.
  return {
    hidden: [...new Set([...stored.hidden, ...hidden])].filter((key) => !shown.includes(key)),
    order: sameContent(now.order, before.order) ? stored.order : now.order,
    widths: Object.fromEntries([
      ...Object.entries(stored.widths).filter(([key]) => !usual.includes(key)),
      ...widths,
    ]),
  };
}

function inOrder<C extends ColumnInfo>(columns: readonly C[], order: readonly string[]): C[] {
  const place = ({ key }: C) => {
    const index = order.indexOf(key);
    // All unlisted columns share the last place, and the stable sort leaves them as declared.
    return index < 0 ? order.length : index;
  };
  const fixed = FIXED_KEYS.flatMap((key) => columns.filter((column) => column.key === key));
  const others = columns.filter((column) => !isFixed(column.key));
  // Sorts the list made by filter, so the caller's columns are not reordered.
  return [...fixed, ...others.sort((a, b) => place(a) - place(b))];
}

function isFixed(key: string): boolean {
  return FIXED_KEYS.includes(key);
}

function clampWidth(width: number): number {
  return Math.round(Math.min(MAX_WIDTH, Math.max(MIN_WIDTH, width)));
}

function readSettings(storage: null | Storage, key: string): ColumnSettings {
  try {
    // A missing storage or entry is read as the text "null", which cleanSettings turns into the
    // empty settings.
    return cleanSettings(JSON.parse(storage?.getItem(key) ?? 'null'));
  } catch {
    return EMPTY;
  }
}

/**
 * Used for stored text and for each update, so both keep the same rules: no fixed column is
 * hidden, no key is listed twice, and widths are whole numbers from 64 to 640.
 */
function cleanSettings(value: unknown): ColumnSettings {
  if (typeof value !== 'object' || value === null) return EMPTY;
  const { hidden, order, widths } = value as Record<string, unknown>;
  const sizes = Object.entries(typeof widths === 'object' && widths !== null ? widths : {});
  return {
    hidden: textsOnce(hidden).filter((key) => !isFixed(key)),
    order: textsOnce(order),
    widths: Object.fromEntries(
      sizes
        .filter((entry): entry is [string, number] => Number.isFinite(entry[1]))
        .map(([key, width]) => [key, clampWidth(width)]),
    ),
  };
}

function textsOnce(value: unknown): string[] {
  const texts = Array.isArray(value) ? value.filter((item) => typeof item === 'string') : [];
  return [...new Set(texts)];
}

function browserStorage(): null | Storage {
  // Browsers may throw on the mere access to localStorage when storage is blocked.
  try {
    return globalThis.localStorage ?? null;
  } catch {
    return null;
  }
}
