export { default as SalesTimeline } from './SalesTimeline.vue';
