import { readonly, ref } from 'vue';

const changes = ref(0);

/** Counts the customers that changed hands here: lists of other pages are kept and must follow. */
export const ownerChanges = readonly(changes);

export function noteOwnerChange(): void {
  changes.value += 1;
}
