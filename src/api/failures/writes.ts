import { readonly, ref } from 'vue';

const answered = ref(0);

/**
 * Counts the writes of this page that were answered, refused ones too: whatever was read before the
 * last of them may be outdated.
 */
export const answeredWrites = readonly(answered);

export function noteAnsweredWrite(): void {
  answered.value += 1;
}
