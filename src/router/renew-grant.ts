import type { Router } from 'vue-router';

import { forgetEarlyAnswers } from '@/api/client/early-answers';
import { CRM_TAKEOVER_CONFIG } from '@/api/request';
import { requestGrant } from '@/framework/access/accessible-routes';
import { navigationSnapshot } from '@/framework/access/navigation-grant';
import { allowedDestination } from '@/framework/access/palisk-routes';
import { holdsInput } from '@/framework/before-unload';
import { useAccessStore } from '@/framework/stores';

import { applyGrant } from './apply-grant';
import { coreRouteNames } from './core-routes';
import { fallbackLocationAt } from './fallback-route';

/**
 * Reads the grant again while its user works, and tells whether it changed. What is new opens at
 * once. What was withdrawn goes, though not before everything typed is saved or dropped.
 */
export async function renewGrant(router: Router): Promise<boolean> {
  const access = useAccessStore();
  const before = navigationSnapshot.value;
  const request = requestGrant(CRM_TAKEOVER_CONFIG);
  const grant = await request.answer;
  // Meanwhile somebody else may have signed in, whose grant is read by the next navigation.
  if (!access.isAccessChecked || navigationSnapshot.value !== before) return false;
  if (JSON.stringify(grant) === JSON.stringify(before)) return false;
  forgetEarlyAnswers();
  await applyGrant(router, { keepsRights: holdsInput, request });

  const page = router.currentRoute.value;
  const opens = allowedDestination(page.path, access.accessRoutes);
  if (page.name === 'FallbackForbidden' && opens) await router.replace(page.fullPath);
  else if (!opens && !coreRouteNames.has(String(page.name))) {
    await router.replace(fallbackLocationAt('FallbackForbidden', page));
  }
  return true;
}
