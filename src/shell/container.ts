import { consumeLogoutNoticeFrom } from '@/framework/session/logout-notice';
import type { LogoutNotice } from '@/framework/session/logout-notice';

import { getNativeShellController } from './native-controller';
import type {
  LegalDocumentKey,
  NativeAboutOptions,
  NativeLogoutResult,
  NativeShellController,
  PermissionAnswer,
  StartupErrorKind,
} from './native-controller';

export { NATIVE_AUTH_HANDOFF_EVENT, onNativeAuthHandoff } from './auth-handoff';

/** The package can run in the container; whether it does, every operation finds out by itself. */
export const IS_NATIVE_APP = true;

/** Runs the step on the container's controller; false where there is none. */
async function withController(
  step: (controller: NativeShellController) => unknown,
): Promise<boolean> {
  const controller = getNativeShellController();
  if (!controller) return false;
  await step(controller);
  return true;
}

export function openNativeAbout(options?: NativeAboutOptions): Promise<boolean> {
  return withController((controller) => controller.openAbout(options));
}

export async function peekNativeAvailableVersion(): Promise<string> {
  return getNativeShellController()?.peekAvailableVersion() ?? '';
}

export function triggerNativeUpdateCheck(): Promise<boolean> {
  return withController((controller) => controller.checkUpdateManually());
}

/** Whether the system browser opened the address; null outside the container. */
export async function openExternalUrl(address: string): Promise<boolean | null> {
  return getNativeShellController()?.openExternalUrl(address) ?? null;
}

export function openLegalDocument(key: LegalDocumentKey): Promise<boolean> {
  return withController((controller) => controller.openLegal(key));
}

export async function reportContainerError(kind: StartupErrorKind): Promise<void> {
  await withController((controller) => controller.reportError(kind));
}

export async function askPermissionRationale(kind: string): Promise<null | PermissionAnswer> {
  return getNativeShellController()?.askPermission(kind) ?? null;
}

/** Signs out and clears what the web view keeps of the session. */
export async function runNativeLogout(): Promise<NativeLogoutResult> {
  const { logoutFromContainer } = await import('./session-cleanup');
  return logoutFromContainer();
}

/** The container's notice of the sign-out that ended the previous page, told once. */
export async function consumeLogoutNotice(): Promise<LogoutNotice | null> {
  return consumeLogoutNoticeFrom();
}
