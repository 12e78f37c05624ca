import { shallowReactive } from 'vue';

import type { LegalDocumentKey, NativeAboutOptions } from '@/shell/native-controller';

import type { DeviceInfo } from './bridge/corvane-shell';
import type { ConsentRecord } from './consent';
import { STARTUP_LOADING } from './startup-state';
import type { StartupState } from './startup-state';
import type { VersionManifest } from './updates/update-decision';

/** How far the installation of an update is. */
export interface UpdateInstallState {
  error?: string;
  percent: number;
  phase: 'downloading' | 'failed' | 'installing' | 'verifying';
  receivedBytes: number;
  totalBytes: number;
}

/** What the container's screens are drawn from. */
export interface ShellUiState {
  about: NativeAboutOptions | null;
  aboutCheck: 'checking' | 'failed' | 'found' | 'idle' | 'latest';
  /** The user is asked whether to withdraw the consent. */
  aboutConfirm: boolean;
  /** The application was shown once. */
  businessReady: boolean;
  consent: ConsentRecord | null;
  dark: boolean;
  info: DeviceInfo | null;
  legal: LegalDocumentKey | null;
  optionalUpdate: null | { manifest: VersionManifest; manifestUrl: string };
  permission: null | { kind: string };
  startup: StartupState;
  toast: null | { id: number; text: string };
  updateInstall: null | UpdateInstallState;
  withdrawing: boolean;
}

export function createShellUi(consent: ConsentRecord | null): ShellUiState {
  return shallowReactive<ShellUiState>({
    about: null,
    aboutCheck: 'idle',
    aboutConfirm: false,
    businessReady: false,
    consent,
    dark: true,
    info: null,
    legal: null,
    optionalUpdate: null,
    permission: null,
    startup: STARTUP_LOADING,
    toast: null,
    updateInstall: null,
    withdrawing: false,
  });
}

const TOAST_MS = 2000;

/** Shows one short text at a time; a new one takes the place of the last. */
export function createToaster(ui: ShellUiState): (text: string) => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  return (text) => {
    clearTimeout(timer);
    ui.toast = { id: Date.now(), text };
    timer = setTimeout(() => {
      ui.toast = null;
    }, TOAST_MS);
  };
}
