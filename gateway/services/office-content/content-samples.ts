import type {
  ContentPeriodType,
  ContentRecordKind,
  ContentRecordStatus,
} from '../../../src/api/office/office-content';
import type { staff } from '../../core/people';

export type Who = keyof typeof staff;

export interface ContentSample {
  comments?: readonly (readonly [Who, string])[];
  content: string;
  /** When it was last changed, and the day that it is about */
  daysAgo: number;
  kind: ContentRecordKind;
  likes?: readonly Who[];
  nextPlan?: string;
  period?: ContentPeriodType;
  /** Of a deleted draft; below zero it can no longer be restored. */
  retainedDays?: number;
  /** Whether each has read it; a text is the opinion of the one who reviewed it. */
  sentTo?: Partial<Record<Who, boolean | string>>;
  /** It refers to the log of this place in the list. */
  source?: number;
  status: ContentRecordStatus;
  title: string;
  /** Somebody who has left the company was to receive it as well. */
  toFormer?: boolean;
  who: Who;
}

export const CONTENT_SAMPLES: readonly ContentSample[] = [
  {
    comments: [
      ['manager', '温控数据很有用，请把原始记录也发给质量部。'],
      ['sales', '已经发给质量部，编号写在邮件里。'],
    ],
    content:
      '上午到南沙港二号库复核地面平整度，抽测 36 个点，最大偏差 2.6 mm，符合安装要求。\n下午与客户信息部核对仓储控制系统接口：出入库指令、库存回传和异常告警三类报文已确认，盘点报文客户要求增加批次号。\n问题：充电桩位置距消防通道不足 1.5 m，需要调整图纸。',
    daysAgo: 2,
    kind: 'LOG',
    likes: ['manager'],
    nextPlan: '周五前提交调整后的充电桩布置图。',
    sentTo: { colleague: false, manager: true },
    status: 'PUBLISHED',
    title: '南沙港二号库现场复核',
    who: 'sales',
  },
  {
    content:
      '拜访杭州云杉精密仪器，确认新厂房交付推迟到下月中旬，三坐标测量室搬迁顺延。客户希望先安排一次温湿度复测，费用计入原合同。',
    daysAgo: 4,
    kind: 'LOG',
    sentTo: { manager: true, sales: false },
    status: 'PUBLISHED',
    title: '云杉精密拜访记录',
    who: 'colleague',
  },
  {
    content: '整理本月客户来电中反复出现的安装问题，准备合并成一页说明。',
    daysAgo: 1,
    kind: 'LOG',
    sentTo: { manager: false },
    status: 'DRAFT',
    title: '安装常见问题整理',
    toFormer: true,
    who: 'sales',
  },
  {
    content: '误建的草稿，内容已并入现场复核日志。',
    daysAgo: 6,
    kind: 'LOG',
    retainedDays: 24,
    status: 'DELETED',
    title: '南沙港现场记录（重复）',
    who: 'sales',
  },
  {
    content: '展会报价初稿，已由正式报价代替。',
    daysAgo: 41,
    kind: 'LOG',
    retainedDays: -11,
    status: 'DELETED',
    title: '展会报价初稿',
    who: 'sales',
  },
  {
    content: '接待客户参观装配车间，行程需要重新核对后再发布。',
    daysAgo: 9,
    kind: 'LOG',
    sentTo: { colleague: false },
    status: 'WITHDRAWN',
    title: '装配车间参观安排',
    who: 'sales',
  },
  {
    content:
      '本周完成南沙港二号库现场复核和接口确认，跟进客户 9 家，其中 2 家进入报价阶段。\n需要协调：充电桩布置图需要技术部本周内确认。',
    daysAgo: 14,
    kind: 'REPORT',
    nextPlan: '跟进两家报价客户的反馈，安排云杉精密温湿度复测。',
    period: 'WEEKLY',
    sentTo: { colleague: true, manager: '进度清楚。报价客户请在周三前回访。', tenantAdmin: false },
    source: 0,
    status: 'REVIEWED',
    title: '销售周报：现场复核与报价',
    who: 'sales',
  },
  {
    content: '完成三家客户回访，整理展会名片 42 张，录入线索 17 条。',
    daysAgo: 3,
    kind: 'REPORT',
    nextPlan: '联系其中意向明确的 5 条线索。',
    period: 'DAILY',
    sentTo: { manager: false },
    status: 'SUBMITTED',
    title: '展会线索整理日报',
    who: 'colleague',
  },
  {
    content: '部门签约进度符合计划，公海客户分配完成八成。',
    daysAgo: 48,
    kind: 'REPORT',
    nextPlan: '下月重点跟进到期合同的续签。',
    period: 'MONTHLY',
    sentTo: { everything: '同意续签安排。', sales: true },
    status: 'REVIEWED',
    title: '华东销售一部月报',
    who: 'manager',
  },
];

/** What the bell of every account tells of, in the words of the announcements themselves */
export const ANNOUNCEMENTS = [
  {
    content:
      '为升级数据库与备份设备，系统将于本周六 22:00 至 24:00 停止服务。请提前保存正在填写的内容；期间考勤打卡不受影响，周日上午补录即可。',
    hoursAgo: 120,
    title: '系统将于本周六 22:00 至 24:00 升级维护',
  },
  {
    content:
      '请各客户负责人在月底前完成重点客户的年末回访，并在客户记录中登记满意度。\n一、年度合同金额前二十的客户由部门主管陪同回访；\n二、涉及售后问题的，请同时通知客户服务部；\n三、回访中了解到的明年计划，请写入商机或跟进记录。',
    hoursAgo: 18,
    title: '关于年末客户回访安排的通知',
  },
] as const;
