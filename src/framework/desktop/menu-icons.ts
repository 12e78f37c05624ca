/*
 * Turns the icon names of menus into components that can be drawn at once. Names in the map are
 * answered from the bundle; for others a placeholder component is stored there and returned while
 * the full set loads. When the load ends, the shared ref behind that component changes and each
 * place showing it draws anew. Callers thus never wait or handle an error.
 */
import {
  AreaChart,
  BadgeCheck,
  BellRing,
  BookUser,
  BrainCircuit,
  BriefcaseBusiness,
  Building2,
  CalendarCheck,
  CalendarClock,
  CalendarDays,
  CalendarRange,
  ChartColumn,
  ChartNoAxesCombined,
  ClipboardCheck,
  ClipboardList,
  Contact,
  ContactRound,
  File,
  FileChartColumn,
  FolderKanban,
  Folders,
  Funnel,
  GitBranch,
  Inbox,
  Info,
  Kanban,
  LayoutDashboard,
  ListChecks,
  Lock,
  LogOut,
  Megaphone,
  MessagesSquare,
  Notebook,
  NotebookPen,
  Plug,
  Radio,
  Receipt,
  Settings,
  Settings2,
  SlidersHorizontal,
  Sparkles,
  Upload,
  User,
  UserSearch,
  Users,
  UsersRound,
  Wallet,
  Workflow,
} from '@lucide/vue';
import { h, shallowRef } from 'vue';
import type { Component } from 'vue';

/** The icons of the route table and the account menu; the grant may name any other one. */
const known = new Map<string, Component>(
  Object.entries({
    'area-chart': AreaChart,
    'badge-check': BadgeCheck,
    'bell-ring': BellRing,
    'book-user': BookUser,
    'brain-circuit': BrainCircuit,
    'briefcase-business': BriefcaseBusiness,
    'building-2': Building2,
    'calendar-check': CalendarCheck,
    'calendar-clock': CalendarClock,
    'calendar-days': CalendarDays,
    'calendar-range': CalendarRange,
    'chart-column': ChartColumn,
    'chart-no-axes-combined': ChartNoAxesCombined,
    'clipboard-check': ClipboardCheck,
    'clipboard-list': ClipboardList,
    contact: Contact,
    'contact-round': ContactRound,
    'file-chart-column': FileChartColumn,
    'folder-kanban': FolderKanban,
    folders: Folders,
    funnel: Funnel,
    'git-branch': GitBranch,
    inbox: Inbox,
    info: Info,
    kanban: Kanban,
    'layout-dashboard': LayoutDashboard,
    'list-checks': ListChecks,
    lock: Lock,
    'log-out': LogOut,
    megaphone: Megaphone,
    'messages-square': MessagesSquare,
    notebook: Notebook,
    'notebook-pen': NotebookPen,
    plug: Plug,
    radio: Radio,
    receipt: Receipt,
    settings: Settings,
    'settings-2': Settings2,
    'sliders-horizontal': SlidersHorizontal,
    sparkles: Sparkles,
    upload: Upload,
    user: User,
    'user-search': UserSearch,
    users: Users,
    'users-round': UsersRound,
    wallet: Wallet,
    workflow: Workflow,
  }),
);

/**
 * Shown for a missing name, for a name the full set lacks and after a failed load.
 */
const unknownIcon: Component = File;

/** The icon of a name such as `lucide:building-2`; one that the pages don't use is fetched first. */
export function menuIcon(name: string | undefined): Component {
  if (!name) return unknownIcon;
  // Without a colon `indexOf` gives -1, so the slice starts at 0 and keeps the whole name.
  const plain = name.slice(name.indexOf(':') + 1).toLowerCase();
  let icon = known.get(plain);
  // Stored before the load ends, so that repeated calls get the same component: a new one at each
  // render would make Vue mount the icon again and start another load.
  if (!icon) known.set(plain, (icon = fetchedIcon(plain)));
  return icon;
}

/** Keeps the place of an icon until it is there. */
function fetchedIcon(name: string): Component {
  // Shallow, as Vue should not make a component object deeply reactive.
  const found = shallowRef<Component>();
  // Starts with the request for the icon, not with its first drawing. Nobody awaits it, which is
  // fine because `load` catches its own errors.
  void load();
  return (props: { size: number }) =>
    found.value ? h(found.value, props) : h('svg', { height: props.size, width: props.size });

  async function load() {
    try {
      const { icons } = await import('./all-icons');
      // The set is keyed by export names: `building-2` becomes `Building2`. The part `2` has no
      // upper case and stays as it is.
      const exported = name
        .split('-')
        .map((part) => part.charAt(0).toUpperCase() + part.slice(1))
        .join('');
      // A name that the set lacks keeps its entry in the map, so it isn't looked up again.
      found.value = (icons as Record<string, Component>)[exported] ?? unknownIcon;
    } catch {
      // Components already handed out settle on this icon; only a later `menuIcon` call gets a new
      // one.
      found.value = unknownIcon;
      // The next menu that shows it tries again.
      known.delete(name);
    }
  }
}
