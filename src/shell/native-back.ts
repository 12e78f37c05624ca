import { onMounted, onUnmounted } from 'vue';

/** Sent by the container at a back press that no dialog and no sheet took. */
export const NATIVE_BACK_EVENT = 'corvane-native:back';

/** The page takes the phone's back button for itself as long as it is shown and `applies`. */
export function useNativeBack(step: () => void, applies = () => true): void {
  const claim = (event: Event) => {
    if (!applies()) return;
    event.preventDefault();
    step();
  };
  onMounted(() => window.addEventListener(NATIVE_BACK_EVENT, claim));
  onUnmounted(() => window.removeEventListener(NATIVE_BACK_EVENT, claim));
}
