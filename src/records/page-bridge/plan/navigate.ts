import { isNavigationFailure, NavigationFailureType } from 'vue-router';

import type { UiActionStep } from '@/api/agent/ui-actions';

import { navigateForAgent } from '../ui-epoch';
import { argsOf, executed, firstText } from './step';
import type { StepEnd } from './step';
import { waitForRouteSurfaces } from './waits';

export interface PlanRoutes {
  /** Whether the user may open a path. */
  canOpenRoute: (path: string) => boolean;
  /** Without the query. */
  currentRoutePath: () => string;
  /** Opens an address, its query included, and answers as the router does. */
  navigateTo: (target: string) => Promise<unknown>;
}

/** The user went elsewhere, closed the form or signed out: what the plan was made for is gone. */
export const MANUAL_CHANGE: StepEnd = {
  message: '执行期间用户手工切换了页面或账号，已取消后续操控动作。',
  status: 'CANCELLED_EPOCH_CHANGED',
  summary: '检测到手工页面切换，已安全终止当前自动操控。',
};

export async function navigateMenu(step: UiActionStep, routes: PlanRoutes): Promise<StepEnd> {
  const target = firstText(step.routePath, argsOf(step).routePath, step.targetRef);
  const path = target.replace(/\?.*/s, '').trim();
  if (!path.startsWith('/') || !routes.canOpenRoute(path)) {
    const named = target || '(空)';
    return {
      message: `当前账号无权访问菜单路径 ${named}`,
      status: 'REDLINE_BLOCKED',
      summary: `目标页面 ${named} 不在当前授权菜单范围内。`,
    };
  }

  let routePath = '';
  const failure = await navigateForAgent(async () => {
    const answer = await routes.navigateTo(target);
    routePath = routes.currentRoutePath();
    const isOpen =
      !isNavigationFailure(answer) || isNavigationFailure(answer, NavigationFailureType.duplicated);
    if (isOpen) await waitForRouteSurfaces(routePath);
    return isOpen ? undefined : answer;
  });
  if (isNavigationFailure(failure, NavigationFailureType.aborted)) {
    return {
      message: '当前页面保留未保存的输入，未前往目标页面。',
      status: 'BLOCKED_DIRTY_DRAFT',
      summary: `用户保留当前页面未保存的手工输入，未前往 ${target}。`,
    };
  }
  // The user went elsewhere meanwhile.
  if (failure) return MANUAL_CHANGE;
  return executed(`已导航至 ${target}`, { routePath });
}
