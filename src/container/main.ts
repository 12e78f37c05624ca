/*
 * Starts the container: it reads the settings, redirects the window's requests, then hands one
 * adapter and one fetch to the shell and the file bridge.
 */
import { installNativeFileBridge } from './bridge/file-bridge';
import { createNativeAdapter } from './bridge/native-adapter';
import { installNativeGatewayTransport } from './gateway-transport';
import { readNativeEnv } from './native-env';
import { startNativeShell } from './start-native-shell';

const env = readNativeEnv(import.meta.env);
// Before anything can send a request.
installNativeGatewayTransport(window, env.gatewayOrigin);
const native = createNativeAdapter(undefined, { allowLoopbackHttp: env.profile === 'trial' });
/**
 * Taken after the installation, so these calls are rewritten too.
 */
const send = window.fetch.bind(window);
const shell = startNativeShell({
  document,
  env,
  fetch: send,
  native,
  storage: localStorage,
  window,
});
installNativeFileBridge(window, { fetch: send, native, shell });
