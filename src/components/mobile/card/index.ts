export { type CardAction, type CardField, type CardTag } from './card-types';
export { default as MobileRecordCard } from './MobileRecordCard.vue';
