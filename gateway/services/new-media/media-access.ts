/** Who may use the workbench at all */
export const mediaPage = { pages: ['/agent/new-media-growth'] };
export const mediaWriters = { ...mediaPage, buttons: ['CRM_NEW_MEDIA_WRITE'] };
export const mediaApprovers = { ...mediaPage, buttons: ['CRM_NEW_MEDIA_APPROVE'] };
/** Either may revise a package; only the latter approve it. */
export const mediaReviewers = {
  ...mediaPage,
  buttons: ['CRM_NEW_MEDIA_WRITE', 'CRM_NEW_MEDIA_APPROVE'],
};
export const mediaRevealers = { ...mediaPage, buttons: ['CRM_NEW_MEDIA_REVEAL'] };

export const mediaRoot = '/crm-agent/v1/assistant/new-media';
