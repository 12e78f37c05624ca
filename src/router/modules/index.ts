import type { CrmRoute } from '@/framework/types';

import { accountRoutes } from './account';
import { agentRoutes } from './agent';
import { biRoutes } from './bi';
import { channelsRoutes } from './channels';
import { dashboardRoutes } from './dashboard';
import { hrRoutes } from './hr';
import { mobileRoutes } from './mobile';
import { officeRoutes } from './office';
import { projectsRoutes } from './projects';
import { salesRoutes } from './sales';
import { settingsRoutes } from './settings';

/** Every page that a grant can open. The order is that in which self-service pages are offered. */
export const featureRoutes: CrmRoute[] = [
  ...accountRoutes,
  ...agentRoutes,
  ...biRoutes,
  ...channelsRoutes,
  ...dashboardRoutes,
  ...hrRoutes,
  ...mobileRoutes,
  ...officeRoutes,
  ...projectsRoutes,
  ...salesRoutes,
  ...settingsRoutes,
];
