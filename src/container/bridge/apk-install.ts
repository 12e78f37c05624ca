/*
 * Hands an update package to the native plugin and reduces its answers and errors to a fixed set
 * of statuses. installApk does not reject when the plugin call fails; its callers read the status.
 */
import type { ApkRequest, CorvaneShellPlugin } from './corvane-shell';

export interface ApkInstallResult {
  message?: string;
  status: 'checksum_mismatch' | 'failed' | 'installing' | 'permission_required' | 'unsupported';
}

/** Lets the native side fetch, check and install an update package. */
export async function installApk(
  plugin: CorvaneShellPlugin,
  request: ApkRequest,
): Promise<ApkInstallResult> {
  if (typeof plugin.downloadAndInstallApk !== 'function') return { status: 'unsupported' };
  const { apkUrl, sha256, size, versionName } = request;
  try {
    // Awaited inside the try, so that a rejected call reaches the catch below.
    return readResult(await plugin.downloadAndInstallApk({ apkUrl, sha256, size, versionName }));
  } catch (error) {
    const text = error instanceof Error ? error.message.toLowerCase() : String(error);
    // These words mean that the native side has no such method, which a retry would not change.
    return /not implemented|unimplemented|unavailable/.test(text)
      ? { status: 'unsupported' }
      : { message: '下载安装包未完成，请重试或改用浏览器下载', status: 'failed' };
  }
}

function readResult(answer: undefined | { message?: string; status?: unknown }): ApkInstallResult {
  const { message, status } = answer ?? {};
  if (typeof status !== 'string') return { status: 'unsupported' };
  if (status === 'installing') return { status };
  if (status === 'checksum_mismatch' || status === 'permission_required') {
    return { message, status };
  }
  // Any other text, even one not known here, counts as a failure and keeps its message.
  return { message, status: 'failed' };
}
