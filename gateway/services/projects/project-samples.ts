/*
 * Holds the sample projects as plain data, with the types that they are written in. Nothing in
 * them is absolute: days count from today, people are keys of staff, and prerequisites are places
 * in the task list. project-seed.ts turns these into dates, user ids and task ids when it builds
 * the stored projects. The samples cover every project status, and several tasks differ in status,
 * due day and prerequisites so that the rules have something to act on.
 */
import type {
  ProjectTaskPriority,
  ProjectTaskStatus,
} from '../../../src/api/projects/project-tasks';
import type { ProjectRole, ProjectStatus } from '../../../src/api/projects/projects';
import type { staff } from '../../core/people';

type Who = keyof typeof staff;

/**
 * The follow-up steps in project-seed.ts use this shape too, but without who, because the owner of
 * the sales record gets those tasks.
 */
export interface TaskSample {
  /** Places of the tasks in the list that have to be done before */
  after?: readonly number[];
  /**
   * Oldest first: the seed dates them 20 hours apart, so of two comments the first is 40 hours old
   * and the second 20.
   */
  comments?: readonly (readonly [Who, string])[];
  description?: string;
  /** In days from today, at an hour of the day */
  due?: readonly [number, number];
  /**
   * Names only; the seed makes a short text from the name and the task's title as the content.
   */
  files?: readonly string[];
  /** Given when it was completed */
  note?: string;
  priority?: ProjectTaskPriority;
  /**
   * Samples do not pass through checkedTask, so its rules have to be kept by hand here: whole
   * hours from 0 to 720, and a due day whenever it is above 0.
   */
  reminderHours?: number;
  status?: ProjectTaskStatus;
  title: string;
  /**
   * Should be one of the project's members and no VIEWER, as checkedTask would demand of a task
   * that is sent.
   */
  who: Who;
}

/**
 * Without days the project is stored with null for both its dates.
 */
export interface ProjectSample {
  /** First and last day, in days from today */
  days?: readonly [number, number];
  description: string;
  /**
   * One of them has to be OWNER, whom the seed records as the creator of the project.
   */
  members: Partial<Record<Who, ProjectRole>>;
  name: string;
  status: ProjectStatus;
  /**
   * Given for the ARCHIVED and TRASHED samples, the two statuses in which RESTORE is the only step
   * of an owner.
   */
  statusBefore?: ProjectStatus;
  tasks: readonly TaskSample[];
}

/**
 * Places in this list and in each task list become part of the seeded ids, so append rather than
 * insert to keep the existing ids. A project has room for 20 tasks before its task numbers run
 * into those of the next one.
 */
export const PROJECT_SAMPLES: readonly ProjectSample[] = [
  {
    days: [-46, 75],
    description:
      '为南沙港二号库改造智能仓储：穿梭车、货架与仓储控制系统一并交付，不停产切换，明年三月试运行。',
    members: {
      colleague: 'MEMBER',
      everything: 'OWNER',
      manager: 'MANAGER',
      newcomer: 'VIEWER',
      sales: 'MEMBER',
      tenantAdmin: 'MEMBER',
    },
    name: '南沙港智能仓储改造',
    status: 'ACTIVE',
    tasks: [
      {
        due: [-14, 18],
        files: ['地面平整度复核记录.txt'],
        note: '平整度在 3 mm 以内，可以直接安装。',
        priority: 'HIGH',
        status: 'DONE',
        title: '现场勘测与地面平整度复核',
        who: 'sales',
      },
      {
        after: [0],
        due: [-7, 18],
        note: '评审通过，配电柜增加一路备用。',
        status: 'DONE',
        title: '充电桩配电方案评审',
        who: 'tenantAdmin',
      },
      {
        after: [0],
        comments: [
          ['manager', '到货当天请质量部一起开箱，外包装有破损先拍照再签收。'],
          ['sales', '已约好质量部，周二上午九点。'],
        ],
        description: '按装箱单逐台核对编号、电池舱与导轮，通电自检后出具验收单。',
        due: [4, 18],
        files: ['装箱清单.csv'],
        priority: 'URGENT',
        reminderHours: 120,
        status: 'DOING',
        title: '四向穿梭车首批 12 台到货验收',
        who: 'sales',
      },
      {
        after: [0, 1],
        due: [7, 18],
        priority: 'HIGH',
        reminderHours: 24,
        status: 'DOING',
        title: '仓储控制系统与客户 ERP 接口联调',
        who: 'colleague',
      },
      {
        due: [8, 17],
        reminderHours: 24,
        status: 'DOING',
        title: '货架承重第三方检测报告',
        who: 'manager',
      },
      {
        after: [1, 2],
        due: [21, 18],
        priority: 'HIGH',
        title: '穿梭车电池舱温控改型',
        who: 'tenantAdmin',
      },
      { after: [3], due: [25, 18], title: '港口堆场网络割接演练', who: 'colleague' },
      { due: [33, 12], priority: 'LOW', title: '编写操作员培训手册', who: 'sales' },
      { status: 'TRASHED', title: '租用临时叉车', who: 'manager' },
    ],
  },
  {
    days: [13, 60],
    description: '整理明年上半年的行业展会，确定展位、样机和值守人员。',
    members: { colleague: 'MEMBER', manager: 'OWNER', sales: 'MANAGER' },
    name: '明年上半年展会筹备',
    status: 'PLANNING',
    tasks: [
      { due: [-1, 18], reminderHours: 24, title: '收集各展会的展位报价', who: 'sales' },
      { after: [0], due: [12, 18], title: '确定样机与运输方案', who: 'colleague' },
    ],
  },
  {
    days: [-60, 30],
    description: '等待客户确认新厂房交付日期后继续。',
    members: { colleague: 'VIEWER', sales: 'OWNER', tenantAdmin: 'MEMBER' },
    name: '云杉精密新厂房测量室搬迁',
    status: 'ON_HOLD',
    tasks: [{ due: [20, 18], title: '复测新厂房温湿度', who: 'tenantAdmin' }],
  },
  {
    days: [-120, -20],
    description: '统一各区域的报价模板与审批口径。',
    members: { colleague: 'MEMBER', manager: 'OWNER', sales: 'MEMBER' },
    name: '报价模板统一',
    status: 'COMPLETED',
    tasks: [
      { note: '模板已发布到共享目录。', status: 'DONE', title: '汇总各区域现用模板', who: 'sales' },
    ],
  },
  {
    days: [-300, -200],
    description: '旧系统客户资料迁移，资料留存备查。',
    members: { manager: 'MEMBER', sales: 'MEMBER', tenantAdmin: 'OWNER' },
    name: '旧系统客户资料迁移',
    status: 'ARCHIVED',
    statusBefore: 'COMPLETED',
    tasks: [
      {
        note: '抽查三百条，全部一致。',
        status: 'DONE',
        title: '核对迁移后的客户编号',
        who: 'sales',
      },
    ],
  },
  {
    description: '与客户答谢会合并办理。',
    members: { sales: 'OWNER' },
    name: '年终客户走访',
    status: 'TRASHED',
    statusBefore: 'PLANNING',
    tasks: [],
  },
];
