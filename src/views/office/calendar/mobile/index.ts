export { default as AgendaMonth } from './AgendaMonth.vue';
export { default as AgendaRows } from './AgendaRows.vue';
export {
  currentShanghaiMonth,
  eventStatusEntry,
  formatEventTimeRange,
  groupAgendaByDay,
  shanghaiMonthRange,
} from './calendar-mobile';
