import type { RouteLocationNormalized } from 'vue-router';

/** Input that would be lost with its screen. */
export interface UnsavedRegistration {
  discard: () => void;
  isDirty: () => boolean;
  isSaving: () => boolean;
  kind: 'create' | 'edit';
  /** What is being edited. */
  subject: () => string;
  /** It stands there again when the user comes back to its page: only a link within takes it away. */
  waits?: boolean;
}

export interface UnsavedSubject {
  kind: 'create' | 'edit';
  subject: string;
}

export interface LeaveGuardOptions {
  activeUnsaved: () => readonly UnsavedRegistration[];
  /** Asks the user; true to leave. */
  confirm: (subject: UnsavedSubject) => Promise<boolean>;
  /** Closes an open question. */
  dismiss?: () => void;
  fallbackSubject: () => string;
  sameView?: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean;
  sessionEnding: () => boolean;
  /** An open layer takes this navigation for itself. */
  yieldTo?: (to: RouteLocationNormalized, from: RouteLocationNormalized) => boolean;
}

export const LEAVE_CONFIRM_TEXT = Object.freeze({
  discard: '放弃修改',
  keep: '继续编辑',
  title: '放弃未保存的修改？',
});

export function isSignInPath(path: string): boolean {
  return /^\/(?:auth|oauth)(?:\/|$)/.test(path);
}

function tells(test: () => boolean): boolean {
  try {
    return test();
  } catch {
    return false;
  }
}

export function isUnsavedDirty(registration: UnsavedRegistration): boolean {
  return tells(() => registration.isDirty());
}

export function isUnsavedSaving(registration: UnsavedRegistration): boolean {
  return tells(() => registration.isSaving());
}

export function discardUnsaved(registrations: readonly UnsavedRegistration[]): void {
  for (const registration of registrations) {
    try {
      registration.discard();
    } catch {
      // The user gave the input up; a form that cannot tidy itself must not hold them back.
    }
  }
}

/** Asks before a navigation drops unsaved input; of overlapping navigations only the latest passes. */
export function createLeaveGuard(options: LeaveGuardOptions) {
  let latest = 0;
  let question: Promise<boolean> | undefined;

  async function ask(unsaved: readonly UnsavedRegistration[]): Promise<boolean> {
    try {
      return await options.confirm(leaveGuardSubject(unsaved, options.fallbackSubject()));
    } catch {
      return false;
    } finally {
      question = undefined;
    }
  }

  return async (to: RouteLocationNormalized, from: RouteLocationNormalized): Promise<boolean> => {
    latest += 1;
    const navigation = latest;
    const decision = decide(options, to, from);
    if (decision !== 'confirm') {
      if (question) options.dismiss?.();
      return decision === 'allow';
    }
    const unsaved = atStake(options, to, from);
    question ??= ask(unsaved);
    const leave = await question;
    if (!leave || navigation !== latest) return false;
    discardUnsaved(unsaved);
    return true;
  };
}

function decide(
  options: LeaveGuardOptions,
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): 'allow' | 'block' | 'confirm' {
  const staysInView = options.sameView?.(to, from) ?? to.fullPath === from.fullPath;
  if (
    options.sessionEnding() ||
    isSignInPath(to.path) ||
    options.yieldTo?.(to, from) ||
    staysInView
  ) {
    return 'allow';
  }
  const unsaved = atStake(options, to, from);
  if (unsaved.some(isUnsavedSaving)) return 'block';
  return unsaved.some(isUnsavedDirty) ? 'confirm' : 'allow';
}

function atStake(
  { activeUnsaved }: LeaveGuardOptions,
  to: RouteLocationNormalized,
  from: RouteLocationNormalized,
): UnsavedRegistration[] {
  return activeUnsaved().filter(({ waits }) => !waits || to.path === from.path);
}

/** Lets the browser ask before the page itself goes. */
export function createBeforeUnloadGuard(
  options: Pick<LeaveGuardOptions, 'activeUnsaved' | 'sessionEnding'>,
): (event: BeforeUnloadEvent) => void {
  return (event) => {
    if (options.sessionEnding() || !options.activeUnsaved().some(isUnsavedDirty)) return;
    event.preventDefault();
    event.returnValue = '';
  };
}

export function leaveGuardSubject(
  registrations: readonly UnsavedRegistration[],
  fallbackSubject: string,
): UnsavedSubject {
  const dirty = registrations.find(isUnsavedDirty);
  let subject = '';
  try {
    subject = dirty?.subject().trim() ?? '';
  } catch {
    // The fallback names the page instead.
  }
  return { kind: dirty?.kind ?? 'edit', subject: subject || fallbackSubject.trim() };
}

export function leaveGuardMessage({ kind, subject }: UnsavedSubject): string {
  const place = subject ? `“${subject}”中` : '当前页面中';
  const action = kind === 'create' ? '填写' : '修改';
  return `${place}${action}的内容尚未保存，离开后不会保留。`;
}
