/*
 * Describes each screen of the startup as a member of one union, told apart by `phase`, so that a
 * state carries just the data its screen needs. The constants give the first loading state, the
 * delays of a loading and the wording of each error.
 */
import type { StartupErrorKind } from '@/shell/native-controller';

import type { OpenConsent } from './consent';
import type { ForcedUpdate } from './updates/update-decision';

/** What the user sees between the start of the container and the application. */
export type StartupState =
  | { code: string; kind: StartupErrorKind; phase: 'error'; retrying: boolean }
  | { decision: ForcedUpdate; phase: 'forced-update' }
  | { kind: OpenConsent['kind']; phase: 'consent-disagree'; requirement: OpenConsent }
  | { phase: 'consent'; requirement: OpenConsent }
  | { phase: 'loading'; slow: boolean; spinner: boolean }
  | { phase: 'ready' };

/**
 * One object is shared by its importers, so a later state has to replace it instead of being
 * written into it.
 */
export const STARTUP_LOADING: StartupState = { phase: 'loading', slow: false, spinner: false };

/** Milliseconds from the moment that a loading begins. */
export const STARTUP_TIMINGS = { slowMs: 8000, spinnerDelayMs: 300, timeoutMs: 20_000 };

/**
 * `as const` makes the entries read-only and keeps `icon` and `tone` as literal types instead of
 * widening them to string.
 */
export const STARTUP_ERROR_TEXTS = {
  offline: {
    icon: 'wifiOff',
    networkSettings: true,
    note: '网络恢复后会自动重试。',
    showsCode: false,
    text: '无法连接服务器，请检查网络后重试。',
    title: '网络未连接',
    tone: 'neutral',
  },
  timeout: {
    icon: 'clock',
    networkSettings: false,
    note: '',
    showsCode: true,
    text: '服务器响应超时，请稍后重试。',
    title: '服务器响应超时',
    tone: 'warning',
  },
  unavailable: {
    icon: 'cloudOff',
    networkSettings: false,
    note: '',
    showsCode: true,
    text: '服务暂时不可用，请稍后重试；如持续出现，请把诊断编号发给管理员。',
    title: '服务暂时不可用',
    tone: 'danger',
  },
} as const;
