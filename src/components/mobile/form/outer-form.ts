/*
 * Hands a form's controller down to the fields below it through Vue's provide and inject, which
 * both have to be called during a component's setup.
 */
import { inject, provide } from 'vue';
import type { InjectionKey } from 'vue';

import type { MobileFormController } from './form-types';

const FORM_KEY: InjectionKey<MobileFormController> = Symbol('the form around a field');

export const provideForm = (form: MobileFormController): void => provide(FORM_KEY, form);

/** The form that a field stands in */
export function useOuterForm(): MobileFormController {
  const form = inject(FORM_KEY);
  if (!form) throw new Error('A field stands outside of its form');
  return form;
}
