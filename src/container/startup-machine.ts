/*
 * Runs the start as a sequence of states: consent if it is needed, then the network, the version
 * check and the loading of the application. run() waits for accept() when a consent is due and
 * then calls proceed(), which retry() can call again. Each state goes through show(), which stores
 * it and tells the listener. Timers and network changes can replace the loading with an error at
 * any moment, so proceed() checks after every wait whether its attempt still counts.
 */
import type { StartupErrorKind } from '@/shell/native-controller';

import { decideConsent, makeConsentRecord } from './consent';
import type { ConsentRecord, ConsentVersions } from './consent';
import { STARTUP_LOADING, STARTUP_TIMINGS } from './startup-state';
import type { StartupState } from './startup-state';
import type { OptionalUpdate, UpdateDecision } from './updates/update-decision';

/**
 * Time, storage, network and page are reached through these functions, so a test can replace each
 * of them.
 */
export interface StartupDeps {
  checkUpdate: () => Promise<UpdateDecision>;
  clock: {
    clearTimeout: (timer: number) => void;
    now: () => Date;
    setTimeout: (step: () => void, milliseconds: number) => number;
  };
  currentVersions: () => ConsentVersions;
  diagnosticCode: () => string;
  exitApp: () => unknown;
  isOnline: () => Promise<boolean>;
  loadBusiness: () => Promise<void>;
  onConnectivity: (listener: (online: boolean) => void) => () => void;
  onState: (state: StartupState) => void;
  readConsent: () => ConsentRecord | null;
  reload: () => void;
  timings?: Partial<typeof STARTUP_TIMINGS>;
  writeConsent: (record: ConsentRecord) => unknown;
}

/** Leads from the start of the container over consent, network and version to the application. */
export class StartupMachine {
  /**
   * Number of the latest proceed(); an older one sees the difference and stops.
   */
  private attempt = 0;
  private autoRetried = false;
  /**
   * Once true it stays true, and a retry then means loading the page again.
   */
  private businessStarted = false;
  /**
   * Resolver of the wait in run(); set only while a consent is awaited.
   */
  private consented: (() => void) | undefined;
  private readonly deps: StartupDeps;
  private optional: null | OptionalUpdate = null;
  private state: StartupState = STARTUP_LOADING;
  private stopConnectivity: (() => void) | undefined;
  private timers: number[] = [];
  private readonly timings: typeof STARTUP_TIMINGS;

  constructor(deps: StartupDeps) {
    this.deps = deps;
    // A timing that is given replaces its default; the others stay.
    this.timings = { ...STARTUP_TIMINGS, ...deps.timings };
  }

  get current(): StartupState {
    return this.state;
  }

  get businessLoading(): boolean {
    return this.businessStarted;
  }

  async run(): Promise<void> {
    this.stopConnectivity = this.deps.onConnectivity((online) => this.handleConnectivity(online));
    this.enterLoading();
    const requirement = decideConsent(this.readConsent(), this.deps.currentVersions());
    if (requirement.kind !== 'none') {
      // The user may take any time to read, so the loading timers must not fire meanwhile.
      this.cancelTimers();
      this.show({ phase: 'consent', requirement });
      await new Promise<void>((resolve) => {
        this.consented = resolve;
      });
    }
    await this.proceed();
  }

  accept(): void {
    // Checking the phase alone is not enough: it stays 'consent' until run() continues, and a
    // second call in between would write the record again.
    if (this.state.phase !== 'consent' || !this.consented) return;
    const { clock, currentVersions, writeConsent } = this.deps;
    try {
      writeConsent(makeConsentRecord(currentVersions(), clock.now()));
    } catch {
      // The next start asks again.
    }
    this.consented();
    this.consented = undefined;
  }

  disagree(): void {
    if (this.state.phase !== 'consent') return;
    const { requirement } = this.state;
    // The requirement travels with the state, so review() can bring back the same question.
    this.show({ kind: requirement.kind, phase: 'consent-disagree', requirement });
  }

  review(): void {
    if (this.state.phase !== 'consent-disagree') return;
    this.show({ phase: 'consent', requirement: this.state.requirement });
  }

  confirmExit(): void {
    if (this.state.phase === 'consent-disagree') this.deps.exitApp();
  }

  retry(): void {
    if (this.state.phase !== 'error' || this.state.retrying) return;
    // `retrying` blocks a second press and also the automatic retry in handleConnectivity.
    this.show({ ...this.state, retrying: true });
    // A module that failed to load once stays failed until the page is loaded again.
    if (this.businessStarted) this.deps.reload();
    else void this.proceed();
  }

  /**
   * Takes errors while loading, after ready or over another error, but does not let one replace a
   * consent question or a forced update.
   */
  reportError(kind: StartupErrorKind): void {
    const { phase } = this.state;
    if (phase === 'consent' || phase === 'consent-disagree' || phase === 'forced-update') return;
    this.showError(kind);
  }

  /** The optional update found during the start, handed over once. */
  takeOptionalUpdate(): null | OptionalUpdate {
    const { optional } = this;
    this.optional = null;
    return optional;
  }

  dispose(): void {
    this.cancelTimers();
    this.stopConnectivity?.();
  }

  private async proceed(): Promise<void> {
    this.attempt += 1;
    const attempt = this.attempt;
    // The number alone would not do: a timeout or a lost network shows an error without starting a
    // new attempt, and only the phase tells that.
    const isCurrent = () => attempt === this.attempt && this.state.phase === 'loading';
    this.enterLoading();

    // If the check itself fails the network counts as there, and the later steps show whether it
    // is.
    const online = await this.deps.isOnline().catch(() => true);
    if (!isCurrent()) return;
    if (!online) {
      this.showError('offline');
      return;
    }
    // A version check that fails must not keep the user out, so it counts as no update.
    const decision = await this.deps.checkUpdate().catch((): UpdateDecision => ({ kind: 'none' }));
    if (!isCurrent()) return;
    if (decision.kind === 'forced') {
      this.cancelTimers();
      this.show({ decision, phase: 'forced-update' });
      return;
    }
    // Kept aside instead of shown, so it does not delay the application; takeOptionalUpdate()
    // hands it over.
    if (decision.kind === 'optional') this.optional = decision;

    // Set before the wait, so that a retry after a timeout in the middle of the loading also
    // reloads the page.
    this.businessStarted = true;
    try {
      await this.deps.loadBusiness();
    } catch {
      if (isCurrent()) this.showError('unavailable');
      return;
    }
    // An application that finishes loading after the timeout does not replace the error.
    if (!isCurrent()) return;
    this.cancelTimers();
    this.show({ phase: 'ready' });
  }

  /**
   * Clears the old timers first, so each attempt gets its full time. All three delays count from
   * this moment, not from one another.
   */
  private enterLoading(): void {
    this.cancelTimers();
    this.show(STARTUP_LOADING);
    const { slowMs, spinnerDelayMs, timeoutMs } = this.timings;
    this.whileLoading(spinnerDelayMs, () =>
      this.show({ phase: 'loading', slow: false, spinner: true }),
    );
    this.whileLoading(slowMs, () => this.show({ phase: 'loading', slow: true, spinner: true }));
    this.whileLoading(timeoutMs, () => this.showError('timeout'));
  }

  private whileLoading(milliseconds: number, step: () => void): void {
    const timer = this.deps.clock.setTimeout(() => {
      // A timer that still fires after the phase has changed does nothing.
      if (this.state.phase === 'loading') step();
    }, milliseconds);
    this.timers.push(timer);
  }

  private handleConnectivity(online: boolean): void {
    const { state } = this;
    if (!online) {
      if (state.phase === 'loading') this.showError('offline');
      return;
    }
    // Only an error for want of network is retried by itself; a timeout or a failed application
    // waits for the user.
    const waits = state.phase === 'error' && state.kind === 'offline' && !state.retrying;
    if (!waits || this.autoRetried) return;
    // Allows one automatic retry for each offline error; showError() clears the mark when the next
    // one is shown.
    this.autoRetried = true;
    this.retry();
  }

  private showError(kind: StartupErrorKind): void {
    this.cancelTimers();
    if (kind === 'offline') this.autoRetried = false;
    this.show({ code: this.deps.diagnosticCode(), kind, phase: 'error', retrying: false });
  }

  private readConsent(): ConsentRecord | null {
    try {
      return this.deps.readConsent();
    } catch {
      // A record that cannot be read counts as none, so the user is asked again.
      return null;
    }
  }

  private cancelTimers(): void {
    // splice(0) empties the list and returns what was in it, so no timer is cleared twice.
    for (const timer of this.timers.splice(0)) this.deps.clock.clearTimeout(timer);
  }

  private show(state: StartupState): void {
    // Stored before the listener is told, so a listener that reads `current` or calls back finds
    // the new state.
    this.state = state;
    this.deps.onState(state);
  }
}
