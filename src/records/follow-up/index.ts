export { announceFollowUp } from './announce-follow-up';
export { default as FollowUpForm, type FollowUpFormResult } from './FollowUpForm.vue';
