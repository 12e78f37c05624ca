import type { LogoutOutcome } from '@/framework/session/session-revocation';

export type LegalDocumentKey = 'collect' | 'privacy' | 'share' | 'terms';
export type StartupErrorKind = 'offline' | 'timeout' | 'unavailable';
export type PermissionAnswer = 'dismiss' | 'primary' | 'secondary';

export interface NativeAboutOptions {
  /** Signs out before the consent is withdrawn; the container's own sign-out unless given. */
  logout?: () => Promise<unknown>;
}

export interface NativeLogoutResult {
  local: 'cleared';
  remote: LogoutOutcome;
}

/** What the business application may ask of the running container. */
export interface NativeShellController {
  /** Shows the permission sheet of a kind. */
  askPermission(kind: string): Promise<PermissionAnswer>;
  /** Ends when the check has ended, with or without a newer version. */
  checkUpdateManually(): Promise<void>;
  /** True once the web view's data is gone; never rejects. */
  clearWebData(scope: 'all' | 'session'): Promise<boolean>;
  env: { gatewayOrigin: string };
  openAbout(options?: NativeAboutOptions): void;
  openExternalUrl(address: string): Promise<boolean>;
  openLegal(key: LegalDocumentKey): void;
  /** Name of a newer version, or the empty text. */
  peekAvailableVersion(): Promise<string>;
  /** Puts the container's error page in place of the application. */
  reportError(kind: StartupErrorKind): void;
}

let running: NativeShellController | null = null;

/** The container registers itself here when the page starts. */
export function setNativeShellController(controller: NativeShellController | null): void {
  running = controller;
}

export function getNativeShellController(): NativeShellController | null {
  return running;
}
