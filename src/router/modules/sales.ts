/*
 * Declares the sales area as data: one parent route whose children each give a name, an address, a
 * component and menu details. A component comes from `faces`, which is given an import function
 * for the page and, except for the reminders, another for a view from a `mobile` folder. The
 * reminders pass what `reminderInbox` makes from their own address. As the imports stand inside
 * functions, reading this list fetches no view. Names, addresses and folders are independent of
 * each other: `/sales/marketing` shows a view from `campaigns`, and `/sales/commercial` one from
 * `trade`.
 */
import type { CrmRoute } from '@/framework/types';

import { faces, reminderInbox } from '../faces';

/**
 * Child paths start with a slash, so vue-router takes them as whole addresses and the parent's
 * path is not put in front; changing `/sales` here moves no child. `preloadPage` compares such a
 * path literally with the wanted address, so a path with a parameter would not be found by it.
 * Names must stay unique, because vue-router drops an earlier route when another is added under
 * its name. The address of the reminders stands twice, as the path and as the argument of
 * `reminderInbox`, and both have to change together. The sign-ups carry `hideInMenu` and have no
 * icon.
 */
export const salesRoutes: CrmRoute[] = [
  {
    name: 'Sales',
    path: '/sales',
    meta: { title: '销售管理', icon: 'lucide:briefcase-business', order: 10 },
    children: [
      {
        name: 'SalesWorkbench',
        path: '/sales/workbench',
        component: faces(
          () => import('@/views/sales/workbench/SalesWorkbench.vue'),
          () => import('@/views/sales/workbench/mobile/WorkbenchTodosMobile.vue'),
        ),
        meta: { title: '销售工作台', icon: 'lucide:list-checks' },
      },
      {
        name: 'SalesLeads',
        path: '/sales/leads',
        component: faces(
          () => import('@/views/sales/leads/LeadsPage.vue'),
          () => import('@/views/sales/leads/mobile/LeadsMobile.vue'),
        ),
        meta: { title: '线索', icon: 'lucide:contact-round' },
      },
      {
        name: 'SalesMarketing',
        path: '/sales/marketing',
        component: faces(
          () => import('@/views/sales/campaigns/CampaignsPage.vue'),
          () => import('@/views/sales/campaigns/mobile/CampaignsMobile.vue'),
        ),
        meta: { title: '市场活动', icon: 'lucide:megaphone' },
      },
      {
        name: 'SalesMarketingSubmissions',
        path: '/sales/marketing-submissions',
        component: faces(
          () => import('@/views/sales/campaigns/SignUpsPage.vue'),
          () => import('@/views/sales/campaigns/mobile/SignUpsMobile.vue'),
        ),
        meta: { title: '活动留资', hideInMenu: true },
      },
      {
        name: 'SalesInbound',
        path: '/sales/inbound',
        component: faces(
          () => import('@/views/sales/acquisition/InboundPage.vue'),
          () => import('@/views/sales/acquisition/mobile/InboundMobile.vue'),
        ),
        meta: { title: '通用主动留资', icon: 'lucide:inbox' },
      },
      {
        name: 'SalesInboundSources',
        path: '/sales/inbound-sources',
        component: faces(
          () => import('@/views/sales/acquisition/SourcesPage.vue'),
          () => import('@/views/sales/acquisition/mobile/SourcesMobile.vue'),
        ),
        meta: { title: '留资接入管理', icon: 'lucide:plug', mobileDesktopSuggested: true },
      },
      {
        name: 'SalesLeadImports',
        path: '/sales/lead-imports',
        component: faces(
          () => import('@/views/sales/acquisition/ImportsPage.vue'),
          () => import('@/views/sales/acquisition/mobile/ImportsMobile.vue'),
        ),
        meta: { title: '线索导入', icon: 'lucide:upload', mobileDesktopSuggested: true },
      },
      {
        name: 'SalesCustomers',
        path: '/sales/customers',
        component: faces(
          () => import('@/views/sales/customers/CustomersPage.vue'),
          () => import('@/views/sales/customers/mobile/CustomersMobile.vue'),
        ),
        meta: { title: '客户', icon: 'lucide:building-2' },
      },
      {
        name: 'SalesCustomerOperations',
        path: '/sales/customer-operations',
        component: faces(
          () => import('@/views/sales/customer-operations/CustomerOperationsPage.vue'),
          () => import('@/views/sales/customer-operations/mobile/PoolMobile.vue'),
        ),
        meta: { title: '客户协作与公海', icon: 'lucide:users-round' },
      },
      {
        name: 'SalesContacts',
        path: '/sales/contacts',
        component: faces(
          () => import('@/views/sales/contacts/ContactsPage.vue'),
          () => import('@/views/sales/contacts/mobile/ContactsMobile.vue'),
        ),
        meta: { title: '联系人', icon: 'lucide:book-user' },
      },
      {
        name: 'SalesFollowUps',
        path: '/sales/follow-ups',
        component: faces(
          () => import('@/views/sales/follow-ups/FollowUpsPage.vue'),
          () => import('@/views/sales/follow-ups/mobile/FollowUpsMobile.vue'),
        ),
        meta: { title: '跟进动态', icon: 'lucide:messages-square' },
      },
      {
        name: 'SalesOpportunities',
        path: '/sales/opportunities',
        component: faces(
          () => import('@/views/sales/opportunities/OpportunitiesPage.vue'),
          () => import('@/views/sales/opportunities/mobile/OpportunitiesMobile.vue'),
        ),
        meta: { title: '商机', icon: 'lucide:funnel' },
      },
      {
        name: 'SalesCommercial',
        path: '/sales/commercial',
        component: faces(
          () => import('@/views/sales/trade/CommercialPage.vue'),
          () => import('@/views/sales/trade/mobile/TradeMobile.vue'),
        ),
        meta: { title: '产品与交易', icon: 'lucide:file-chart-column' },
      },
      {
        name: 'SalesInvoices',
        path: '/sales/invoices',
        component: faces(
          () => import('@/views/sales/trade/InvoicesPage.vue'),
          () => import('@/views/sales/trade/mobile/InvoicesMobile.vue'),
        ),
        meta: { title: '发票', icon: 'lucide:receipt', mobileDesktopSuggested: true },
      },
      {
        name: 'SalesVisits',
        path: '/sales/visits',
        component: faces(
          () => import('@/views/sales/trade/VisitsPage.vue'),
          () => import('@/views/sales/trade/mobile/VisitsMobile.vue'),
        ),
        meta: { title: '客户回访', icon: 'lucide:calendar-check', mobileDesktopSuggested: true },
      },
      {
        name: 'SalesReminders',
        path: '/sales/reminders',
        component: faces(
          () => import('@/views/office/reminders/SalesReminders.vue'),
          reminderInbox('/sales/reminders'),
        ),
        meta: { title: '我的提醒', icon: 'lucide:bell-ring' },
      },
    ],
  },
];
