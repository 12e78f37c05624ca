import type { PermissionAnswer } from '@/shell/native-controller';

import { FILE_BRIDGE_TOASTS } from './file-bridge-toasts';
import type { NativeAdapter } from './native-adapter';

export interface PermissionRequest {
  /** Kind of the sheet shown after a refusal. */
  denied: string;
  /** Name of the permission on the native side. */
  permission: string;
  /** Kind of the sheet that explains the permission before the system asks. */
  rationale: string;
}

export const CAMERA_PERMISSION: PermissionRequest = {
  denied: 'camera-denied',
  permission: 'camera',
  rationale: 'camera-rationale',
};

/** Needed up to Android 9. */
export const STORAGE_PERMISSION: PermissionRequest = {
  denied: 'storage-denied',
  permission: 'storage',
  rationale: 'storage-rationale',
};

type GuideAnswer = 'cancelled' | 'granted' | 'use-files';

export interface BridgeShell {
  askPermission: (kind: string) => Promise<PermissionAnswer>;
  showToast: (text: string) => void;
}

export type PermissionGuide = ReturnType<typeof createPermissionGuide>;

/** Explains a permission before the system asks for it and leads to the settings after a refusal. */
export function createPermissionGuide({
  native,
  shell,
}: {
  native: NativeAdapter;
  shell: BridgeShell;
}) {
  const refused = new Set<string>();

  async function ensure(request: PermissionRequest): Promise<GuideAnswer> {
    const { permission, rationale } = request;
    const state = await native.checkPermission(permission);
    if (state === 'granted') {
      refused.delete(permission);
      return 'granted';
    }
    if (state !== 'denied' && !refused.has(permission)) {
      if ((await shell.askPermission(rationale)) !== 'primary') return 'cancelled';
      if ((await native.requestPermission(permission)) === 'granted') return 'granted';
    }
    return guideDenied(request);
  }

  async function guideDenied({ denied, permission }: PermissionRequest): Promise<GuideAnswer> {
    refused.add(permission);
    const answer = await shell.askPermission(denied);
    if (answer === 'secondary') return 'use-files';
    if (answer !== 'primary' || !(await visitSettings())) return 'cancelled';
    if ((await native.checkPermission(permission)) !== 'granted') return 'cancelled';
    refused.delete(permission);
    return 'granted';
  }

  /** True once the user is back from the application's system settings. */
  async function visitSettings(): Promise<boolean> {
    let stopListening: (() => void) | undefined;
    // Listens first: a quick return must not be missed.
    const resumed = new Promise<void>((resolve) => {
      stopListening = native.onResume(resolve);
    });
    const opened = await native.openAppSettings();
    if (opened) await resumed;
    else shell.showToast(FILE_BRIDGE_TOASTS.settingsFailed);
    stopListening?.();
    return opened;
  }

  return { ensure, guideDenied };
}
