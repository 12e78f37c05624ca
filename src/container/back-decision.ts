import type { BackPlan } from '@/shell/back-planner';

import type { ShellUiState } from './shell-ui';

export type ShellBackAction =
  | 'business'
  | 'cancel-permission'
  | 'close-about'
  | 'close-about-confirm'
  | 'close-legal'
  | 'disagree'
  | 'exit'
  | 'press-exit'
  | 'review'
  | 'snooze-update';

/** What the back button does to the container's own layers, else to the phase of the start. */
export function decideShellBack(ui: ShellUiState): ShellBackAction {
  if (ui.legal) return 'close-legal';
  if (ui.permission) return 'cancel-permission';
  if (ui.optionalUpdate) return 'snooze-update';
  if (ui.about) return ui.aboutConfirm ? 'close-about-confirm' : 'close-about';
  switch (ui.startup.phase) {
    case 'consent':
      return 'disagree';
    case 'consent-disagree':
      return 'review';
    case 'error':
      return 'press-exit';
    case 'ready':
      return 'business';
    default:
      return 'exit';
  }
}

export type BusinessBackAction =
  | { kind: 'close-dialog' | 'handled' | 'history' | 'root' | 'wait-login' }
  | { kind: 'replace'; location: string };

export interface BusinessBackInput {
  dialogOpen: boolean;
  /** The dialog can only be left with the application. */
  dialogStays: boolean;
  /** A sheet or the page itself took the press. */
  handled: boolean;
  hasSession: boolean;
  mobileLayout: boolean;
  mobilePlan: BackPlan | null;
  path: string;
  /** The previous location that the router keeps in the history state. */
  previousPath: unknown;
}

/** What the back button does while the application is in front. */
export function decideBusinessBack(input: BusinessBackInput): BusinessBackAction {
  const { mobilePlan, path, previousPath } = input;
  if (input.dialogStays) return { kind: 'root' };
  if (input.dialogOpen) return { kind: 'close-dialog' };
  if (input.handled) return { kind: 'handled' };
  if (isUnder(path, '/oauth')) return { kind: 'wait-login' };
  if (!input.hasSession || isUnder(path, '/auth')) return { kind: 'root' };
  if (input.mobileLayout) {
    if (!mobilePlan || mobilePlan.kind === 'none') return { kind: 'root' };
    if (mobilePlan.kind === 'history') return { kind: 'history' };
    return { kind: 'replace', location: mobilePlan.location };
  }
  const cameFromPage = typeof previousPath === 'string' && previousPath.startsWith('/');
  return { kind: cameFromPage ? 'history' : 'root' };
}

function isUnder(path: string, parent: string): boolean {
  return path === parent || path.startsWith(`${parent}/`);
}

const EXIT_WINDOW_MS = 2000;

/** Leaves at the second of two presses in short order; the first one only says so. */
export function createExitPresser(options: {
  exit: () => void;
  now: () => number;
  warn: () => void;
}) {
  let pressedAt: number | undefined;
  return {
    press() {
      const now = options.now();
      const since = pressedAt === undefined ? -1 : now - pressedAt;
      const second = since >= 0 && since < EXIT_WINDOW_MS;
      pressedAt = second ? undefined : now;
      if (second) options.exit();
      else options.warn();
    },
    reset() {
      pressedAt = undefined;
    },
  };
}
