/*
 * Holds fixed sample data: short conversations with numbered customers, and the sentences that
 * stand for the transcript of an uploaded recording. There is no logic here; the speaker of a line
 * is marked by its first character, which is not part of what was said.
 */
import type { CommunicationSourceKind } from '../../../src/api/channels/communication-rules';
import type { staff } from '../../core/people';

/**
 * Customer numbers start at 0, so a check for truthiness would miss the first customer.
 */
export interface SampleCommunication {
  /** Number of the sample customer */
  customer: number;
  /**
   * The entries are not sorted by this number: it runs 2, 6, 3, 4, 9, 1.
   */
  days: number;
  /** `<` from the customer, `>` from sales, `=` from whoever it was */
  lines: readonly string[];
  /**
   * Must be a key of `staff`; a name missing there does not compile.
   */
  owner: keyof typeof staff;
  shared?: boolean;
  source: CommunicationSourceKind;
}

/**
 * Customers 0 and 1 appear twice, customer 1 under two different owners, and only one entry is
 * shared.
 */
export const sampleCommunications: readonly SampleCommunication[] = [
  {
    customer: 0,
    days: 2,
    lines: [
      '<我们做精密仪器行业的，主要生产光学测量头，厂里现在有320人。',
      '<需要两台三坐标测量机，放在新车间做全检。',
      '>预算大概是什么范围？',
      '<今年设备预算批了180万元，由技术总监和采购部共同决定。',
      '<最担心的是交货期，1月18日停产检修，希望赶在那时装机。',
      '>我把两台现货的配置单和装机计划整理好，周一发给您。',
    ],
    owner: 'sales',
    source: 'MANUAL_TEXT',
  },
  {
    customer: 0,
    days: 6,
    lines: [
      '=目前用的是2015年买的影像仪，测一件要四分钟，夜班经常排队。',
      '=下周二上午可以到现场看车间，地基荷载需要工程师确认。',
    ],
    owner: 'sales',
    source: 'AUDIO_FILE',
  },
  {
    customer: 1,
    days: 3,
    lines: [
      '<隔振方案我们内部评审过了，固有频率这一项没有问题。',
      '<上次送来的样机出现过一次漂移故障，需要书面说明原因。',
      '>原因报告周五前给您，并附上复测数据。',
    ],
    owner: 'colleague',
    shared: true,
    source: 'MANUAL_TEXT',
  },
  {
    customer: 2,
    days: 4,
    lines: [
      '<我们是做供应链管理的，冷库项目计划明年3月上线。',
      '>收到，我先发一份同行业的案例给您。',
    ],
    owner: 'manager',
    source: 'WECHAT_KF',
  },
  {
    customer: 3,
    days: 9,
    lines: [
      '<群里同步一下：装配线改造需要六台伺服压机，预算还没有定。',
      '=价格如果超过去年的合同，要重新走审批。',
    ],
    owner: 'sales',
    source: 'GROUP_IMPORT',
  },
  {
    customer: 1,
    days: 1,
    lines: ['<年度框架协议可以谈，由总经理拍板，希望12月底前签。'],
    owner: 'everything',
    source: 'MANUAL_TEXT',
  },
];

/** What the service hears in the recordings of users, piece by piece */
export const heardLines: readonly string[] = [
  '我们做自动化装备行业的，现在用的是人工检测，需要一套在线检测设备。预算大概90万元，由设备部经理决定。',
  '目前担心的是停线时间，改造最好安排在1月中旬，先把技术方案发过来。',
  '上次的报价单收到了，安装和培训的费用需要单独列出来。',
  '验收标准按双方确认的检测报告执行，质保期希望延长到两年。',
];
