import { readonly } from 'vue';
import type { Ref } from 'vue';

import { phoneSized } from '@/framework/desktop/phone-sized';

/** Whether the window is so narrow that record pages take their one-column form. */
export function useNarrowWidth(): Readonly<Ref<boolean>> {
  return readonly(phoneSized);
}
