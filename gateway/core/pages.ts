/**
 * Lists the pages of the menu in groups, each page with its title, icon and button codes, and
 * derives from that one table what users can be granted. At load the groups are flattened into a
 * catalogue by path; `grant` picks entries from it and returns an object from page path to button
 * codes, the form in which a user's `pages` are held. The rights checks read that object in two
 * ways: a path that is present opens the page, and the codes in its list allow the buttons. A page
 * or button has to be in the table before it can be granted.
 */
interface PageEntry {
  /**
   * May be empty: a page without buttons can still be granted and opened, because its path is what
   * counts.
   */
  buttons: string[];
  /** Comes with the menu of another page, and has none of its own. */
  hidden?: boolean;
  /**
   * The full icon name including the `lucide:` prefix, which `page` puts in front.
   */
  icon: string;
  title: string;
}

/**
 * A heading of the menu, not something to grant: its own path is not in the catalogue, so
 * `grant(['/sales'])` throws.
 */
interface PageGroup {
  /**
   * Written out with its prefix in the table, as groups do not go through `page`.
   */
  icon: string;
  /**
   * Keys are whole paths, not relative to the path of the group. They must be unique over all
   * groups, since the catalogue merges them and a later entry would replace an earlier one.
   */
  pages: Record<string, PageEntry>;
  /**
   * The pages of a group start with it, except '/overview', which stands under '/dashboard'.
   */
  path: string;
  title: string;
}

/**
 * Shortens the table: icon names are given without prefix, and all further arguments are button
 * codes. `page('线索导入', 'upload', 'CRM_LEAD_IMPORT')` gets the icon 'lucide:upload' and one button.
 * It leaves `hidden` unset, so the hidden pages spread its result and add the flag.
 */
const page = (title: string, icon: string, ...buttons: string[]): PageEntry => ({
  buttons,
  icon: `lucide:${icon}`,
  title,
});

/**
 * Shared by the two customer pages and '/agent/sales-intelligence', so a code added here can be
 * granted on all three. The leads page names its one draft code itself and is not affected.
 */
const followUpDrafts = ['CRM_AI_CUSTOMER_SUMMARY', 'CRM_AI_FOLLOWUP_DRAFT'];

/** Every page that a grant can hold, with the buttons that can be granted on it. */
export const pageGroups: PageGroup[] = [
  {
    title: '经营总览',
    icon: 'lucide:layout-dashboard',
    path: '/dashboard',
    pages: { '/overview': page('今日经营', 'area-chart', 'CRM_AI_HELP') },
  },
  {
    title: '销售管理',
    icon: 'lucide:briefcase-business',
    path: '/sales',
    pages: {
      '/sales/workbench': page('销售工作台', 'list-checks'),
      '/sales/leads': page(
        '线索',
        'contact-round',
        'CRM_LEAD_WRITE',
        'CRM_LEAD_EXPORT',
        'CRM_SENSITIVE_READ',
        'CRM_AI_FOLLOWUP_DRAFT',
      ),
      '/sales/marketing': page('市场活动', 'megaphone', 'CRM_MARKETING_MANAGE'),
      '/sales/inbound': page(
        '通用主动留资',
        'inbox',
        'CRM_INBOUND_MANAGE',
        'CRM_AI_LEAD_INTAKE_ANALYSIS',
      ),
      '/sales/inbound-sources': page(
        '留资接入管理',
        'plug',
        'CRM_INBOUND_MANAGE',
        'CRM_AI_LEAD_INTAKE_ANALYSIS',
      ),
      '/sales/lead-imports': page('线索导入', 'upload', 'CRM_LEAD_IMPORT'),
      '/sales/customers': page(
        '客户',
        'building-2',
        'CRM_CUSTOMER_CREATE',
        'CRM_CUSTOMER_WRITE',
        'CRM_SENSITIVE_READ',
        ...followUpDrafts,
      ),
      '/sales/customer-operations': page(
        '客户协作与公海',
        'users-round',
        'CRM_CUSTOMER_WRITE',
        'CRM_SENSITIVE_READ',
        ...followUpDrafts,
      ),
      '/sales/contacts': page('联系人', 'book-user', 'CRM_CONTACT_WRITE', 'CRM_SENSITIVE_READ'),
      '/sales/follow-ups': page('跟进动态', 'messages-square', 'CRM_FOLLOWUP_WRITE'),
      '/sales/opportunities': page(
        '商机',
        'funnel',
        'CRM_OPPORTUNITY_WRITE',
        'CRM_SENSITIVE_READ',
        'CRM_AI_OPPORTUNITY_REVIEW',
      ),
      '/sales/commercial': page(
        '产品与交易',
        'file-chart-column',
        'CRM_TRADE_WRITE',
        'CRM_SENSITIVE_READ',
      ),
      '/sales/invoices': page('发票', 'receipt', 'CRM_INVOICE_WRITE', 'CRM_SENSITIVE_READ'),
      '/sales/visits': page('客户回访', 'calendar-check', 'CRM_VISIT_WRITE'),
      '/sales/reminders': page('我的提醒', 'bell-ring', 'CRM_REMINDER_ACK'),
    },
  },
  {
    title: '客户沟通',
    icon: 'lucide:radio',
    path: '/channels',
    pages: {
      '/channels/conversations': page(
        '渠道沟通台',
        'messages-square',
        'CRM_CHANNEL_MANAGE',
        'CRM_AI_CONVERSATION_REPLY',
        'CRM_AI_CONSULTATION_ANSWER',
      ),
      '/channels/accounts': page('渠道设置', 'settings', 'CRM_CHANNEL_MANAGE'),
    },
  },
  {
    title: '经营助手',
    icon: 'lucide:sparkles',
    path: '/agent',
    pages: {
      '/agent/sales-intelligence': page('智能销售', 'brain-circuit', ...followUpDrafts),
      '/agent/new-media-growth': page(
        '新媒体获客专员',
        'megaphone',
        'CRM_NEW_MEDIA_WRITE',
        'CRM_NEW_MEDIA_APPROVE',
        'CRM_NEW_MEDIA_REVEAL',
      ),
      '/agent/approvals': page('审批概览', 'clipboard-list', 'CRM_AI_APPROVAL_EXPLANATION'),
      '/agent/reports': page('销售报告', 'notebook-pen', 'CRM_AI_REPORT_EXPLANATION'),
      '/agent/operator-orchestration': page('虚拟运营专员编排', 'workflow'),
    },
  },
  {
    title: '办公协作',
    icon: 'lucide:workflow',
    path: '/office',
    pages: {
      '/office/approvals': page(
        '申请与审批',
        'clipboard-check',
        'CRM_WORKFLOW_SUBMIT',
        'CRM_WORKFLOW_DECIDE',
      ),
      '/office/tasks': page('我的任务', 'list-checks', 'CRM_OFFICE_TASK_WRITE'),
      '/office/calendar': page('我的日程', 'calendar-days', 'CRM_CALENDAR_WRITE'),
      '/office/calendar-sharing': page('日程共享', 'users', 'CRM_CALENDAR_WRITE'),
      '/office/business-nodes': page('业务日程节点', 'calendar-range'),
      '/office/business-schedule': {
        ...page('业务日程关联', 'calendar-range', 'CRM_CALENDAR_WRITE'),
        hidden: true,
      },
      '/office/visit-schedule': {
        ...page('拜访日程关联', 'calendar-check', 'CRM_CALENDAR_WRITE'),
        hidden: true,
      },
      '/office/reminders': page('任务提醒', 'bell-ring', 'CRM_REMINDER_ACK'),
      '/office/event-reminders': page('日程提醒', 'calendar-clock', 'CRM_REMINDER_ACK'),
      '/office/definitions': page('流程管理', 'git-branch', 'CRM_WORKFLOW_MANAGE'),
      '/office/logs': page('工作日志', 'notebook-pen', 'CRM_WORKLOG_WRITE'),
      '/office/announcements': page('公告与通知', 'megaphone', 'CRM_ANNOUNCEMENT_PUBLISH'),
      '/office/directory': page('同事目录', 'contact', 'CRM_DIRECTORY_FOLLOW'),
      '/office/reports': page('员工报告', 'notebook', 'CRM_REPORT_WRITE', 'CRM_REPORT_REVIEW'),
    },
  },
  {
    title: '项目协作',
    icon: 'lucide:folder-kanban',
    path: '/projects',
    pages: {
      '/projects/list': page(
        '项目',
        'folders',
        'CRM_PROJECT_CREATE',
        'CRM_PROJECT_MANAGE',
        'CRM_PROJECT_LIFECYCLE',
      ),
      '/projects/tasks': page(
        '项目任务',
        'kanban',
        'CRM_PROJECT_TASK_WRITE',
        'CRM_PROJECT_COMMENT',
        'CRM_PROJECT_ATTACHMENT_WRITE',
        'CRM_PROJECT_REMINDER',
      ),
    },
  },
  {
    title: '人事管理',
    icon: 'lucide:badge-check',
    path: '/hr',
    pages: {
      '/hr/employees': page(
        '人事档案与任职',
        'contact-round',
        'CRM_HR_EMPLOYEE_MANAGE',
        'CRM_HR_EMPLOYMENT_REVIEW',
        'CRM_HR_EMPLOYEE_SENSITIVE',
        'CRM_HR_EMPLOYEE_BIND_ACCOUNT',
      ),
      '/hr/recruitment': page(
        '招聘管理',
        'user-search',
        'CRM_HR_RECRUITMENT_MANAGE',
        'CRM_HR_CANDIDATE_SENSITIVE',
      ),
      '/hr/attendance': page(
        '考勤与请假',
        'calendar-check',
        'CRM_HR_PUNCH',
        'CRM_HR_REQUEST',
        'CRM_HR_SHIFT_MANAGE',
        'CRM_HR_ATTENDANCE_MANAGE',
        'CRM_HR_ATTENDANCE_REVIEW',
        'CRM_HR_ATTENDANCE_IMPORT',
      ),
      '/hr/payroll': page(
        '薪资与社保',
        'wallet',
        'CRM_HR_PAYROLL_MANAGE',
        'CRM_HR_PAYROLL_REVIEW',
        'CRM_HR_PAYROLL_SENSITIVE',
      ),
      '/hr/performance': page(
        '员工绩效',
        'chart-no-axes-combined',
        'CRM_HR_PERFORMANCE_MANAGE',
        'CRM_HR_PERFORMANCE_REVIEW',
      ),
    },
  },
  {
    title: '经营分析',
    icon: 'lucide:chart-no-axes-combined',
    path: '/bi',
    pages: {
      '/bi/reports': page(
        '经营驾驶舱',
        'chart-column',
        'CRM_BI_READ',
        'CRM_BI_EXPORT',
        'CRM_BI_TARGET_MANAGE',
      ),
    },
  },
  {
    title: '系统设置',
    icon: 'lucide:settings',
    path: '/settings',
    pages: {
      '/settings/business': page(
        '租户业务配置',
        'sliders-horizontal',
        'CRM_CONFIG_MANAGE',
        'CRM_CONFIG_PUBLISH',
      ),
    },
  },
];

/**
 * Merged into a fresh object, so the groups stay as they are. Hidden pages are included and can be
 * granted like the others. It is filled while the module loads and therefore has to stand below
 * `pageGroups`.
 */
const catalogue = Object.assign({}, ...pageGroups.map(({ pages }) => pages)) as Record<
  string,
  PageEntry
>;

/** The pages with all their buttons, less those refused. */
export function grant(paths: readonly string[], without: readonly string[] = []) {
  // Filtering makes a new list for each grant, so changing the buttons of one user reaches neither
  // the table nor another user.
  const buttonsOf = (path: string) => {
    const entry = catalogue[path];
    // A mistyped path stops here at once; without this it would fail on reading `buttons`, with no
    // word of which page was meant.
    if (!entry) throw new Error(`No page ${path} to grant`);
    // A refused code is taken off every page of the grant. With '/sales/leads' and
    // '/sales/contacts' less 'CRM_SENSITIVE_READ', leads keeps three of its four buttons and
    // contacts keeps 'CRM_CONTACT_WRITE'. A code that none of the pages has changes nothing.
    return entry.buttons.filter((code) => !without.includes(code));
  };
  // A page stays in the result even if all its buttons were refused, so it can be opened but
  // nothing on it pressed. No paths give an empty object, and a path named twice gives one entry.
  return Object.fromEntries(paths.map((path) => [path, buttonsOf(path)]));
}

/**
 * In the order of the table, hidden pages included, so a test that goes through this list also
 * meets pages that have no menu entry.
 */
export const everyPage = Object.keys(catalogue);
