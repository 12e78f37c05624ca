export { default as MobilePlaintextCountdown } from './MobilePlaintextCountdown.vue';
export { phoneTelLink } from './phone-tel-link';
export {
  PLAINTEXT_BACKGROUND_NOTICE,
  PLAINTEXT_HIDDEN_TEXT,
  PLAINTEXT_REVEAL_SECONDS,
  usePlaintextReveal,
  type PlaintextHideReason,
  type PlaintextReveal,
} from './plaintext-reveal';
