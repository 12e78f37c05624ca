/** Addresses that belong to the services; every other one is the page's own. */
export const servicePath =
  '^/(_app\\.config$|admin/|app/|auth/(oauth2|token)/|palisk-auth/|foundation/|foundation-api/|job/|crm-[a-z-]+/)';
