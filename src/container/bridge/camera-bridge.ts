/*
 * Fills a file input with a photo from the native camera. Permission is settled first, then the
 * photo is taken, read from its local address as a File and put into the input, and a change event
 * follows. Refusals go through the permission guide, which may also lead to the ordinary chooser.
 */
import { parseUrl } from '@/shared/parse-url';

import type { PhotoResult } from './corvane-shell';
import { FILE_BRIDGE_TOASTS } from './file-bridge-toasts';
import type { NativeAdapter } from './native-adapter';
import { CAMERA_PERMISSION } from './permission-guide';
import type { BridgeShell, PermissionGuide } from './permission-guide';

/** Under this path of the page's origin the native side serves captured photos. */
const PHOTO_PATH = '/_capacitor_file_/';
const PHOTO_NAME = '拍摄照片.jpg';

export interface CameraDeps {
  fetch: typeof fetch;
  native: NativeAdapter;
  /** Opens the ordinary chooser of the input. */
  openFileChooser: (input: HTMLInputElement) => void;
  setInputFiles?: (input: HTMLInputElement, file: File) => void;
  shell: BridgeShell;
}

/** Takes a photo for a file input, as if the user had chosen it. One capture at a time. */
export function createCameraBridge(deps: CameraDeps, guide: PermissionGuide) {
  const { native, openFileChooser, setInputFiles = selectFile, shell } = deps;
  // Shared by all inputs that use this bridge; a call during a capture returns at once.
  let capturing = false;

  async function capture(input: HTMLInputElement): Promise<void> {
    let permission = await guide.ensure(CAMERA_PERMISSION);
    let photo = permission === 'granted' ? await native.takePhoto() : undefined;
    // The camera can still be denied after the guide said 'granted'. The user is then guided once
    // more, and there is one second try but no third.
    if (photo?.status === 'denied') {
      permission = await guide.guideDenied(CAMERA_PERMISSION);
      photo = permission === 'granted' ? await native.takePhoto() : undefined;
    }
    if (permission === 'use-files') openFileChooser(input);
    if (photo?.status === 'unavailable') shell.showToast(FILE_BRIDGE_TOASTS.cameraUnavailable);
    if (photo?.status === 'ok') await hand(photo, input);
  }

  async function hand({ webPath }: PhotoResult, input: HTMLInputElement): Promise<void> {
    try {
      setInputFiles(input, await readCapturedPhoto(deps, webPath ?? ''));
    } catch {
      shell.showToast(FILE_BRIDGE_TOASTS.photoReadFailed);
      return;
    } finally {
      // Runs after success and failure alike, and only once the photo's bytes have been read or
      // given up.
      void native.clearCapturedPhotos();
    }
    // Setting files from a script fires no event, so listeners would not notice the photo without
    // this one.
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }

  return async (input: HTMLInputElement): Promise<void> => {
    if (capturing) return;
    capturing = true;
    // Released on failure too, or no later capture could start.
    await capture(input).finally(() => {
      capturing = false;
    });
  };
}

async function readCapturedPhoto(
  { fetch: send }: Pick<CameraDeps, 'fetch'>,
  webPath: string,
): Promise<File> {
  const { origin } = window.location;
  const url = parseUrl(webPath, origin);
  // A relative path is resolved against the page's origin; a missing one does not lead under the
  // photo path and throws.
  if (url?.origin !== origin || !url.pathname.startsWith(PHOTO_PATH)) {
    throw new Error('照片地址无效');
  }
  const response = await send(url.href);
  if (!response.ok) throw new Error('照片读取失败');
  return new File([await response.blob()], PHOTO_NAME, {
    lastModified: Date.now(),
    type: 'image/jpeg',
  });
}

function selectFile(input: HTMLInputElement, file: File): void {
  // An input takes only a FileList, which has no constructor; a DataTransfer supplies one.
  const transfer = new DataTransfer();
  transfer.items.add(file);
  input.files = transfer.files;
}
