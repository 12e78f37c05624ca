/** The whole icon set: a chunk of its own, loaded only for a menu icon that the pages don't use. */
export { icons } from '@lucide/vue';
