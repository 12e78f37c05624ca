/*
 * Drives the installed bridge through real links and inputs, with the native side and the sheets
 * replaced by recorders. Calls, sheet kinds and toasts all land in `calls` in the order they
 * happen, so one comparison checks a whole course of events; the Base64 parts go to `parts`. The
 * work runs on after a click, so the tests poll until the expected entry appears. Each test first
 * sets `permission`, `answers` or a method of `native`, then clicks.
 */
import { beforeEach, expect, it, vi } from 'vitest';

import type { PermissionAnswer } from '@/shell/native-controller';

import { DOWNLOAD_CHUNK_SIZE, safeFileName } from './download-bridge';
import { installNativeFileBridge } from './file-bridge';
import { FILE_BRIDGE_TOASTS } from './file-bridge-toasts';
import type { NativeAdapter } from './native-adapter';

const photo = '/_capacitor_file_/photo.jpg';

/** The bridge is installed once for each page, so its surroundings are set anew instead. */
let calls: string[];
/**
 * Kept apart from `calls`, which would otherwise hold half a megabyte of Base64 in a comparison.
 */
let parts: string[];
let permission: string;
let answers: PermissionAnswer[];
let native: Partial<NativeAdapter>;

const called =
  <Answer>(name: string, answer?: (...args: string[]) => Answer) =>
  async (...args: string[]) => {
    calls.push([name, ...args].join(' '));
    return answer?.(...args);
  };

beforeEach(() => {
  calls = [];
  parts = [];
  answers = [];
  permission = 'granted';
  native = {
    abortDownload: called('abort') as NativeAdapter['abortDownload'],
    appendDownload: async (_id, data) => void parts.push(data),
    beginDownload: called('begin', () => 'id') as NativeAdapter['beginDownload'],
    checkPermission: async () => permission,
    clearCapturedPhotos: called('clear photos') as NativeAdapter['clearCapturedPhotos'],
    finishDownload: called('finish', () => '') as NativeAdapter['finishDownload'],
    // Above 28, so saves ask for no permission unless a test lowers it.
    getInfo: async () => ({ sdkInt: 34 }),
    // Plays the user's return: the listener fires on the next timer turn, after the settings have
    // been asked to open.
    onResume: (listener) => {
      const timer = setTimeout(listener);
      return () => clearTimeout(timer);
    },
    openAppSettings: called('settings', () => true) as NativeAdapter['openAppSettings'],
    requestPermission: called('request', () => 'denied') as NativeAdapter['requestPermission'],
    takePhoto: async () => ({ status: 'ok', webPath: photo }),
  };
  // Takes effect only before the first test; later calls return false. The functions passed here
  // read the variables above when they run, so they still see each test's new values.
  installNativeFileBridge(window, {
    fetch: async (address) => {
      calls.push(`read ${new URL(String(address)).pathname}`);
      return new Response('jpeg');
    },
    native: new Proxy({} as NativeAdapter, {
      // Looks the method up at each use, so a test can replace one after the installation.
      get: (_target, name: keyof NativeAdapter) => native[name],
    }),
    shell: {
      askPermission: async (kind) => {
        calls.push(kind);
        // A sheet for which a test has prepared no answer counts as dismissed.
        return answers.shift() ?? 'dismiss';
      },
      showToast: (text) => void calls.push(text),
    },
  });
});

/**
 * Revokes the URL right after the click, as pages do, so the bridge must have taken hold of the
 * file by then.
 */
function download(file: Blob, name: string) {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  link.click();
  URL.revokeObjectURL(link.href);
}

it('saves files one after the other, each in parts', async () => {
  download(
    new Blob(['a'.repeat(DOWNLOAD_CHUNK_SIZE + 1)], { type: 'text/plain' }),
    '报价 v1.2.txt',
  );
  download(new Blob([]), '../../空.txt');
  // Three entries for each file: begin, finish and toast. The empty file appends nothing, yet is
  // saved.
  await expect.poll(() => calls).toHaveLength(6);
  expect(calls).toEqual([
    'begin 报价 v1.2.txt text/plain',
    'finish id',
    FILE_BRIDGE_TOASTS.saved,
    'begin ___.._空.txt ',
    'finish id',
    FILE_BRIDGE_TOASTS.saved,
  ]);
  expect(parts.map((part) => atob(part).length)).toEqual([DOWNLOAD_CHUNK_SIZE, 1]);
  // The backslash gives one underscore; the null character, the line break and the slash give the
  // other three.
  expect(safeFileName('a\\b\u0000\n/c')).toBe('a_b___c');
});

it('gives a failed save up and goes on with the next one', async () => {
  // The file has one byte, so the save gets as far as this call and has an id to abort.
  native.appendDownload = () => Promise.reject(new Error('disk full'));
  download(new Blob(['a']), 'a.txt');
  await expect.poll(() => calls).toContain(FILE_BRIDGE_TOASTS.saveFailed);
  // SDK 28 needs the storage permission. As its state is already 'denied', the guide skips the
  // explanation and shows the 'storage-denied' sheet, which is dismissed.
  native.getInfo = async () => ({ sdkInt: 28 });
  permission = 'denied';
  download(new Blob(['b']), 'b.txt');
  await expect.poll(() => calls).toContain(FILE_BRIDGE_TOASTS.storageDenied);
  expect(calls).toEqual([
    'begin a.txt ',
    'abort id',
    FILE_BRIDGE_TOASTS.saveFailed,
    'storage-denied',
    FILE_BRIDGE_TOASTS.storageDenied,
  ]);
});

function cameraInput() {
  const input = document.createElement('input');
  input.type = 'file';
  input.setAttribute('capture', 'environment');
  const changed = vi.fn();
  input.addEventListener('change', changed);
  return { changed, input };
}

// Two clicks in a row must lead to one photo, one reading and one `change` event.
it('hands a photo to the input as if it had been chosen', async () => {
  const { changed, input } = cameraInput();
  input.click();
  input.click();
  await expect.poll(() => changed).toHaveBeenCalledTimes(1);
  // The size is that of the body 'jpeg', four characters.
  expect(input.files?.[0]).toMatchObject({ size: 4, type: 'image/jpeg' });
  expect(calls).toEqual([`read ${photo}`, 'clear photos']);

  // An address on another host must end in the toast for an unreadable photo and leave the input
  // without a second `change`.
  native.takePhoto = async () => ({ status: 'ok', webPath: 'https://elsewhere.example/x.jpg' });
  input.click();
  await expect.poll(() => calls).toContain(FILE_BRIDGE_TOASTS.photoReadFailed);
  expect(changed).toHaveBeenCalledTimes(1);
});

it('explains the camera once, then leads to the settings', async () => {
  const { changed, input } = cameraInput();
  permission = 'prompt';
  // 'primary' accepts the explanation, the system request then answers 'denied', and 'dismiss'
  // closes the sheet that follows.
  answers = ['primary', 'dismiss'];
  input.click();
  await expect.poll(() => calls).toEqual(['camera-rationale', 'request camera', 'camera-denied']);

  // Lets the first attempt come to its end before the next click.
  await new Promise((resolve) => setTimeout(resolve));
  answers = ['primary'];
  // The permission changes while the settings are open, so only the guide's second check, after
  // the resume, can find it granted.
  native.openAppSettings = async () => {
    permission = 'granted';
    return true;
  };
  input.click();
  await expect.poll(() => changed).toHaveBeenCalled();
  // The guide remembers the refusal, so the second click goes straight to the 'camera-denied'
  // sheet although the state is still 'prompt'.
  expect(calls.filter((call) => call === 'camera-rationale')).toHaveLength(1);
});
