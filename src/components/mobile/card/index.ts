export {
  CARD_BATCH_KEY,
  type CardAction,
  type CardBatchLink,
  type CardField,
  type CardTag,
} from './card-types';
export { default as MobileRecordCard } from './MobileRecordCard.vue';
