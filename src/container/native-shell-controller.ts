/*
 * Joins the startup machine, the update handling, the back button and the native adapter around a
 * single reactive `ui` state. The machine passes its states to onStartupState, which copies them
 * into `ui`, reports new phases to the native side and, at the first ready, has the bridge to the
 * application created. The screens read `ui` and call the controller's methods, which change it or
 * pass the call on to the machine or the adapter. start() mounts the screens with the finished
 * controller and runs the machine last.
 */
import { watch } from 'vue';

import type {
  LegalDocumentKey,
  NativeAboutOptions,
  NativeShellController as BusinessView,
  PermissionAnswer,
  StartupErrorKind,
} from '@/shell/native-controller';
import { copyText } from '@/shared/copy-text';

import { dispatchAuthHandoff, parseAuthHandoff } from './auth-callback';
import { createBackButton } from './back-button';
import { decideShellBack } from './back-decision';
import type { StartupReport } from './bridge/corvane-shell';
import type { NativeAdapter } from './bridge/native-adapter';
import { createBusinessBridge } from './business-bridge';
import type { BusinessBridge } from './business-bridge';
import { SHELL_ROOT_ID } from './business-dialogs';
import { readConsentRecord, writeConsentRecord } from './consent';
import { observeDarkMode } from './dark-mode';
import { diagnosticCode } from './diagnostic-code';
import { createPageCover } from './cover-page';
import { currentConsentVersions } from './legal/legal-documents';
import { loadBusiness } from './load-business';
import type { NativeEnv } from './native-env';
import { createShellUi, createToaster } from './shell-ui';
import { StartupMachine } from './startup-machine';
import type { StartupState } from './startup-state';
import { createContainerUpdates } from './updates/container-updates';
import { versionInfoText } from './version-info';
import { withdrawConsent } from './withdraw-consent';

export interface ShellDeps {
  document: Document;
  env: NativeEnv;
  /** The page's own, as the gateway transport left it. */
  fetch: typeof fetch;
  /** Signs out before a withdrawal; the container's own sign-out unless given. */
  logout?: () => Promise<unknown>;
  /**
   * Given from outside, so a test can pass an empty function and render the screens itself.
   */
  mountScreens: (root: HTMLElement, controller: NativeShellController) => void;
  native: NativeAdapter;
  storage: Storage;
  window: Window;
}

/**
 * Derived from the factory's result: a member added to `controller` below appears here without a
 * second declaration.
 */
export type NativeShellController = ReturnType<typeof createNativeShellController>;

/** The one object of the container: between the native side, its screens and the application. */
export function createNativeShellController(deps: ShellDeps) {
  const { document, env, native, storage, window } = deps;
  const ui = createShellUi(readConsentRecord(storage));
  const showToast = createToaster(ui);
  const businessRoot = () => document.getElementById('app');
  let business: BusinessBridge | null = null;
  let reported: StartupReport | undefined;
  // Resolver of the permission question that is open now; undefined when there is none.
  let answerPermission: ((answer: PermissionAnswer) => void) | undefined;

  const updates = createContainerUpdates({
    env,
    fetch: deps.fetch,
    native,
    showStartup: onStartupState,
    showToast,
    storage,
    ui,
  });
  const machine = new StartupMachine({
    checkUpdate: updates.checkUpdate,
    clock: {
      clearTimeout: (timer) => window.clearTimeout(timer),
      now: () => new Date(),
      setTimeout: (step, milliseconds) => window.setTimeout(step, milliseconds),
    },
    currentVersions: currentConsentVersions,
    diagnosticCode,
    exitApp,
    // Without an answer from the adapter the phone counts as online, so a start is not stopped
    // just because the state is unknown.
    isOnline: async () => (await native.networkAvailable()) ?? true,
    loadBusiness: () => loadBusiness(businessRoot(), native.reportStartup),
    onConnectivity: native.onNetworkChange,
    onState: onStartupState,
    readConsent: () => readConsentRecord(storage),
    reload: () => window.location.reload(),
    writeConsent(record) {
      // Set before the storage is written: if the write throws, the machine's accept() swallows
      // the error and the screens still have the consent.
      ui.consent = record;
      writeConsentRecord(storage, record);
    },
  });
  const backButton = createBackButton({
    // A function, because the bridge is created only after the application is ready; the plain
    // value would stay null here.
    business: () => business,
    exit: exitApp,
    showToast,
    steps: {
      'cancel-permission': () => choosePermission('dismiss'),
      'close-about': closeAbout,
      'close-about-confirm': cancelWithdraw,
      'close-legal': closeLegal,
      disagree: () => machine.disagree(),
      review: () => machine.review(),
      'snooze-update': updates.snoozeOptional,
    },
    ui,
    window,
  });

  function start(): void {
    const page = document.documentElement;
    // Agrees with `dark: true`, the value that createShellUi begins with.
    page.classList.add('dark');
    observeDarkMode(page, (dark) => {
      ui.dark = dark;
      void native.setSystemBarsDark(dark);
      void native.setAppearance(dark);
    });
    const root = document.createElement('div');
    root.id = SHELL_ROOT_ID;
    document.body.append(root);
    deps.mountScreens(root, controller);
    // Once the screens are drawn: they note where the focus was.
    watch(() => decideShellBack(ui) !== 'business', createPageCover(root), {
      flush: 'post',
      immediate: true,
    });
    native.onBackButton(backButton.handleBack);
    native.onAuthHandoff((event) => void handleAuthHandoff(event));
    native.onResume(() => void updates.checkUpdateOnResume());
    // Comes after the mounting and the listeners, because run() shows its first loading state
    // synchronously.
    void machine.run();
  }

  // Serves the machine and is also handed to the updates, so `ui.startup` can differ from the
  // machine's own state.
  function onStartupState(state: StartupState): void {
    const { phase } = state;
    // Nothing leads out of a forced update.
    if (ui.startup.phase === 'forced-update' && phase !== 'forced-update') return;
    // Loading is shown again when the spinner or the slow hint appears. The native side hears a
    // phase only when it changes: loading, loading, loading, ready is reported as loading, ready.
    if (phase !== reported) {
      reported = phase;
      native.reportStartup(phase);
    }
    ui.startup = state;
    // The application is hidden again whenever a later state, such as an error, covers it.
    businessRoot()?.classList.toggle('cns-hidden-business', phase !== 'ready');
    // businessReady stays true from the first ready on, so a return from a later error neither
    // offers the update again nor creates a second bridge.
    if (phase !== 'ready' || ui.businessReady) return;
    ui.businessReady = true;
    backButton.resetExit();
    void afterReady();
  }

  async function afterReady(): Promise<void> {
    updates.offerAfterStart(machine.takeOptionalUpdate());
    // A bridge that cannot be created stays null; handleAuthHandoff then takes its way over a page
    // load.
    business = await createBusinessBridge().catch(() => null);
  }

  // A callback goes to the bridge's takeSignIn first, then to its replace, and last to a full page
  // load. Other outcomes are only dispatched to the window, with a toast if the user cancelled.
  async function handleAuthHandoff(event: unknown): Promise<void> {
    const handoff = parseAuthHandoff(event, window.location.origin);
    if (handoff.outcome !== 'callback') {
      if (handoff.outcome === 'cancelled') showToast('已取消登录');
      dispatchAuthHandoff(window, handoff.outcome);
      return;
    }
    try {
      // Thrown to reach the catch below, which handles a missing bridge like a failed one.
      if (!business) throw new Error('The application is not there to take the callback');
      if (!business.takeSignIn(handoff.url)) await business.replace(handoff.location);
    } catch {
      window.location.replace(handoff.url);
      // The page is being replaced, so the update check after login is left out.
      return;
    }
    void updates.checkUpdateAfterLogin();
  }

  function askPermission(kind: string): Promise<PermissionAnswer> {
    // An earlier question that is still open is answered with 'dismiss'. Its resolver is
    // overwritten below, and its promise would otherwise never settle.
    choosePermission('dismiss');
    ui.permission = { kind };
    return new Promise((resolve) => {
      answerPermission = resolve;
    });
  }

  // Closes the sheet and settles the promise from askPermission; with no question open, the answer
  // goes nowhere.
  function choosePermission(answer: PermissionAnswer): void {
    ui.permission = null;
    answerPermission?.(answer);
    answerPermission = undefined;
  }

  function openAbout(options: NativeAboutOptions = {}): void {
    ui.about = options;
    ui.aboutCheck = 'idle';
    ui.aboutConfirm = false;
    // The device details are fetched until they are known and then kept; the screen opens without
    // waiting for them.
    if (ui.info) return;
    void native.getInfo().then((info) => {
      ui.info = info;
    });
  }

  function closeAbout(): void {
    // A running withdrawal must stay on screen, so closing does nothing until it ends.
    if (ui.withdrawing) return;
    ui.about = null;
    ui.aboutConfirm = false;
  }

  function cancelWithdraw(): void {
    if (!ui.withdrawing) ui.aboutConfirm = false;
  }

  async function confirmWithdraw(): Promise<void> {
    if (ui.withdrawing) return;
    // Set before the first await, so that a second call finds it and returns instead of signing
    // out twice.
    ui.withdrawing = true;
    // The sign-out given when the about screen was opened goes before the one given to the
    // container.
    await withdrawConsent({ logout: ui.about?.logout ?? deps.logout, native, window });
    ui.consent = null;
    exitApp();
  }

  function closeLegal(): void {
    ui.legal = null;
  }

  async function copy(text: string, done = '已复制'): Promise<void> {
    showToast((await copyText(text)) ? done : '未能复制，请稍后重试');
  }

  async function openNetworkSettings(): Promise<void> {
    if (await native.openNetworkSettings()) return;
    showToast('未能打开网络设置，请在手机设置中检查网络');
  }

  function exitApp(): void {
    void native.exitApp();
  }

  const controller = {
    ...updates,
    accept: () => machine.accept(),
    askPermission,
    cancelWithdraw,
    choosePermission,
    clearWebData: native.clearWebData,
    closeAbout,
    closeLegal,
    confirmExit: () => machine.confirmExit(),
    confirmWithdraw,
    copy,
    copyVersionInfo: () => copy(versionInfoText(env, ui.info), '已复制版本信息'),
    disagree: () => machine.disagree(),
    env,
    exitApp,
    handleAuthHandoff,
    handleBack: backButton.handleBack,
    openAbout,
    openExternalUrl: native.openExternal,
    openLegal(key: LegalDocumentKey) {
      ui.legal = key;
    },
    openNetworkSettings,
    // Asks `ui` first, because a forced update shown through the updates can leave the machine in
    // another phase, where it would accept the error.
    reportError(kind: StartupErrorKind) {
      if (ui.startup.phase !== 'forced-update') machine.reportError(kind);
    },
    requestWithdraw() {
      ui.aboutConfirm = true;
    },
    retry: () => machine.retry(),
    review: () => machine.review(),
    showToast,
    start,
    ui,
  } satisfies BusinessView & Record<string, unknown>;
  return controller;
}
