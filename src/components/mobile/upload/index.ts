export { default as MobileAttachmentPicker } from './MobileAttachmentPicker.vue';
export { default as MobileUploadQueue } from './MobileUploadQueue.vue';
export { createUploadQueue } from './upload-queue';
export type * from './upload-types';
