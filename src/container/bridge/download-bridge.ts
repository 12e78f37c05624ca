/*
 * Cuts a file into parts, hands them to the native side as Base64 and tells the user by a toast
 * how it ended. Each save waits in one queue for the save before it, then checks the storage
 * permission, and begins, appends and finishes under one id. A failure on the way aborts that id.
 */
import { FILE_BRIDGE_TOASTS } from './file-bridge-toasts';
import type { NativeAdapter } from './native-adapter';
import { STORAGE_PERMISSION } from './permission-guide';
import type { BridgeShell, PermissionGuide } from './permission-guide';

/** Bytes that travel to the native side at once. */
export const DOWNLOAD_CHUNK_SIZE = 512 * 1024;
/** Android 10 saves to the downloads folder without a permission. */
const FIRST_FREE_SDK = 29;

/** Saves files on the phone, one after the other. */
export function createDownloadBridge(
  { native, shell }: { native: NativeAdapter; shell: BridgeShell },
  guide: PermissionGuide,
) {
  let queue = Promise.resolve();

  async function save(file: Blob, name: string): Promise<void> {
    if (!(await mayStore())) {
      shell.showToast(FILE_BRIDGE_TOASTS.storageDenied);
      return;
    }
    // Stays undefined until the native side has begun, so that the `catch` aborts only a download
    // that exists.
    let id: string | undefined;
    try {
      id = await native.beginDownload(safeFileName(name), file.type);
      // A file of 524289 bytes gives parts of 524288 and 1. An empty file skips the loop and is
      // still begun and finished.
      for (let offset = 0; offset < file.size; offset += DOWNLOAD_CHUNK_SIZE) {
        const part = file.slice(offset, offset + DOWNLOAD_CHUNK_SIZE);
        await native.appendDownload(id, await toBase64(part));
      }
      await native.finishDownload(id);
      shell.showToast(FILE_BRIDGE_TOASTS.saved);
    } catch {
      if (id !== undefined) await native.abortDownload(id);
      shell.showToast(FILE_BRIDGE_TOASTS.saveFailed);
    }
  }

  async function mayStore(): Promise<boolean> {
    const sdk = (await native.getInfo())?.sdkInt;
    // An unknown version counts as free to save: the attempt then shows whether it works. SDK 28
    // asks for the permission, 29 does not.
    if (sdk === undefined || sdk >= FIRST_FREE_SDK) return true;
    return (await guide.ensure(STORAGE_PERMISSION)) === 'granted';
  }

  return (file: Blob, name: string): Promise<void> => {
    queue = queue.then(() => save(file, name));
    return queue;
  };
}

/** Another user named the file; the native side writes it under this name. */
export function safeFileName(name: string): string {
  // '../../a.txt' first becomes '.._.._a.txt', then '___.._a.txt': no separator is left, and no
  // leading dot that would hide the file or name a parent folder.
  const safe = name
    .replace(/[/\\\p{Cc}]/gu, '_')
    .replace(/^\.+/, (dots) => '_'.repeat(dots.length));
  return safe || '文件';
}

function toBase64(part: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    // A data URL reads 'data:text/plain;base64,YQ=='; everything up to the first comma goes and
    // 'YQ==' remains.
    reader.onload = () => resolve(String(reader.result).replace(/^.*?,/, ''));
    reader.onerror = () => reject(reader.error ?? new Error('The part could not be read'));
    reader.readAsDataURL(part);
  });
}
