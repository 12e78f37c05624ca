/**
 * For `v-memo`: what floats keeps its look while it closes, though the record that it showed is
 * gone by then.
 */
export function useLastLook(open: () => boolean): () => unknown[] {
  let look: unknown[] = [];
  return () => {
    if (open()) look = [{}];
    return look;
  };
}
