import { reactive, toRaw, watch } from 'vue';

export type TableDensity = 'comfortable' | 'compact' | 'default';
export type ThemeMode = 'auto' | 'dark' | 'light';
export type DesktopLayoutKind =
  'header-mixed-nav' | 'header-sidebar-nav' | 'sidebar-mixed-nav' | 'sidebar-nav';

export interface Preferences {
  app: {
    compact: boolean;
    defaultAvatar: string;
    defaultHomePath: string;
    dynamicTitle: boolean;
    enableRefreshToken: boolean;
    layout: DesktopLayoutKind;
    locale: 'en-US' | 'zh-CN';
    loginExpiredMode: 'modal' | 'page';
    name: string;
    watermark: boolean;
    watermarkContent: string;
  };
  /** The tab "业务偏好" of the preferences dialog. */
  extension: { defaultTableSize: number; reportTitle: string; tableDensity: TableDensity };
  logo: { source: string; sourceDark: string };
  sidebar: {
    /** How the user put it beside the page; without that the window's width decides. */
    chosen: '' | 'folded' | 'open';
    collapsed: boolean;
    draggable: boolean;
    hidden: boolean;
    width: number;
  };
  theme: { colorPrimary: string; mode: ThemeMode };
  transition: { progress: boolean };
  /** The parts of the frame that can be switched off. */
  widget: {
    fullscreen: boolean;
    globalSearch: boolean;
    lockScreen: boolean;
    notification: boolean;
    refresh: boolean;
    sidebarToggle: boolean;
    themeToggle: boolean;
  };
}

type DeepPartial<T> = { [K in keyof T]?: T[K] extends object ? DeepPartial<T[K]> : T[K] };

function frameworkDefaults(): Preferences {
  return {
    app: {
      compact: false,
      defaultAvatar: '',
      defaultHomePath: '/',
      dynamicTitle: true,
      enableRefreshToken: false,
      layout: 'sidebar-nav',
      locale: 'zh-CN',
      loginExpiredMode: 'modal',
      name: '',
      watermark: false,
      watermarkContent: '',
    },
    extension: { defaultTableSize: 20, reportTitle: '', tableDensity: 'comfortable' },
    logo: { source: '', sourceDark: '' },
    sidebar: { chosen: '', collapsed: false, draggable: false, hidden: false, width: 224 },
    theme: { colorPrimary: 'hsl(201 96% 32%)', mode: 'light' },
    transition: { progress: true },
    widget: {
      fullscreen: true,
      globalSearch: true,
      lockScreen: true,
      notification: true,
      refresh: true,
      sidebarToggle: false,
      themeToggle: true,
    },
  };
}

/** The live preferences. Change a field and it is kept; the overrides given at start are only defaults. */
export const preferences: Preferences = reactive(frameworkDefaults());

let defaults = frameworkDefaults();
let storageKey = '';

/** Reads the stored choices of this installation over the overrides and keeps later changes. */
export function initPreferences(namespace: string, overrides: DeepPartial<Preferences>): void {
  storageKey = `${namespace}-preferences`;
  defaults = overlay(frameworkDefaults(), overrides);
  overlay(preferences, storedPreferences());
  let before = structuredClone(toRaw(preferences));
  watch(
    preferences,
    () => {
      const now = structuredClone(toRaw(preferences));
      // Other tabs keep their choices in the same place, so only what changed here is put there.
      const kept = carryOver(storedPreferences(), before, now);
      before = now;
      try {
        localStorage.setItem(storageKey, JSON.stringify(kept));
      } catch {
        // A full or closed storage costs only the memory of the choice.
      }
    },
    { deep: true },
  );
}

/** What holds where nothing was chosen. */
export function defaultPreferences(): Readonly<Preferences> {
  return defaults;
}

export function resetPreferences(): void {
  overlay(preferences, structuredClone(defaults));
  try {
    localStorage.removeItem(storageKey);
  } catch {
    // Nothing is kept there either.
  }
}

/** The stored choices over the defaults. */
function storedPreferences(): Preferences {
  const stored = structuredClone(defaults);
  try {
    return overlay(stored, JSON.parse(localStorage.getItem(storageKey) ?? 'null'));
  } catch {
    return stored;
  }
}

/** Puts into the target what differs between two states. */
function carryOver<T extends object>(target: T, before: T, after: T): T {
  for (const key of Object.keys(after) as (keyof T)[]) {
    const next = after[key];
    const former = before[key];
    const own = target[key];
    if (typeof next === 'object' && next && former && own) carryOver(own, former, next);
    else if (next !== former) target[key] = next;
  }
  return target;
}

/** Lays known fields of the same type over the target; anything else of the source is left out. */
function overlay<T extends object>(target: T, source: unknown): T {
  if (typeof source !== 'object' || source === null) return target;
  for (const key of Object.keys(target) as (keyof T)[]) {
    const next = (source as Partial<T>)[key];
    const current = target[key];
    if (typeof current === 'object' && current !== null) overlay(current, next);
    else if (typeof next === typeof current) target[key] = next as T[keyof T];
  }
  return target;
}
