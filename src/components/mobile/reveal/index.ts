export { default as MobilePlaintextCountdown } from './MobilePlaintextCountdown.vue';
export { phoneTelLink } from './phone-tel-link';
export {
  PLAINTEXT_BACKGROUND_NOTICE,
  usePlaintextReveal,
  type PlaintextHideReason,
  type PlaintextReveal,
} from './plaintext-reveal';
