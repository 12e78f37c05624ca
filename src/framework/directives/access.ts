import type { Directive } from 'vue';

import { useAccessStore } from '../stores';

/** `v-access="'CRM_LEAD_WRITE'"`: takes the element away from users without one of the codes. */
export const accessDirective: Directive<HTMLElement, readonly string[] | string> = {
  mounted(element, { value }) {
    const codes = new Set(useAccessStore().accessCodes);
    if (![value].flat().some((code) => codes.has(code))) element.remove();
  },
};
