import type { CrmRoute } from '@/framework/types';

import { desktopWork, placeholder } from '../faces';

export const hrRoutes: CrmRoute[] = [
  {
    name: 'Hr',
    path: '/hr',
    meta: { title: '人事管理', icon: 'lucide:badge-check', order: 46 },
    children: [
      {
        name: 'HrEmployees',
        path: '/hr/employees',
        component: placeholder,
        meta: {
          title: '人事档案与任职',
          icon: 'lucide:contact-round',
          mobileDesktopSuggested: true,
        },
      },
      {
        name: 'HrRecruitment',
        path: '/hr/recruitment',
        component: placeholder,
        meta: { title: '招聘管理', icon: 'lucide:user-search', mobileDesktopSuggested: true },
      },
      {
        name: 'HrAttendance',
        path: '/hr/attendance',
        component: placeholder,
        meta: { title: '考勤与请假', icon: 'lucide:calendar-check', mobileDesktopSuggested: true },
      },
      {
        name: 'HrPayroll',
        path: '/hr/payroll',
        component: desktopWork('payroll', placeholder),
        meta: { title: '薪资与社保', icon: 'lucide:wallet', mobileDesktopSuggested: true },
      },
      {
        name: 'HrPerformance',
        path: '/hr/performance',
        component: placeholder,
        meta: {
          title: '员工绩效',
          icon: 'lucide:chart-no-axes-combined',
          mobileDesktopSuggested: true,
        },
      },
    ],
  },
];
