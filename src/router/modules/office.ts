/*
 * Builds the office routes, whose pages get their component in several ways. Logs, announcements
 * and reports share one page for each layout through the content factory, and the two reminder
 * routes share a phone page through reminderInbox. Workflow definitions are desktop work, the two
 * schedule links use one component for both layouts, and the remaining pages pass their own pair
 * of loaders to faces.
 */
import { h } from 'vue';

import type { ContentRecordKind } from '@/api/office/office-content';
import type { CrmRoute } from '@/framework/types';

import { desktopWork, faces, reminderInbox } from '../faces';

/** What colleagues write to each other has one page for each layout, which is told the kind. */
const content = (kind: ContentRecordKind) =>
  faces(
    async () => {
      // Runs when the router loads the route, not when content is called, so building the route
      // table fetches no page.
      const { default: page } = await import('@/views/office/content/ContentRecords.vue');
      // The kind is fixed in the closure: content('LOG') yields a component that passes 'LOG' on
      // each render. Every kind gets its own component object, so going from logs to reports
      // mounts the page afresh instead of changing a prop on the one that is open.
      return { render: () => h(page, { kind }) };
    },
    async () => {
      // A separate import from the desktop's, so that a phone fetches just this page.
      const { default: page } =
        await import('@/views/office/content/mobile/ContentRecordsMobile.vue');
      // An object with a render function, as in faces.ts, since the router would call a bare
      // function as another loader.
      return { render: () => h(page, { kind }) };
    },
  );

/**
 * The argument of reminderInbox repeats the path of its route, as in '/office/reminders', and
 * nothing here derives one from the other: change both together. The kinds given to content also
 * appear in the queries of firstReads, for example kind=LOG under '/office/logs'.
 */
export const officeRoutes: CrmRoute[] = [
  {
    name: 'Office',
    path: '/office',
    meta: { title: '办公协作', icon: 'lucide:workflow', order: 40 },
    children: [
      {
        name: 'OfficeLogs',
        path: '/office/logs',
        component: content('LOG'),
        meta: { title: '工作日志', icon: 'lucide:notebook-pen' },
      },
      {
        name: 'OfficeAnnouncements',
        path: '/office/announcements',
        component: content('ANNOUNCEMENT'),
        meta: { title: '公告与通知', icon: 'lucide:megaphone' },
      },
      {
        name: 'OfficeDirectory',
        path: '/office/directory',
        component: faces(
          () => import('@/views/office/directory/DirectoryPage.vue'),
          () => import('@/views/office/directory/mobile/DirectoryMobile.vue'),
        ),
        meta: { title: '同事目录', icon: 'lucide:contact' },
      },
      {
        name: 'OfficeReports',
        path: '/office/reports',
        component: content('REPORT'),
        meta: { title: '员工报告', icon: 'lucide:notebook' },
      },
      {
        name: 'OfficeBusinessSchedule',
        path: '/office/business-schedule',
        // Without faces the same component loads in either layout, so this page has to cope with a
        // phone's width itself.
        component: () => import('@/views/office/schedules/BusinessSchedulePage.vue'),
        meta: { title: '业务日程关联', hideInMenu: true },
      },
      {
        name: 'OfficeVisitSchedule',
        path: '/office/visit-schedule',
        // Shares its component between the layouts too. It is hidden from the menu but remains a
        // route with an address of its own, so links can still lead to it.
        component: () => import('@/views/office/schedules/VisitSchedulePage.vue'),
        meta: { title: '拜访日程关联', hideInMenu: true },
      },
      {
        name: 'OfficeBusinessNodes',
        path: '/office/business-nodes',
        component: faces(
          () => import('@/views/office/business-nodes/BusinessNodesPage.vue'),
          () => import('@/views/office/business-nodes/mobile/BusinessNodesMobile.vue'),
        ),
        meta: { title: '业务日程节点', icon: 'lucide:calendar-range' },
      },
      {
        name: 'OfficeEventReminders',
        path: '/office/event-reminders',
        component: faces(
          () => import('@/views/office/reminders/OfficeEventReminders.vue'),
          reminderInbox('/office/event-reminders'),
        ),
        meta: { title: '日程提醒', icon: 'lucide:calendar-clock' },
      },
      {
        name: 'OfficeCalendarSharing',
        path: '/office/calendar-sharing',
        component: faces(
          () => import('@/views/office/calendar-sharing/CalendarSharingPage.vue'),
          () => import('@/views/office/calendar-sharing/mobile/CalendarSharingMobile.vue'),
        ),
        meta: { title: '日程共享', icon: 'lucide:users' },
      },
      {
        name: 'PersonalOfficeCalendar',
        path: '/office/calendar',
        component: faces(
          () => import('@/views/office/calendar/CalendarPage.vue'),
          () => import('@/views/office/calendar/mobile/CalendarMobile.vue'),
        ),
        meta: { title: '我的日程', icon: 'lucide:calendar-days' },
      },
      {
        name: 'PersonalOfficeReminders',
        path: '/office/reminders',
        component: faces(
          () => import('@/views/office/reminders/PersonalOfficeReminders.vue'),
          reminderInbox('/office/reminders'),
        ),
        meta: { title: '任务提醒', icon: 'lucide:bell-ring' },
      },
      {
        name: 'PersonalOfficeTasks',
        path: '/office/tasks',
        component: faces(
          () => import('@/views/office/tasks/TasksPage.vue'),
          () => import('@/views/office/tasks/mobile/TasksMobile.vue'),
        ),
        meta: { title: '我的任务', icon: 'lucide:list-checks' },
      },
      {
        name: 'OfficeDefinitions',
        path: '/office/definitions',
        component: desktopWork(
          'definitions',
          () => import('@/views/office/workflows/WorkflowsPage.vue'),
        ),
        meta: {
          title: '流程管理',
          icon: 'lucide:git-branch',
          authority: ['role_admin', 'admin', 'tenant_admin'],
          mobileDesktopSuggested: true,
        },
      },
      {
        name: 'OfficeApprovals',
        path: '/office/approvals',
        component: faces(
          () => import('@/views/office/approvals/ApprovalsPage.vue'),
          () => import('@/views/office/approvals/mobile/ApprovalsMobile.vue'),
        ),
        meta: { title: '申请与审批', icon: 'lucide:clipboard-check' },
      },
    ],
  },
];
