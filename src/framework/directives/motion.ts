import type { Directive } from 'vue';

/** `v-motion`: the element comes in with the short fade of menus and dialogs. */
export const motionDirective: Directive<HTMLElement> = {
  mounted(element) {
    element.classList.add('crm-appears');
    element.addEventListener('animationend', () => element.classList.remove('crm-appears'), {
      once: true,
    });
  },
};
