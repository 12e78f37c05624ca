// @ts-check
/**
 * Plays the native side of the Android container in a page: everything that the page calls through
 * the bridge is written to `nativeSide.log` and answered from `nativeSide.answers`, and
 * `nativeSide.emit` sends the page an event. `nativeSide.back()` is the phone's back button.
 *
 * An answer is a value, an error to fail with, or a function of the call's options.
 */
(() => {
  const page = /** @type {any} */ (globalThis);
  if (page.nativeSide) return;

  /** @type {{ call: string, options: any }[]} */
  const log = [];
  /** @type {Map<string, { event: string, listener: (data: unknown) => void }>} */
  const listeners = new Map();
  /** @type {Record<string, { data: string[], mimeType: string, name: string }>} */
  const files = {};
  const permissions = { camera: 'prompt', storage: 'prompt' };

  /** @type {Record<string, unknown>} */
  const answers = {
    'App.exitApp': leave,
    'Browser.open': (/** @type {any} */ { url }) => void page.open(url, '_blank', 'noopener'),
    'CorvaneShell.abortDownload': (/** @type {any} */ { id }) => void delete files[id],
    'CorvaneShell.appendDownload': (/** @type {any} */ { data, id }) =>
      void files[id]?.data.push(data),
    'CorvaneShell.beginDownload': (/** @type {any} */ { mimeType, name }) => {
      const id = `save-${Object.keys(files).length + 1}`;
      files[id] = { data: [], mimeType, name };
      return { id };
    },
    'CorvaneShell.checkPermissions': () => ({ ...permissions }),
    'CorvaneShell.clearCapturedPhotos': undefined,
    'CorvaneShell.clearWebData': { cleared: true },
    'CorvaneShell.downloadAndInstallApk': installPackage,
    'CorvaneShell.exitApp': leave,
    'CorvaneShell.finishDownload': (/** @type {any} */ { id }) => ({ name: files[id]?.name }),
    'CorvaneShell.getInfo': {
      androidRelease: '14',
      sdkInt: 34,
      webViewVersion: '120.0.6099.230',
    },
    'CorvaneShell.openAppSettings': { opened: true },
    'CorvaneShell.openExternal': undefined,
    'CorvaneShell.openNetworkSettings': { opened: true },
    'CorvaneShell.requestPermissions': (/** @type {any} */ asked) => {
      for (const name of asked.permissions) Object.assign(permissions, { [name]: 'granted' });
      return { ...permissions };
    },
    'CorvaneShell.setAppearance': undefined,
    'CorvaneShell.startupPhase': undefined,
    'CorvaneShell.takePhoto': { status: 'ok', webPath: '/_capacitor_file_/photo.png' },
    'Network.getStatus': { connected: true, connectionType: 'wifi' },
    'StatusBar.setStyle': undefined,
  };

  function leave() {
    document.documentElement.style.display = 'none';
  }

  async function installPackage(/** @type {any} */ { size }) {
    for (const percent of [10, 40, 70, 100]) {
      await new Promise((resolve) => setTimeout(resolve, 400));
      const receivedBytes = (size * percent) / 100;
      const phase = percent < 100 ? 'downloading' : 'verifying';
      emit('CorvaneShell.apkUpdateProgress', { percent, phase, receivedBytes, totalBytes: size });
    }
    return { status: 'installing' };
  }

  /** Sends an event such as `App.resume` to the page. */
  function emit(/** @type {string} */ event, /** @type {unknown} */ data = null) {
    for (const { event: heard, listener } of [...listeners.values()]) {
      if (heard === event) listener(data);
    }
  }

  async function answer(/** @type {string} */ call, /** @type {any} */ options) {
    log.push({ call, options });
    const given = answers[call];
    const value = await (typeof given === 'function' ? given(options ?? {}) : given);
    if (value instanceof Error) throw value;
    return value ?? {};
  }

  const plugins = new Set(Object.keys(answers).map((call) => call.split('.')[0]));
  const methodsOf = (/** @type {string | undefined} */ plugin) =>
    Object.keys(answers)
      .filter((call) => call.startsWith(`${plugin}.`))
      .map((call) => ({ name: call.split('.')[1], rtype: 'promise' }));

  // The file inputs of a phone know the camera; those of a computer may not.
  if (!('capture' in HTMLInputElement.prototype)) {
    Object.defineProperty(HTMLInputElement.prototype, 'capture', {
      get() {
        return this.getAttribute('capture') ?? '';
      },
      set(camera) {
        this.setAttribute('capture', camera);
      },
    });
  }

  // How the bridge's library finds a native side.
  page.androidBridge = {};
  page.Capacitor = {
    PluginHeaders: [...plugins].map((name) => ({
      name,
      methods: [
        ...methodsOf(name),
        { name: 'addListener' },
        { name: 'removeListener', rtype: 'promise' },
      ],
    })),
    nativeCallback(
      /** @type {string} */ plugin,
      /** @type {string} */ _method,
      /** @type {{ eventName: string }} */ { eventName },
      /** @type {(data: unknown) => void} */ listener,
    ) {
      const id = String(listeners.size + 1 + Math.random());
      listeners.set(id, { event: `${plugin}.${eventName}`, listener });
      return id;
    },
    async nativePromise(
      /** @type {string} */ plugin,
      /** @type {string} */ method,
      /** @type {any} */ options,
    ) {
      if (method !== 'removeListener') return answer(`${plugin}.${method}`, options);
      listeners.delete(options.callbackId);
      return undefined;
    },
  };
  page.nativeSide = {
    answers,
    back: () => emit('App.backButton', { canGoBack: true }),
    emit,
    files,
    log,
  };
})();
