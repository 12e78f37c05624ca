import { readApiBase } from '@/framework/runtime-config';

import { createCrmRequestClient } from './client/create-client';

export type { CrmRequestClient } from './client/create-client';
export { createCrmRequestClient } from './client/create-client';
export type { CrmRequestConfig } from './client/request-config';
export {
  CRM_CREATION_CONFIG,
  CRM_SILENT_CONFIG,
  CRM_TAKEOVER_CONFIG,
  mergeRequestConfig,
} from './client/request-config';

export const LOGIN_ROUTE_PATH = '/auth/login';

const apiBase = readApiBase();

/** The sales service and, with another base, every other one; failures are shown as a toast. */
export const requestClient = createCrmRequestClient(apiBase, { responseReturn: 'body' }, false);

/** The same for screens that show their failures themselves. */
export const panelRequestClient = createCrmRequestClient(
  apiBase,
  { responseReturn: 'body' },
  false,
  { showErrors: false },
);

/** The platform's user centre, on the page's own origin. */
export const platformRequestClient = createCrmRequestClient('', { responseReturn: 'data' }, true, {
  userCentre: true,
});

export const platformFileClient = createCrmRequestClient('', { responseReturn: 'body' }, false, {
  showErrors: false,
  userCentre: true,
});

export const projectRequestClient = createCrmRequestClient(
  '/crm-project',
  { responseReturn: 'body' },
  false,
);

export const hrRequestClient = createCrmRequestClient('/crm-hr', { responseReturn: 'body' }, false);
