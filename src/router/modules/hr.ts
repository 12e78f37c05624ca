/*
 * Builds the HR routes from two small loader factories, one for each layout. Calling a factory
 * only captures the domain; the import waits until the router calls the loader that faces or
 * desktopWork has wrapped.
 */
import { h } from 'vue';

import type { HrDomainKey } from '@/api/hr/record-kinds';
import type { CrmRoute } from '@/framework/types';
import type { HrMobileDomain } from '@/views/hr/mobile/hr-segments';

import { desktopWork, faces } from '../faces';

/** The areas share a page for each layout, which is told whose turn it is. */
const desktop = (domain: HrDomainKey) => async () => {
  // The import is shared by the areas, so the module is fetched once however many of them are
  // opened.
  const { default: page } = await import('@/views/hr/records/HrRecords.vue');
  // The result is a new component object for each load, so Vue remounts the page between two areas
  // and carries no state across.
  return { render: () => h(page, { domain }) };
};
/**
 * Takes its own domain type, which includes 'employees'; on the desktop that area has a separate
 * page.
 */
const phone = (domain: HrMobileDomain) => async () => {
  const { default: page } = await import('@/views/hr/mobile/HrReadonlyMobile.vue');
  return { render: () => h(page, { domain }) };
};

/**
 * Payroll is the one area without a phone loader: desktopWork shows the explanation there instead.
 */
export const hrRoutes: CrmRoute[] = [
  {
    name: 'Hr',
    path: '/hr',
    meta: { title: '人事管理', icon: 'lucide:badge-check', order: 46 },
    children: [
      {
        name: 'HrEmployees',
        path: '/hr/employees',
        component: faces(
          () => import('@/views/hr/employees/EmployeesPage.vue'),
          phone('employees'),
        ),
        meta: {
          title: '人事档案与任职',
          icon: 'lucide:contact-round',
          mobileDesktopSuggested: true,
        },
      },
      {
        name: 'HrRecruitment',
        path: '/hr/recruitment',
        component: faces(desktop('recruitment'), phone('recruitment')),
        meta: { title: '招聘管理', icon: 'lucide:user-search', mobileDesktopSuggested: true },
      },
      {
        name: 'HrAttendance',
        path: '/hr/attendance',
        component: faces(desktop('attendance'), phone('attendance')),
        meta: { title: '考勤与请假', icon: 'lucide:calendar-check', mobileDesktopSuggested: true },
      },
      {
        name: 'HrPayroll',
        path: '/hr/payroll',
        component: desktopWork('payroll', desktop('payroll')),
        meta: { title: '薪资与社保', icon: 'lucide:wallet', mobileDesktopSuggested: true },
      },
      {
        name: 'HrPerformance',
        path: '/hr/performance',
        component: faces(desktop('performance'), phone('performance')),
        meta: {
          title: '员工绩效',
          icon: 'lucide:chart-no-axes-combined',
          mobileDesktopSuggested: true,
        },
      },
    ],
  },
];
