import { everyPage, grant } from './pages';
import type { GatewayUser } from './types';

export const tenants = [
  { id: '1001', name: '澄海智能装备有限公司' },
  { id: '1002', name: '远岫医疗科技有限公司' },
] as const;

const [home, other] = tenants;

/** Pages of the sales staff; a page joins when it exists. */
const salesPages = [
  '/overview',
  '/sales/workbench',
  '/sales/leads',
  '/sales/marketing',
  '/sales/inbound',
  '/sales/lead-imports',
  '/sales/customers',
  '/sales/customer-operations',
  '/sales/contacts',
  '/sales/follow-ups',
  '/sales/opportunities',
  '/sales/commercial',
  '/sales/invoices',
  '/sales/visits',
  '/sales/reminders',
  '/agent/sales-intelligence',
  '/agent/new-media-growth',
  '/agent/approvals',
  '/agent/reports',
  '/office/calendar',
  '/office/calendar-sharing',
  '/office/business-nodes',
  '/office/business-schedule',
  '/office/visit-schedule',
  '/office/reminders',
  '/office/event-reminders',
  '/office/approvals',
  '/office/tasks',
  '/office/logs',
  '/office/announcements',
  '/office/directory',
  '/office/reports',
  '/projects/list',
  '/projects/tasks',
  '/bi/reports',
];
const channelPages = ['/channels/conversations', '/channels/accounts'];
const managerPages = [...salesPages, ...channelPages];
const adminPages = [
  ...managerPages,
  '/agent/operator-orchestration',
  '/sales/inbound-sources',
  '/office/definitions',
  '/settings/business',
];
const hrPages = [
  '/hr/employees',
  '/hr/recruitment',
  '/hr/attendance',
  '/hr/payroll',
  '/hr/performance',
  '/office/directory',
];

/** What every employee has: own records of HR, punching in, asking for leave. */
const ownHr = {
  '/hr/attendance': ['CRM_HR_PUNCH', 'CRM_HR_REQUEST'],
  '/hr/employees': [],
  '/hr/payroll': [],
  '/hr/performance': [],
};

/** What only managers do */
const leading = [
  'CRM_ANNOUNCEMENT_PUBLISH',
  'CRM_BI_TARGET_MANAGE',
  'CRM_NEW_MEDIA_APPROVE',
  'CRM_NEW_MEDIA_REVEAL',
  'CRM_REPORT_REVIEW',
];

const person = (
  id: string,
  username: string,
  name: string,
  rest: Partial<GatewayUser>,
): GatewayUser => ({
  dataScopes: ['SELF'],
  department: '华东销售一部',
  id,
  name,
  pages: {},
  roles: [{ code: 'sales', name: '销售' }],
  tenantId: home.id,
  username,
  ...rest,
});

/** The sample accounts. Services refer to a person by these keys, records by the ids. */
export const staff = {
  sales: person('2001', 'linruoxi', '林若溪', {
    pages: { ...grant(salesPages, leading), ...ownHr },
  }),
  /** Neither sees protected values in plain, exports anything, sets up channels nor changes new media. */
  colleague: person('2002', 'chensiyuan', '陈思远', {
    pages: {
      ...grant(
        [...salesPages, ...channelPages],
        [
          'CRM_BI_EXPORT',
          'CRM_CHANNEL_MANAGE',
          'CRM_LEAD_EXPORT',
          'CRM_NEW_MEDIA_WRITE',
          'CRM_SENSITIVE_READ',
          ...leading,
        ],
      ),
      ...ownHr,
    },
  }),
  manager: person('2003', 'hejingyi', '何静怡', {
    dataScopes: ['SELF', 'DEPT'],
    // Holds interviews, too
    pages: { ...grant(managerPages), ...ownHr, '/hr/recruitment': [] },
    roles: [{ code: 'sales_manager', name: '销售主管' }],
  }),
  tenantAdmin: person('2004', 'zhoumingzhe', '周明哲', {
    dataScopes: ['SELF', 'DEPT', 'TENANT'],
    department: '信息管理部',
    pages: { ...grant(adminPages), ...ownHr },
    roles: [{ code: 'tenant_admin', name: '企业管理员' }],
  }),
  platformAdmin: person('2005', 'pingtai', '平台管理员', {
    dataScopes: ['SELF'],
    department: '',
    roles: [{ code: 'CORVANE_SYSTEM_ADMIN', name: '平台系统管理员' }],
    tenantId: null,
  }),
  newcomer: person('2006', 'zhaoyifan', '赵一帆', {}),
  /** Sees every page, finished or not. */
  everything: person('2007', 'hanlinfeng', '韩临风', {
    dataScopes: ['SELF', 'DEPT', 'TENANT'],
    department: '总经理办公室',
    pages: grant(everyPage),
    roles: [
      { code: 'tenant_admin', name: '企业管理员' },
      { code: 'general_manager', name: '总经理' },
    ],
  }),
  /** Of the other tenant: nothing of the first one may reach this person. */
  stranger: person('3001', 'baijingxing', '白景行', {
    department: '渠道部',
    pages: grant(salesPages),
    tenantId: other.id,
  }),
  hrManager: person('2008', 'xuwenqing', '许文清', {
    dataScopes: ['SELF', 'DEPT', 'TENANT'],
    department: '人力资源部',
    pages: grant(hrPages),
    roles: [{ code: 'hr_manager', name: '人事主管' }],
  }),
  /** Keeps the records of HR, but sees no sensitive value. */
  hrClerk: person('2009', 'tangkeran', '唐可然', {
    dataScopes: ['SELF', 'DEPT', 'TENANT'],
    department: '人力资源部',
    pages: grant(hrPages, [
      'CRM_HR_EMPLOYEE_SENSITIVE',
      'CRM_HR_CANDIDATE_SENSITIVE',
      'CRM_HR_PAYROLL_SENSITIVE',
    ]),
    roles: [{ code: 'hr_specialist', name: '人事专员' }],
  }),
} as const satisfies Record<string, GatewayUser>;

export const people: readonly GatewayUser[] = Object.values(staff);
