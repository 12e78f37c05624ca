import { inject, provide } from 'vue';
import type { Component, InjectionKey } from 'vue';

/** What draws forms and work surfaces where the page is that of a phone */
interface PhoneFace {
  /** In place of `FormFields` */
  fields: Component;
  /** In place of dialogs and drawers */
  page: Component;
}

const PHONE: InjectionKey<PhoneFace> = Symbol('phone face of the workbench');

export const providePhoneFace = (face: PhoneFace): void => provide(PHONE, face);

/**
 * The desktop's component, or on a phone the one that takes the same in its place.
 *
 *     const Drawer = byFace('page', CrmRecordDrawer);
 */
export function byFace<C extends Component>(part: keyof PhoneFace, desktop: C): C {
  return (inject(PHONE, undefined)?.[part] as C | undefined) ?? desktop;
}
