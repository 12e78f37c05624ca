/*
 * Groups the assistant pages under one parent route that has no component of its own. Each child
 * hands two loaders to faces, which asks for the layout when the router calls the loader, so one
 * address serves desktop and phone and only the chosen import runs.
 */
import type { CrmRoute } from '@/framework/types';

import { faces } from '../faces';

/**
 * Route names have to be unique across all modules, since vue-router replaces a route when another
 * of the same name is added. A name must also stay out of coreRouteNames: the access guard lets
 * such routes through without a grant check, and removeGrantedRoutes would leave them in the
 * router.
 */
export const agentRoutes: CrmRoute[] = [
  {
    name: 'Agent',
    path: '/agent',
    meta: { title: '经营助手', icon: 'lucide:sparkles', order: 30 },
    children: [
      {
        name: 'SalesIntelligence',
        path: '/agent/sales-intelligence',
        component: faces(
          () => import('@/views/agent/sales-intelligence/SalesIntelligence.vue'),
          () => import('@/views/agent/sales-intelligence/mobile/SalesIntelligenceMobile.vue'),
        ),
        meta: { title: '智能销售', icon: 'lucide:brain-circuit' },
      },
      {
        name: 'NewMediaGrowth',
        path: '/agent/new-media-growth',
        component: faces(
          () => import('@/views/agent/new-media/NewMediaGrowth.vue'),
          () => import('@/views/agent/new-media/mobile/NewMediaMobile.vue'),
        ),
        meta: { title: '新媒体获客专员', icon: 'lucide:megaphone' },
      },
      {
        name: 'AgentApprovals',
        path: '/agent/approvals',
        component: faces(
          () => import('@/views/agent/approvals/AgentApprovals.vue'),
          () => import('@/views/agent/approvals/mobile/AgentApprovalsMobile.vue'),
        ),
        meta: { title: '审批概览', icon: 'lucide:clipboard-list', mobileDesktopSuggested: true },
      },
      {
        name: 'AgentReports',
        path: '/agent/reports',
        component: faces(
          () => import('@/views/agent/reports/AgentReports.vue'),
          () => import('@/views/agent/reports/mobile/AgentReportsMobile.vue'),
        ),
        meta: { title: '销售报告', icon: 'lucide:notebook-pen', mobileDesktopSuggested: true },
      },
      {
        name: 'AgentOperatorOrchestration',
        path: '/agent/operator-orchestration',
        component: faces(
          () =>
            import('@/views/agent/operator-orchestration/VirtualOperatorOrchestrationPanel.vue'),
          () => import('@/views/agent/operator-orchestration/mobile/OperatorMobile.vue'),
        ),
        meta: { title: '虚拟运营专员编排', icon: 'lucide:workflow' },
      },
    ],
  },
];
