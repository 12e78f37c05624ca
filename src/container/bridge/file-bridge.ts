/*
 * Replaces `click` on links and inputs, and the two object URL functions, of the given window.
 * Creating an object URL records its `Blob`, so that a later click on a download link can find the
 * file by `href` and pass it to the download bridge. A click on a file input with `capture` goes
 * to the camera bridge instead. Both bridges share one permission guide, and with it the memory of
 * refusals. Every other click reaches the original method.
 */
import { createCameraBridge } from './camera-bridge';
import type { CameraDeps } from './camera-bridge';
import { createDownloadBridge } from './download-bridge';
import { createPermissionGuide } from './permission-guide';

/**
 * `Symbol.for` gives the same symbol to every copy of this module, so a second copy also sees the
 * mark.
 */
const INSTALLED = Symbol.for('corvane-crm.native-file-bridge');

/**
 * A system web view saves no files from memory and offers no camera. Takes over both, where the
 * screens do them as in any browser: by the `click` of a download link and of a file input.
 */
export function installNativeFileBridge(
  target: Window & typeof globalThis,
  deps: Omit<CameraDeps, 'openFileChooser'>,
): boolean {
  // A second installation would wrap the replaced methods once more.
  if (INSTALLED in target) return false;
  const { HTMLAnchorElement: Anchor, HTMLInputElement: Input, URL: Address } = target;
  const clickLink = Anchor.prototype.click;
  const clickInput = Input.prototype.click;

  const guide = createPermissionGuide(deps);
  const save = createDownloadBridge(deps, guide);
  const capture = createCameraBridge({ ...deps, openFileChooser }, guide);

  const files = new Map<string, Blob>();
  const createObjectUrl = Address.createObjectURL.bind(Address);
  const revokeObjectUrl = Address.revokeObjectURL.bind(Address);
  Address.createObjectURL = (source) => {
    const url = createObjectUrl(source);
    // An object URL can also stand for a `MediaSource`, which has no bytes to save.
    if (source instanceof target.Blob) files.set(url, source);
    return url;
  };
  Address.revokeObjectURL = (url) => {
    files.delete(url);
    revokeObjectUrl(url);
  };

  Anchor.prototype.click = function click(this: HTMLAnchorElement) {
    // The `Blob` is looked up during the click, so the page may revoke the URL right afterwards
    // while the save still waits in the queue.
    const file = this.hasAttribute('download') ? files.get(this.href) : undefined;
    if (file) void save(file, this.download);
    else clickLink.call(this);
  };
  Input.prototype.click = function click(this: HTMLInputElement) {
    if (!this.disabled && asksForCamera(this)) void capture(this);
    else clickInput.call(this);
  };

  function openFileChooser(input: HTMLInputElement): void {
    const camera = input.getAttribute('capture') ?? '';
    // Without `capture` the original click opens the ordinary chooser. The attribute returns with
    // its old value afterwards, so the next click asks for the camera again.
    input.removeAttribute('capture');
    clickInput.call(input);
    input.setAttribute('capture', camera);
  }

  Object.defineProperty(target, INSTALLED, { value: true });
  return true;
}

function asksForCamera(input: HTMLInputElement): boolean {
  return input.type === 'file' && input.hasAttribute('capture');
}
