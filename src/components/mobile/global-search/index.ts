export { default as MobileGlobalSearch } from './MobileGlobalSearch.vue';
export { default as MobileHit } from './MobileHit.vue';
export type { MobileGlobalSearchController, MobileSearchGroup } from './search-controller';
