import { ref, watch } from 'vue';
import type { Ref } from 'vue';

type CalendarView = 'list' | 'month';

export const VIEWS: readonly { label: string; value: CalendarView }[] = [
  { label: '月历', value: 'month' },
  { label: '列表', value: 'list' },
];

const KEY = 'crm-mobile-calendar-view';

/** The view chosen last, for as long as the session lasts. */
export function rememberedView(): Ref<CalendarView> {
  const view = ref<CalendarView>(readStored() === 'list' ? 'list' : 'month');
  watch(view, store);
  return view;
}

function readStored(): null | string {
  try {
    return sessionStorage.getItem(KEY);
  } catch {
    return null;
  }
}

function store(view: CalendarView) {
  try {
    sessionStorage.setItem(KEY, view);
  } catch {
    // Without storage it is the month again next time.
  }
}
