import type { RouteRecordRaw } from 'vue-router';

import { seedId } from '../gateway/core/seed';
import type { Gateway } from '../gateway/core/types';
import { sourceBook } from '../gateway/services/acquisition/source-book';
import { campaignBook } from '../gateway/services/campaigns/campaign-book';
import { tradeBook } from '../gateway/services/trade/trade-book';
import { featureRoutes } from '../src/router/modules';
import { type Who, staff } from './fixtures';

export interface Address {
  path: string;
  /** Nobody is signed in yet. */
  who?: Who;
}

/** What a page has to be asked for, to have something to show */
const queries: Readonly<Record<string, string>> = {
  '/channels/conversations': `conversationId=${seedId('conversation', 0)}`,
  '/projects/tasks': `projectId=${seedId('project', 0)}`,
  '/sales/marketing-submissions': `campaignId=${seedId('campaign', 0)}`,
};

const areaOf = (path: string) => path.split('/')[1] ?? '';

/** The first words of all granted pages: `sales`, `office` … */
export const areas = () => [...new Set(pathsOf(featureRoutes).map(areaOf))];

/** Every page of an area in the route table, so that none is forgotten. */
export function grantedAddresses(gateway: Gateway, area: string): Address[] {
  const own = { ...queries, ...ownSources(gateway) };
  const paths = pathsOf(featureRoutes).filter((path) => areaOf(path) === area);
  return paths.map((path) => {
    const query = own[path];
    return { path: query ? `${path}?${query}` : path, who: whoSees(path) };
  });
}

/** Pages that need no grant; those that need no sign-in stand first. */
export function openAddresses(gateway: Gateway): Address[] {
  return [
    { path: '/auth/login' },
    { path: '/oauth/callback' },
    { path: '/about' },
    ...publishedForms(gateway).map((path) => ({ path })),
    { path: '/access/setup', who: 'newcomer' },
    { path: '/settings/business', who: 'sales' },
    { path: '/nowhere', who: 'sales' },
  ];
}

const pathsOf = (routes: readonly RouteRecordRaw[]): string[] =>
  routes.flatMap(({ children, component, path }) => [
    ...(component ? [path] : []),
    ...pathsOf(children ?? []),
  ]);

function whoSees(path: string): Who {
  if (path.startsWith('/hr/')) return 'hrManager';
  return path.endsWith('-schedule') ? 'sales' : 'tenantAdmin';
}

/** A contract that expires and a visit to come, of the sales person who gives them a time */
function ownSources(gateway: Gateway): Record<string, string> {
  const trade = gateway.part(tradeBook);
  const isOwn = ({ ownerUserId }: { ownerUserId: string }) => ownerUserId === staff.sales.id;
  const contract = trade.of('contracts').find(isOwn);
  const visit = trade.of('visits').find((entry) => isOwn(entry) && entry.status === 'PLANNED');
  if (!contract || !visit) throw new Error('No contract or no visit');
  contract.fields.endDate = '2026-12-29';
  visit.fields.plannedAt = '2026-12-29T02:00:00.000Z';
  return {
    '/office/business-schedule': `sourceType=CONTRACT_EXPIRING&sourceId=${contract.id}`,
    '/office/visit-schedule': `visitId=${visit.id}`,
  };
}

/** Open to anyone who has the link. */
function publishedForms(gateway: Gateway): string[] {
  const sources = gateway.part(sourceBook);
  const [source] = sources.ofTenant(staff.sales.tenantId);
  const [campaign] = gateway.part(campaignBook).ofTenant(staff.sales.tenantId);
  const form =
    source &&
    sources.publish(source, {
      consentNotice: '资料只用于核实需求并与您联系。',
      expiresAt: new Date(gateway.clock.now() + 60 * 60 * 1000).toISOString(),
      formCode: 'contact-us',
      noticeVersion: '1',
      title: '需求登记',
    });
  return [`/inbound/submit#${form?.publicToken}`, `/marketing/submit#${campaign?.publicToken}`];
}
