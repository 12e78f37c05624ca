export { default as AgendaMonth } from './AgendaMonth.vue';
export { default as AgendaRows } from './AgendaRows.vue';
export { eventStatusEntry, formatEventTimeRange, groupAgendaByDay } from './calendar-mobile';
