/*
 * Switches the page in and out of full screen, by the browser's own means or else by a class on
 * the root element. Both are kept as refs, and `active` is true when either holds. The native ref
 * is read back from the document after each request and change event, never assumed from a call.
 * Listeners are added on mounting and go with the scope.
 */
import { computed, onMounted, onScopeDispose, ref } from 'vue';

/** Engines before the standard name their own forms. */
type FullScreenDocument = Document & Record<string, unknown>;

const elementKeys = [
  'fullscreenElement',
  'webkitFullscreenElement',
  'mozFullScreenElement',
  'msFullscreenElement',
];
/**
 * The standard name stands first, since `callFirst` takes the first one that is a function.
 */
const enterKeys = [
  'requestFullscreen',
  'webkitRequestFullscreen',
  'mozRequestFullScreen',
  'msRequestFullscreen',
];
const leaveKeys = [
  'exitFullscreen',
  'webkitExitFullscreen',
  'mozCancelFullScreen',
  'msExitFullscreen',
];
const changeEvents = [
  'fullscreenchange',
  'webkitfullscreenchange',
  'mozfullscreenchange',
  'MSFullscreenChange',
];

/** Hides the sidebar and widens the page where the browser refuses real full screen. */
const fallbackClass = 'crm-viewport-fullscreen';

export function useFullScreen() {
  const native = ref(false);
  const fallback = ref(false);
  const active = computed(() => native.value || fallback.value);

  onMounted(() => {
    readNative();
    for (const name of changeEvents) document.addEventListener(name, onChange);
    document.addEventListener('keydown', onKey);
  });
  // The class sits on the root element, outside the component, so it would outlast it if not taken
  // off here.
  onScopeDispose(() => {
    for (const name of changeEvents) document.removeEventListener(name, onChange);
    document.removeEventListener('keydown', onKey);
    setFallback(false);
  });

  async function toggle() {
    await (active.value ? leave() : enter());
  }

  async function enter() {
    await callFirst(document.documentElement, enterKeys);
    readNative();
    if (!native.value) setFallback(true);
  }

  async function leave() {
    setFallback(false);
    // Asked only when the document really is in full screen; leaving the fallback needs no call.
    if (inFullScreen()) await callFirst(document, leaveKeys);
    readNative();
  }

  function onChange() {
    readNative();
    // An older form may return before the change is done, so `enter` has already set the fallback;
    // the late event takes it back.
    if (native.value) setFallback(false);
  }

  function onKey(event: KeyboardEvent) {
    // Escape ends native full screen by itself, but the fallback is only a class and needs this.
    if (event.key === 'Escape') setFallback(false);
  }

  function readNative() {
    native.value = inFullScreen();
  }

  function setFallback(on: boolean) {
    fallback.value = on;
    document.documentElement.classList.toggle(fallbackClass, on);
  }

  return { active, toggle };
}

function inFullScreen(): boolean {
  return elementKeys.some((key) => Boolean((document as FullScreenDocument)[key]));
}

/** Calls the first form that exists; a refusal shows in the state that is read afterwards. */
async function callFirst(target: object, keys: readonly string[]): Promise<void> {
  const host = target as Record<string, unknown>;
  const call = keys.map((key) => host[key]).find((form) => typeof form === 'function');
  try {
    await call?.call(target);
  } catch {
    // Refused: the caller sees it.
  }
}
