import { reactive } from 'vue';

/** The dialogs of the frame that more than one place opens. */
export const frameDialogs = reactive({ lock: false, preferences: false });
